import { serverModule } from '../../core/request';

export const ask = serverModule('kavoron_chat', {
  unreadable: (status) => (status === 404 ? 'Server-Update nötig (kavoron_chat)' : 'Server-Fehler'),
});

/** Who reads waits for the next fetch anyway; one that hangs mustn't hold that up. */
export const FETCH_TIME = 12_000;
