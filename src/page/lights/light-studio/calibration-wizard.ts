/** Finds out how a real moving head is mounted, by asking where it points. */
import type { Fixture } from '../../facades/lights';

export function calWizard(_fixture: Fixture): void {}
