// @vitest-environment happy-dom
import { readFileSync } from 'node:fs';
import { beforeEach, expect, it, vi } from 'vitest';
import { compareVersions } from '../../../shared/versions';
import { readChangelog } from './changelog';
import { searchReleases } from './release-windows';
import { startWhatsNew } from './whats-new';

const sample = readChangelog(`# Titel

## 1.10.0 (24.12.2026): Für R&B-Fans
- Neu: Ein **großer** <Knopf>
  Mehr dazu
  in zwei Zeilen.
  - Punkt *eins*
- Behoben: Kein Absturz

## 1.9.3: Ohne Datum
- Sicherheit: \`Strg\` & mehr
`);

it('reads the change log, and lets none of its text become markup', () => {
  expect(
    JSON.parse(JSON.stringify(sample, (_, value) => (value?.text !== undefined ? value.text : value))),
  ).toEqual([
    {
      version: '1.10.0',
      date: '24.12.2026',
      headline: 'Für R&B-Fans',
      changes: [
        {
          kind: 'new',
          title: 'Ein <b>großer</b> &lt;Knopf&gt;',
          detail: 'Mehr dazu in zwei Zeilen.',
          sub: ['Punkt <i>eins</i>'],
        },
        { kind: 'fixed', title: 'Kein Absturz', detail: '', sub: [] },
      ],
    },
    {
      version: '1.9.3',
      date: '',
      headline: 'Ohne Datum',
      changes: [{ kind: 'security', title: '<code>Strg</code> &amp; mehr', detail: '', sub: [] }],
    },
  ]);
});

it.each([
  ['  ABSTURZ ', [['1.10.0', 1]]],
  ['knopf> mehr', [['1.10.0', 1]]],
  ['strg & mehr', [['1.9.3', 1]]],
  ['r&b', [['1.10.0', 0]]],
  ['1.9', [['1.9.3', 0]]],
  ['code', []],
  [
    '',
    [
      ['1.10.0', 2],
      ['1.9.3', 1],
    ],
  ],
])('finds "%s" in what a user reads', (query, found) => {
  expect(searchReleases(sample, query).map(({ version, changes }) => [version, changes.length])).toEqual(
    found,
  );
});

it('belongs to this version of the program', () => {
  const text = readFileSync('CHANGELOG.md', 'utf8');
  const releases = readChangelog(text);
  const versions = releases.map(({ version }) => version);
  expect(versions[0]).toBe(JSON.parse(readFileSync('package.json', 'utf8')).version);
  expect(versions).toEqual(versions.toSorted((a, b) => compareVersions(b, a)));
  expect(releases.filter(({ headline, changes }) => !headline || changes.length === 0)).toEqual([]);
  expect(text.match(/^- (?!(Neu|Besser|Behoben|Sicherheit): ).*/gm)).toBeNull();
});

const opened = () => document.querySelector('.wn-bg.show h2')?.textContent;

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = '';
  localStorage.clear();
  localStorage.setItem('kavoron_tour_done', '1');
  return () => {
    document.querySelector<HTMLElement>('.wn-bg .btn')?.click();
    vi.clearAllTimers();
  };
});

it.each([
  ['open after an update', '0.9.9', 'token', true],
  ['open for whoever has just signed in', null, 'token', true],
  ['wait for nobody who might sign in', null, '', false],
  ['open once', '1.0', 'token', false],
  ['stay away after the return to an older version', '99.0.0', 'token', false],
])('the news %s', async (_, seen, token, opens) => {
  if (seen) localStorage.setItem('kavoron_changelog_seen', seen);
  localStorage.setItem('kavoron_auth_token', token);
  startWhatsNew();
  await vi.advanceTimersByTimeAsync(2500);
  expect(opened()).toBe(opens ? 'Was ist neu in 1.0.0' : undefined);
  const isNewer = compareVersions('1.0.0', seen ?? '') > 0;
  expect(localStorage.getItem('kavoron_changelog_seen')).toBe(isNewer ? '1.0.0' : seen);
});
