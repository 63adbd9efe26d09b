/** The page's one way to the lamps. */
import { createDmxOutput, type DmxOutput } from '../dmx-output/dmx-output';
import { UNIVERSE, UNIVERSES } from '../fixtures/patch';
import { emit, on } from './light-events';
import { rig, save } from './show-rig';

export const frames = new Uint8Array(UNIVERSES * UNIVERSE);

/** There once the light show has started. */
export let output: DmxOutput;

export function startOutput(): void {
  output = createDmxOutput({
    frames,
    save,
    settings: () => rig.settings,
    onStatus: (status) => emit('status', status),
    onPorts: (ports) => emit('ports', ports),
  });
  on('change', output.checkAddress);
}
