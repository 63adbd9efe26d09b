/** The room from above, where fixtures are moved and beams are aimed. */
import type { Stage } from './light-studio-window';

export const planStage: Stage = { connect() {}, draw() {} };
