/** Reads a song map. */
import type { BeatValue, SectionType, SongMapCue, SongMapRecord, SongMapSection } from '../../facades/dj';

/** A beat's value from 0 to 1; 0 outside the song. */
export const valueAt = (map: SongMapRecord | null, key: BeatValue, beat: number): number =>
  (map?.[key]?.charCodeAt(Math.floor(beat)) || 0) / 255;

/** Whether the beginning of such a part is among the map's cues. */
export const isCue = (type: SectionType): type is SongMapCue['type'] =>
  type === 'drop' || type === 'build' || type === 'break';

export const sectionAt = (map: SongMapRecord | null, bar: number): SongMapSection | null =>
  map?.sections.find(({ s, e }) => s <= bar && bar < e) ?? null;
