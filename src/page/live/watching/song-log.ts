/** What a DJ's program did, and when: by this a late picture is shown with the song that belongs to it. */
import type { TrackName } from '../../../shared/records';

interface DjSong {
  file: TrackName;
  title: string;
  artist?: string;
}

export interface SongLogEntry {
  /** From when on it holds, in Unix seconds of the server's clock. */
  at: number;
  /** None while the DJ plays from elsewhere. */
  track?: DjSong | null;
  playing?: boolean;
  /** Whether the picture shows them. */
  screen?: boolean;
  cam?: boolean;
}

/** The DJ's program tells of a song a moment before it is to be heard. */
const AHEAD = 1000;

/** What held at a moment of the broadcast, in Unix milliseconds of the server's clock. */
export const entryAt = (log: readonly SongLogEntry[], moment: number): SongLogEntry | undefined =>
  log.findLast(({ at }) => at * 1000 <= moment - AHEAD) ?? log[0];
