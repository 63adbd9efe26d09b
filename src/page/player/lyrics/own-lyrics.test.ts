// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import { page, provide, state } from '../../core/page';
import { storeToken } from '../../core/session';
import { byId } from '../../ui/markup/elements';
import { html, render } from '../../ui/markup/markup';
import { startOwnLyrics } from './own-lyrics';

const SONG = 'Band - Lied.mp3';
const toasts: string[] = [];
const asked: string[] = [];
let answers: Record<string, object> = {};

render(document.body, html`<div id="fsLyrSync"></div><div id="fsLyricsInner"></div>`);
const box = byId('fsLyricsInner');
provide(page, {
  showToast: (text) => toasts.push(text),
  request: answerWith((path) => {
    asked.push(path);
    return { ok: true, ...answers[path.split('?')[0] ?? ''] };
  }),
  // A notice in the user's language, as the translator leaves it.
  async loadLyricsForTrack(name) {
    state.lyricsLoadedFor = name;
    render(box, html`<p class="lyrics-empty">Buscando…</p>`);
    const reply = await page.request<{ found: boolean }>('/api/lyrics?track=x');
    if (state.lyricsLoadedFor !== name) return;
    render(
      box,
      reply.found ? html`<p class="lyrics-line">La la</p>` : html`<p class="lyrics-empty">Sin letra</p>`,
    );
  },
});
vi.useFakeTimers();
startOwnLyrics();

beforeEach(() => {
  toasts.length = asked.length = 0;
  answers = {};
  storeToken('x');
});

const load = async (name: string) => {
  await page.loadLyricsForTrack(name);
  await vi.advanceTimersByTimeAsync(0);
};

it('offers to write lyrics where there are none, whatever the language of the notice', async () => {
  const loading = page.loadLyricsForTrack(SONG);
  expect(box.querySelector('button')).toBeNull();
  await loading;
  await vi.advanceTimersByTimeAsync(0);
  expect(box.querySelectorAll('button')).toHaveLength(1);

  answers = { '/api/lyrics': { found: true } };
  await load(SONG);
  expect(box.querySelector('button')).toBeNull();

  answers = {};
  storeToken(null);
  await load(SONG);
  expect(box.querySelector('button')).toBeNull();
});

it('says that the lyrics are being timed until they are, and stops with the song', async () => {
  answers = {
    '/api/lyrics': { found: true, own: true, syncing: true },
    '/api/lyrics/own': { own: { sync: 'working' } },
  };
  await load(SONG);
  expect(box.firstElementChild?.textContent).toBe('Der ZA-Roradu passt den Text an …');
  await vi.advanceTimersByTimeAsync(15_000);
  expect(asked.at(-1)).toBe('/api/lyrics/own?track=Band%20-%20Lied.mp3');
  expect(box.querySelectorAll('.own-lyrics-aligning')).toHaveLength(1);

  answers = {
    '/api/lyrics': { found: true, own: true },
    '/api/lyrics/own': { own: { sync: '', synced: true } },
  };
  await vi.advanceTimersByTimeAsync(15_000);
  expect(box.querySelector('.own-lyrics-aligning')).toBeNull();
  expect(toasts).toEqual(['Songtext läuft jetzt im Takt mit']);

  answers = { '/api/lyrics': { found: true, own: true, syncing: true } };
  await load(SONG);
  state.lyricsLoadedFor = 'Anderes Lied';
  asked.length = 0;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(asked).toEqual([]);
});

it('opens one editor however often it is asked for, or what is typed into the first would be lost', async () => {
  const answer: (() => void)[] = [];
  provide(page, {
    request: answerWith(() => new Promise((resolve) => answer.push(() => resolve({ ok: true })))),
  });
  const opened = [1, 2].map(() => window.KavoronSongtext?.open(SONG));
  const editors = new Set<Element>();
  for (const [index, opening] of opened.entries()) {
    answer[index]?.();
    await opening;
    for (const editor of document.querySelectorAll('#stModal')) editors.add(editor);
  }
  expect(editors.size).toBe(1);
});
