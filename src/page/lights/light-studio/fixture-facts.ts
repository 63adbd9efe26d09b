/** What lists and dialogs say about fixtures. */
import { t } from '../../core/text';
import type { Fixture, FixtureChannel, FixtureKind } from '../../facades/lights';
import { lights } from './studio-state';
import { ICON } from './studio-tables';

const MOST_ITEMS = 14;

/** Profiles from files may be of a kind that the program doesn't know. */
export const kindIcon = (kind: FixtureKind): string => ICON[kind] ?? ICON.other;
export const kindName = (kind: FixtureKind): string => t(lights().KINDS[kind] ?? 'Sonstiges');

/** "U2 · " where there are several universes. */
export const uniTag = ({ uni = 0 }: Pick<Fixture, 'uni'>): string =>
  lights().uniCount() > 1 ? `U${uni + 1} · ` : '';

/** What the channels do, in their order: "Pan, Tilt, 4× Dimmer". */
export function chList(channels: readonly FixtureChannel[]): string {
  const labels = new Map<string, string>(lights().CH_TYPES);
  const items: { label: string; count: number }[] = [];
  for (const { t: type } of channels) {
    const label = t(labels.get(type) ?? type).replace(/ \(.*\)$/, '');
    const last = items.at(-1);
    if (last?.label === label) last.count++;
    else items.push({ label, count: 1 });
  }
  const words = items.map(({ label, count }) => (count > 1 ? `${count}× ${label}` : label));
  return words.slice(0, MOST_ITEMS).join(', ') + (words.length > MOST_ITEMS ? ' …' : '');
}
