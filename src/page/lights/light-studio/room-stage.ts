/** The room in 3D, as the lamps will light it. */
import type { Stage } from './light-studio-window';

export const roomStage: Stage = { connect() {}, draw() {} };
