/**
 * Some lamps strobe in the upper values of the channel that dims them, or where their shutter was taken to be open; others
 * have lasers and flash lights that the show would leave on. Who had one before the program knew that keeps its channels, so
 * they are replaced once.
 */
import type { FixtureChannel, FixtureProfile } from '../../facades/lights';
import { loadDb } from '../fixtures/fixture-database';
import { rig, save } from './show-rig';

type Mode = FixtureProfile['modes'][number];

/** Grows when the list learns more. The first state was noted as `true`. */
const NEWEST = 2;

const LIGHT = /^(dim|[rgbwa]|uv)$/;

/** Whether a shutter was taken to be open where it strobes, or to strobe where it is open. */
const isMixedUp = ({ t, o = 255, s }: FixtureChannel): boolean => {
  const [from, to] = (s ?? []) as readonly number[];
  return t === 'sh' && from !== undefined && to !== undefined && o >= from && o <= to;
};

/** Whether a light was left on that is dark unless the show uses it. */
const isLeftOn = ({ t, o, c }: FixtureChannel, known: FixtureChannel): boolean =>
  known.t === 'x'
    ? known.v !== undefined && /^(sh|cw|[rg])$/.test(t)
    : t === 'sh' && o !== c && known.o === known.c;

/** What is known of a channel, where its light was taken to be safe at all values. */
function corrected(channel: FixtureChannel, known: FixtureChannel | undefined): FixtureChannel {
  if (!known) return channel;
  const isMistaken = LIGHT.test(channel.t) && !channel.r && (known.r ?? known.s ?? known.v) !== undefined;
  const isWrong = isMistaken || isLeftOn(channel, known) || (isMixedUp(channel) && known.t === 'sh');
  return isWrong ? structuredClone(known) : channel;
}

export async function learnStrobeValues(): Promise<void> {
  const { settings } = rig;
  const isFromList = settings.fixtures.some(({ pid }) => /^qxf:|\//.test(pid));
  if (Number(settings.knowsStrobes ?? 0) >= NEWEST || (!isFromList && settings.imported.length === 0)) return;
  const database = await loadDb();
  if (database.length === 0 || rig.settings !== settings) return;

  // Files of QLC+ name makers and models as the database does.
  const modesOf = (pid: string): readonly Mode[] =>
    database.find(({ id, m, n }) => id === pid || `qxf:${m}:${n}` === pid)?.modes ?? [];
  const correct = (pid: string, name: string, channels: readonly FixtureChannel[]) => {
    const known = modesOf(pid).find(({ n, c }) => n === name && c.length === channels.length);
    return channels.map((channel, i) => corrected(channel, known?.c[i]));
  };
  for (const fixture of settings.fixtures) fixture.ch = correct(fixture.pid, fixture.mode, fixture.ch);
  settings.imported = settings.imported.map((profile) => ({
    ...profile,
    modes: profile.modes.map((mode) => ({ ...mode, c: correct(profile.id, mode.n, mode.c) })),
  }));
  settings.knowsStrobes = NEWEST;
  save();
}
