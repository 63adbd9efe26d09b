/** How the chat asks the server. */
import { serverModule } from '../../core/request';

export const ask = serverModule('kavoron_chat', { unreadable: 'Server-Fehler' });

/** Who reads waits for the next fetch anyway; one that hangs mustn't hold that up. */
export const FETCH_TIME = 12_000;
