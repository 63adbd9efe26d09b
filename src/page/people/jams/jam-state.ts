/** What is known of the jam in which the user is. */
import { assign } from '../../../shared/assign';
import { provide, state } from '../../core/page';
import type { JamTrack } from '../../server/jam-operations';

/** At rest it has no code. The player says whether the user is in a jam, as it does with all that sounds. */
const AT_REST = {
  isHost: false,
  code: '',
  hostName: '',
  participantCount: 1,
  queue: [] as readonly JamTrack[],
  currentIndex: -1,
  playing: false,
};

export const jamState = { inJam: false, ...AT_REST };
provide(state, { jamState });

export const resetJamState = () => void assign(jamState, AT_REST);

export const currentJamTrack = (): JamTrack | undefined => jamState.queue[jamState.currentIndex];
