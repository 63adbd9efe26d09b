/** Shows a transition while it is heard, and asks how it was. */
import { onUserChange } from '../../core/session';
import { showCollision, stopCollision } from './mix-collision';
import { clearFlight, showFlight } from './mix-flight';
import { hideQuestion, showQuestion, startMixQuestion } from './mix-question';

export function startMixDisplays(): void {
  startMixQuestion();
  window.KavoronMixBadge = {
    show: showFlight,
    clear: clearFlight,
    showRate: showQuestion,
    hideRate: hideQuestion,
  };
  window.KavoronFsMix = { show: showCollision, clear: stopCollision };

  window.addEventListener('kavoron-mix', ({ detail }) => showFlight(detail));
  window.addEventListener('kavoron-mix', ({ detail }) => showCollision(detail));
  const stop = () => {
    clearFlight();
    hideQuestion();
    stopCollision();
  };
  window.addEventListener('kavoron-mix-cancel', stop);
  onUserChange(stop);
}
