/** Asks the server's module for stems and for songs that sound alike. */
import { serverModule } from '../../core/request';

export const NO_MODULE = 'Server-Update nötig (kavoron_studio)';
export const askKaraoke = serverModule('kavoron_studio', { unreadable: 'Serverfehler' });
