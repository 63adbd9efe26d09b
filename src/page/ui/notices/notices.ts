/** No failure passes silently: whatever nobody catches ends here. */
import './notices.css';
import { page } from '../../core/page';
import { t } from '../../core/text';
import { showJsError } from './failures';

/** Skipping fast aborts the play that was just starting. */
const ABORTED_PLAY = /interrupted by a (new load request|call to pause)/i;

/** The browser's word for a size that it tells with the next frame. */
const POSTPONED = /^ResizeObserver loop/;

/** Why a play was refused, by the failure's name. */
const REFUSED_PLAYS = new Map([
  [
    'NotSupportedError',
    'Diesen Song kann dein Browser nicht abspielen (Dateiformat) – bitte den nächsten wählen',
  ],
  ['NotAllowedError', 'Tippe auf ▶, um die Wiedergabe zu starten'],
]);

function showUncaught({ message, filename, lineno, colno }: ErrorEvent): void {
  if (POSTPONED.test(message)) return;
  const source = filename && ` [${filename.split('/').pop()}]`;
  showJsError(`JS-Fehler: ${message} (Zeile ${lineno}:${colno})${source}`);
}

function showUnhandled(event: PromiseRejectionEvent): void {
  const failure = event.reason;
  const message = String(failure?.message || failure);
  const refused = REFUSED_PLAYS.get(failure?.name);
  if (failure?.name === 'AbortError' || ABORTED_PLAY.test(message)) {
    event.preventDefault();
  } else if (refused) {
    event.preventDefault();
    page.showToast(t(refused));
  } else {
    showJsError(`Promise-Fehler: ${message}`);
  }
}

export function startNotices(): void {
  window.addEventListener('error', showUncaught);
  window.addEventListener('unhandledrejection', showUnhandled);
}
