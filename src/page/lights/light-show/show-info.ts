/** The show as other devices of the account see it, so that they can light up with it. */
import { clamp } from '../../../shared/clamp';
import type { LightShowInfo } from '../../facades/lights';
import { isTrack } from '../light-core/hearing-state';
import { paletteOf } from '../light-core/palettes';
import { factsOf, lightMapOf } from './light-song-maps';
import { rig } from './show-rig';

const rounded = (value: number, digits: number) => Number(value.toFixed(digits));

function toHex(share: number): string {
  const value = Math.round(clamp(share) * 255);
  return value.toString(16).padStart(2, '0');
}

/** A drop counts as the next one until it is a second old. */
const GRACE = 1;

export function tvInfo(): LightShowInfo | null {
  const { music, settings, programs } = rig;
  const { playing, track, beatNo, phase } = music;
  if (!settings.on && !window.KavoronRgb?.cfg.on) return null;
  if (!playing || !isTrack(track)) return null;
  const analysis = factsOf(track);
  const map = music.map ? lightMapOf(track) : null;
  const position = map ? ((beatNo + phase) * 60) / map.bpm + map.off : 0;
  const nextDrop = map?.cues.find(({ t, type }) => type === 'drop' && t > position - GRACE);
  const gridStart = music.grid && analysis ? analysis.beatOffset : music.beatPos;
  return {
    on: true,
    pal: paletteOf(rig).map((color) => `#${color.map(toHex).join('')}`),
    track,
    bpm: rounded(map?.bpm ?? music.bpm, 2),
    grid: music.grid,
    off: rounded(map?.off ?? gridStart ?? 0, 3),
    lvl: music.level,
    en: rounded(music.energy, 2),
    build: rounded(music.build, 2),
    drop: (map ? nextDrop?.t : analysis?.dropStart) ?? 0,
    strobe: settings.strobe,
    prog: programs.par,
  };
}
