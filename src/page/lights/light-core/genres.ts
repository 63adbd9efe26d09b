/** Guesses a song's genre from its tempo, and from its map where there is one. */
import { valueAt } from '../../dj/song-map/map-values';
import type { BeatValue, SongMapRecord } from '../../facades/dj';
import type { LightSettings } from '../../facades/lights';
import type { LightRig, TrackFacts } from './rig';

function genreOfTempo(bpm: number): string {
  if (bpm >= 165) return 'dnb';
  if (bpm >= 145) return 'hardstyle';
  if (bpm >= 136) return 'techno';
  return bpm >= 115 ? 'house' : 'party';
}

export function genreOf(map: SongMapRecord | null, tempo: number): string {
  const bpm = map?.bpm || tempo;
  if (!bpm) return '';
  if (!map) return genreOfTempo(bpm);

  const bars = map.sections.reduce((sum, { s, e }) => sum + e - s, 0);
  const energy = bars ? map.sections.reduce((sum, { s, e, en }) => sum + en * (e - s), 0) / bars : 0.5;
  /** Of every second beat, which is enough. */
  const mean = (key: BeatValue) => {
    const count = Math.ceil(map[key].length / 2);
    let sum = 0;
    for (let i = 0; i < count; i++) sum += valueAt(map, key, 2 * i);
    return count && sum / count;
  };

  if (bpm < 95 && energy < 0.45) return 'chill';
  if (bpm >= 165 && bpm <= 190) return 'dnb';
  if (bpm >= 140 && bpm < 165) {
    return bpm >= 148 || map.sections.some(({ raw }) => raw) || mean('t') > 0.3 ? 'hardstyle' : 'techno';
  }
  if (bpm >= 124 && bpm < 140) {
    if (mean('o') > 0.5 && mean('h') > 0.45) return 'house';
    return mean('l') < 0.35 ? 'techno' : 'party';
  }
  if (bpm >= 112 && bpm < 124) return 'house';
  return energy < 0.35 ? 'chill' : 'party';
}

/** A tempo that is only heard wavers: its genre counts once it has held for so many beats. */
const SURE_AFTER = 16;

export function followTempo({ music, hearing }: LightRig): void {
  const genre = genreOf(null, music.bpm);
  if (genre !== hearing.genre) {
    hearing.genre = genre;
    hearing.genreBeats = 0;
  } else {
    hearing.genreBeats += 1;
    if (hearing.genreBeats > SURE_AFTER) music.genre = genre;
  }
}

/** The style that the user chose, or the track's. */
export function styleOfShow({ style }: LightSettings, facts: TrackFacts | null): 'chill' | 'party' | 'club' {
  if (style && style !== 'auto') return style;
  if (facts?.style === 'chill') return 'chill';
  return facts?.style === 'hard' || facts?.style === 'edm' ? 'club' : 'party';
}
