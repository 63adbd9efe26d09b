// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import '../../modules';
import { page, provide } from '../../core/page';
import type { RequestOptions } from '../../core/request';
import { type AuthUser, setAuthUser } from '../../core/session';
import { startSettingsWindow } from '../../frame/settings/settings-window';
import { byId } from '../../ui/markup/elements';
import { askForPreview, readListFile } from './import-requests';
import { startMusicImport } from './music-import';
import { onlyLink, readDroppedLinks } from './song-links';

const lena: AuthUser = { id: 1, name: 'Lena', email: 'lena@example.org' };

let asked: [path: string, options: RequestOptions][];
let answers: Record<string, object | Promise<object>>;
const list = () => byId('imList', HTMLTextAreaElement);
const act = (action: string) =>
  byId('importCard').querySelector<HTMLElement>(`[data-click="${action}"]`)?.click();
const open = (text: string) => window.KavoronImport?.open({ text });

beforeAll(() => {
  openEmptyPage();
  startSettingsWindow();
  startMusicImport();
});

beforeEach(() => {
  asked = [];
  answers = { preview: { ok: true, code: 'c', name: 'Fund', total: 2, sample: ['<b>A</b> - B'] } };
  provide(page, {
    showToast: () => {},
    refreshPlaylists: async () => {},
    request: answerWith((path, options) => {
      asked.push([path, options]);
      return answers[path.split(/[/?]/)[3] ?? ''] ?? { ok: true };
    }),
  });
  setAuthUser(null);
  setAuthUser(lena);
});

it('leaves nothing to the next user, who can import at once', async () => {
  answers['preview'] = { ok: true, pending: 'job', done: 1, total: 4 };
  open('Band - Lied\nBand - Noch eins');
  await vi.waitFor(() => expect(byId('imCount').textContent).toContain('1 / 4'));
  setAuthUser({ ...lena, id: 2 });
  expect([list().value, byId('imPreview').innerHTML, document.querySelector('#imDlg.show')]).toEqual([
    '',
    '',
    null,
  ]);
  answers['preview'] = { ok: true, code: 'd', name: 'Neu', total: 1, sample: [] };
  open('https://www.deezer.com/playlist/1');
  await vi.waitFor(() => expect(byId('imName', HTMLInputElement).value).toBe('Neu'));
});

it('starts an import once, and keeps the preview when that fails', async () => {
  open('Band - Lied');
  await vi.waitFor(() => expect(byId('imPreview').textContent).toContain('<b>A</b> - B'));
  let answer = (_: object) => {};
  answers['start'] = new Promise<object>((resolve) => (answer = resolve));
  act('start');
  act('start');
  act('cancel');
  open('https://www.deezer.com/playlist/1');
  answer({ ok: false });
  await vi.waitFor(() => expect(byId('imMsg').textContent).toBe('Das hat nicht geklappt'));
  answers['start'] = { ok: true, name: 'Fund', total: 2, added: 0, names: [] };
  act('start');
  await vi.waitFor(() =>
    expect(byId('imPreview').textContent).toMatch(
      /0 Songs sind jetzt in „Fund“ · 2 waren schon drin\.\s+Playlist öffnen/,
    ),
  );
  const paths = asked.map(([path]) => path).filter((path) => path.startsWith('/api/import'));
  expect(paths).toEqual(['/api/import/preview', '/api/import/start', '/api/import/start']);
});

it('takes a playlist from the file that offers it, not from one that was read meanwhile', async () => {
  let answer = (_: object) => {};
  answers['preview'] = new Promise<object>((resolve) => (answer = resolve));
  const sent = () => asked.filter(([path]) => path === '/api/import/preview');
  window.KavoronImport?.open({ file: new File(['{}'], 'first.json') });
  window.KavoronImport?.open({ file: new File(['{}'], 'second.json') });
  await vi.waitFor(() => expect(sent()).toHaveLength(1));
  await new Promise((resolve) => setTimeout(resolve));
  answer({ ok: true, choose: [{ i: 0, name: 'Eins', count: 1 }] });
  await vi.waitFor(() => expect(byId('imPreview').textContent).toContain('Eins'));
  act('pick 0');
  const bodies = await Promise.all(sent().map(([, { bytes }]) => new Response(bytes ?? null).json()));
  expect(bodies.map(({ filename }) => filename)).toEqual(['first.json', 'first.json']);
});

it('sends a file as it stands', async () => {
  // Long enough to be read in pieces, the first of which ends within a letter.
  const content = `"Söhne"\t\\ 👩‍🎤\r\n${'€'.repeat(100_000)}\u2028`;
  await askForPreview({ source: 'file', ...(await readListFile(new File([content], 'a "b".txt'))), pick: 0 });
  const [, { bytes }] = asked.at(-1) ?? ['', {}];
  const body: unknown = JSON.parse(await new Response(bytes ?? null).text());
  expect(body).toEqual({ source: 'file', filename: 'a "b".txt', pick: 0, content });
});

it('takes links that come from elsewhere, not those that are moved within the page', () => {
  const dataTransfer = new DataTransfer();
  dataTransfer.setData('text/plain', 'https://www.deezer.com/playlist/1');
  const drag = (type: string) =>
    byId('views').dispatchEvent(Object.assign(new Event(type, { bubbles: true }), { dataTransfer }));
  drag('dragstart');
  drag('drop');
  drag('dragend');
  expect(document.querySelector('#imDlg.show')).toBeNull();
  drag('drop');
  expect(document.querySelector('#imDlg.show')).not.toBeNull();
});

it.each([
  [
    'spotify:track:4uLU6\r\nspotify:album:77\r\n',
    'https://open.spotify.com/track/4uLU6\nhttps://open.spotify.com/album/77',
  ],
  ['https://www.youtube.com/watch?v=abc&list=PL1', 'https://www.youtube.com/watch?v=abc&list=PL1'],
  ['https://www.youtube.com/watch?v=abc', undefined],
  ['# https://open.spotify.com/playlist/1', undefined],
  ['Band - Lied', undefined],
])('takes the drop %j as %j', (text, taken) => {
  expect(readDroppedLinks(text)).toBe(taken);
});

it.each([
  ['Hör mal:\nhttps://deezer.com/playlist/1', 'https://deezer.com/playlist/1'],
  ['a\nb\nhttps://deezer.com/playlist/1', undefined],
  ['https://a.example/1 https://a.example/2', undefined],
])('finds in %j the link %j', (text, link) => {
  expect(onlyLink(text)).toBe(link);
});
