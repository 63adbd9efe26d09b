/**
 * Writes the light show's fixture database from the definitions of QLC+, which Debian's package `qlcplus-data` holds:
 * `npx tsx dev/lamp-data/fixture-data.ts <folder of the definitions>`.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { Window } from 'happy-dom';
import type { FixtureProfile } from '../../src/page/facades/lights';
import type { FixtureLine } from '../../src/page/lights/fixtures/fixture-database';
import {
  parseDefinition,
  readChannel,
  readDefinition,
  readRanges,
} from '../../src/page/lights/fixtures/qlc-definitions';
import { readLaserChannel } from './laser-channels';

const target = join(import.meta.dirname, '../../src/page/lights/fixtures/fixture-data.txt');
const [folder] = process.argv.slice(2);
if (!folder) throw new Error('Where are the definitions?');

Object.assign(globalThis, { DOMParser: new Window().DOMParser });

function readFixture(file: string): FixtureProfile {
  // This parser stumbles over some declarations, which say nothing new.
  const definition = parseDefinition(readFileSync(file, 'utf8').replace(/^<\?xml.*?\?>/, ''));
  const fixture = readDefinition(definition, (channel, kind) =>
    kind === 'laser' ? readLaserChannel(channel) : readChannel(channel, kind),
  );
  return { ...fixture, ...readRanges(definition) };
}

/** The show can light nothing that has no other channels. */
const isOfUse = ({ modes }: FixtureProfile) => modes.some(({ c }) => c.some(({ t }) => t !== 'x'));

const fixtures = readdirSync(folder, { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.qxf'))
  .map((file) => file.replaceAll('\\', '/'))
  .sort((one, other) => (one.toLowerCase() < other.toLowerCase() ? -1 : 1))
  .map((file) => readFixture(join(folder, file)))
  .filter(isOfUse);

const uses = new Map<string, number>();
for (const channel of fixtures.flatMap(({ modes }) => modes.flatMap(({ c }) => c))) {
  const text = JSON.stringify(channel);
  uses.set(text, (uses.get(text) ?? 0) + 1);
}
// The most frequent ones get the shortest numbers.
const channels = [...uses].sort(([, one], [, other]) => other - one).map(([text]) => text);
const places = new Map(channels.map((text, place) => [text, place]));

type Mode = FixtureLine[4];
const lines = fixtures.map(
  ({ m = '', n, k, modes, pr, tr }): FixtureLine => [
    ...([m, n, k, { ...(pr && { pr }), ...(tr && { tr }) }] as const),
    ...modes.map(({ n: name, c, ...own }): Mode => {
      const list = c.map((channel) => places.get(JSON.stringify(channel)) ?? 0);
      return Object.keys(own).length > 0 ? [name, list, own] : [name, list];
    }),
  ],
);
writeFileSync(target, [`[${channels}]`, ...lines.map((line) => JSON.stringify(line)), ''].join('\n'));
console.log(`${fixtures.length} fixtures`);
