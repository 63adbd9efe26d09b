/** Lasers, strobes, blinders, fog machines and effect lights. */
import { clamp } from '../../../../shared/clamp';
import type { Fixture, HeadState } from '../../../facades/lights';
import { colorAt, WHITE } from '../light-colors';
import type { LightRig } from '../rig';
import { chance, wrap } from '../show-math';
import { lead, paceOf } from './head-light';
import type { ShowMoment } from './show-moment';

type Lighting = (rig: LightRig, head: HeadState, moment: ShowMoment) => void;

const TURN = 2 * Math.PI;
const WARM_WHITE = [1, 0.85, 0.6] as const;

const laser: Lighting = (_, head, moment) => {
  const { playing, settings, music, bar, place, palette, kick, isHot } = moment;
  const isOn = playing && settings.laser && music.level >= (settings.laserFrom ?? 1);
  const pattern = isHot ? 3 * music.kickNo : Math.floor(bar / (music.level === 2 ? 1 : 4));
  head.lon = isOn ? 1 : 0;
  head.lpat = chance(moment.seed, 11 * pattern);
  head.lrot = clamp(0.5 + 0.8 * (music.bass - 0.4));
  head.lx = 0.5 + 0.3 * Math.sin((TURN * place) / 8);
  head.ly = 0.5 + 0.25 * Math.sin((TURN * place) / 6);
  head.lzoom = clamp(0.25 + 0.3 * music.mid + 0.5 * kick * settings.bassFx + 0.25 * moment.lead);
  head.lcol = wrap(bar, 8) / 8;
  lead(head, { dim: isOn ? 1 : 0, color: colorAt(palette, bar), pace: 'hard', isEffect: true }, moment);
};

const strobe: Lighting = (_, head, moment) => {
  const { playing, strobes, settings, music, beat, isFirstBar, isPhraseEnd, isClub } = moment;
  const isMoment =
    music.drop > 0.5 ||
    isFirstBar ||
    isPhraseEnd ||
    (music.sec === 'build' && music.build > 0.94) ||
    (isClub && music.level === 2 && wrap(beat, 64) >= 62);
  const isOn = playing && strobes && isMoment;
  const speed = clamp((0.75 + 0.25 * settings.intensity) * (settings.strobeSpeed ?? 1), 0.05);
  lead(
    head,
    { dim: isOn ? 1 : 0, color: WHITE, strobe: isOn ? speed : 0, pace: 'hard', isEffect: true },
    moment,
  );
};

const blinder: Lighting = (_, head, moment) => {
  const { playing, music, beat, kick, now } = moment;
  let dim = 0;
  if (playing && music.drop > 0.4) dim = music.drop;
  else if (playing && music.level === 2 && wrap(beat, 32) === 0) dim = 0.7 * moment.decay;
  const isFourth = music.kickNo % 4 === 0;
  if (moment.isHardKick && moment.settings.bassFx > 0.85 && isFourth) dim = Math.max(dim, 0.6 * kick);
  if (moment.isHot && isFourth) dim = Math.max(dim, 0.8 * kick);
  if (moment.isFirstBar) dim = Math.max(dim, 1 - (now - music.lastDropT) / (4 * moment.beatLength));
  lead(head, { dim, color: WARM_WHITE, pace: 'hard' }, moment);
};

const fog: Lighting = (rig, head, { now }) => {
  head.fog = now < rig.fog.until ? 1 : 0;
};

const effect: Lighting = (_, head, moment) => {
  const { playing, music, settings, kick, decay, palette, bar } = moment;
  const bass = settings.bassFx;
  const isLit = playing && music.level > 0;
  const dim = isLit ? 0.5 + 0.5 * Math.max(kick * bass, decay * (1 - bass)) : 0;
  lead(head, { dim, color: colorAt(palette, bar), pace: paceOf(music) }, moment);
  head.spin = playing ? clamp(0.25 + 0.4 * music.envF + 0.35 * kick * bass) : 0;
  head.lcol = wrap(bar, 8) / 8;
};

export const OTHER_LIGHTS: Readonly<Partial<Record<Fixture['k'], Lighting>>> = {
  laser,
  strobe,
  blinder,
  fog,
  effect,
};
