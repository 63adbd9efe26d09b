/** The songs' maps as the lights read them. */
import type { TrackName } from '../../../shared/records';
import { analysisOf } from '../../dj/analysis/analysis';
import { songMapOf } from '../../dj/song-map/song-map';
import type { SongMapRecord } from '../../facades/dj';
import { inFeltTempo } from '../light-core/hearing/felt-tempo';
import { lightMap } from '../light-core/hearing/light-map';
import type { TrackFacts } from '../light-core/rig';

export const factsOf = (track: TrackName): TrackFacts | null => inFeltTempo(analysisOf(track));

/** Null while the track's map isn't in memory. */
export const lightMapOf = (track: TrackName): SongMapRecord | null =>
  lightMap(songMapOf(track), factsOf(track));
