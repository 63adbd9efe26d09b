/** What pages may capture of the screen and the system's sound: nothing yet. */
import { answer } from '../page-bridge';

export function startCaptureSources(): void {
  answer('onairSources', () => []);
  answer('onairPick', () => true);
  answer('lichtLoopbackArm', () => false);
}
