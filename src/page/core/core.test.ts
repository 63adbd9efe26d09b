// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { handleActions } from '../ui/markup/actions';
import { html, render, setBackground, webAddress } from '../ui/markup/markup';
import { openLayer, startLayers } from '../ui/overlays/layers';
import { provide, wrap } from './page';
import { startPoll } from './poll';
import { startLoaded, whenLoaded } from './started';
import { readSettings, writeText } from './storage';
import { formatTime, joinFacts, tf } from './text';

beforeEach(() => {
  document.body.replaceChildren();
  localStorage.clear();
});
afterEach(() => vi.useRealTimers());

describe('wrap', () => {
  it('makes the last layer the outermost, for callers through the table and the layers themselves', () => {
    const table = {} as { say(text: string): string };
    provide(table, { say: (text) => text });
    const first: typeof table.say = wrap(table, 'say', (text) => `first(${first(text)})`);
    const second: typeof table.say = wrap(table, 'say', (text) => `second(${second(text)})`);
    expect(table.say('x')).toBe('second(first(x))');
  });
});

describe('the start', () => {
  it('goes on with what has waited when some of it fails', () => {
    const report = vi.fn();
    vi.stubGlobal('reportError', report);
    const failure = new Error('broken');
    const work = vi.fn();
    whenLoaded(() => {
      throw failure;
    });
    whenLoaded(work);
    startLoaded();
    expect(work).toHaveBeenCalledOnce();
    expect(report).toHaveBeenCalledWith(failure);
    vi.unstubAllGlobals();
  });
});

describe('markup', () => {
  it('shows hostile values as plain text, in text and in attributes', () => {
    const name = `<img src=x onerror="alert(1)"> & 'quotes'`;
    render(document.body, html`<b title="${name}">${name}</b>${[1, 2].map((n) => html`<i>${n}</i>`)}${null}`);
    const bold = document.querySelector('b');
    expect([bold?.title, bold?.textContent, document.querySelectorAll('img').length]).toEqual([
      name,
      name,
      0,
    ]);
    expect(document.querySelectorAll('i')).toHaveLength(2);
  });

  it.each([
    ['https://x.test/a.png', true],
    ['/relative.png', false],
    ['javascript:alert(1)', false],
    ['file:///C:/x.png', false],
    ['data:image/png;base64,AAAA', false],
    [undefined, false],
  ])('lets markup load %s: %s', (address, isLoaded) => {
    expect(webAddress(address)).toBe(isLoaded ? address : undefined);
  });

  it.each([
    ["https://x.test/a b?c=1&d=(2)'", true],
    ['blob:https://x.test/1', true],
    ["data:image/svg+xml,<svg a='1'/>", true],
    ['data:text/html,x', false],
    ['file:///C:/x.png', false],
    [null, false],
  ])('shows %s as a background: %s', (address, isShown) => {
    const element = document.createElement('i');
    element.style.backgroundImage = 'url("former.png")';
    setBackground(element, address);
    expect(element.style.backgroundImage.startsWith('url(')).toBe(isShown);
    expect(element.style.backgroundImage).not.toMatch(/former|[<>]/);
  });
});

describe('texts', () => {
  it.each([
    [0, '0:00'],
    [undefined, '0:00'],
    [-5000, '0:00'],
    [59_999, '0:59'],
    [61_000, '1:01'],
    [3_725_000, '62:05'],
  ])('shows %s ms as %s', (milliseconds, shown) => {
    expect(formatTime(milliseconds)).toBe(shown);
  });

  it('keeps names from turning the line around them', () => {
    expect(joinFacts('Band', '', 7, undefined, 'بحر')).toBe('Band · 7 · \u2068بحر\u2069');
    expect(tf('„{0}“ – {1}', 'a\u2069\u202eb', 3)).toBe('„\u2068a\u202eb\u2069“ – 3');
  });

  it('writes numbers as they are read, and texts as they are', () => {
    expect(tf('{0} von {1} · {2} · {3}', 9996, 1234567, 2.5, '2026')).toBe(
      '9.996 von 1.234.567 · 2,5 · 2026',
    );
  });
});

describe('actions', () => {
  it('runs only the innermost action, also in rows that are drawn later', () => {
    const inner = vi.fn();
    const outer = vi.fn();
    render(document.body, html`<div id="list" data-click="open"></div>`);
    const list = document.getElementById('list') as HTMLElement;
    handleActions(document.body, { open: outer, constructor: outer });
    handleActions(list, { play: inner });
    render(list, html`<button data-click="play 7"><span>x</span></button><u data-click="constructor"></u>`);
    list.querySelector('span')?.click();
    expect(inner).toHaveBeenCalledWith(expect.objectContaining({ index: 7 }));
    expect(outer).not.toHaveBeenCalled();
  });
});

describe('layers', () => {
  it('gives Escape to the topmost layer that is still open', () => {
    startLayers();
    const closed: string[] = [];
    openLayer(() => closed.push('below'));
    const left = openLayer(() => closed.push('above'));
    const pressEscape = () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
    pressEscape();
    left();
    pressEscape();
    expect(closed).toEqual(['above', 'below']);
  });
});

describe('polls', () => {
  it('never overlap, and run once more when asked meanwhile', async () => {
    vi.useFakeTimers();
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    let running = 0;
    let most = 0;
    let runs = 0;
    const poll = startPoll(
      async () => {
        runs++;
        most = Math.max(most, ++running);
        await new Promise((resolve) => setTimeout(resolve, 250));
        running--;
        if (runs === 2) throw new Error('failed once');
      },
      { every: 100 },
    );
    poll.now();
    await vi.advanceTimersByTimeAsync(1000);
    poll.stop();
    await vi.advanceTimersByTimeAsync(1000);
    expect([most, runs]).toEqual([1, 4]);
  });

  it('ask for their pace after each run', async () => {
    vi.useFakeTimers();
    let pace = 100;
    const work = vi.fn(() => {
      pace *= 2;
    });
    const poll = startPoll(work, { every: () => pace });
    await vi.advanceTimersByTimeAsync(199);
    expect(work).toHaveBeenCalledTimes(1);
    await vi.advanceTimersByTimeAsync(401);
    poll.stop();
    expect(work).toHaveBeenCalledTimes(3);
  });
});

describe('stored settings', () => {
  it.each([
    ['{"volume":3}', { volume: 3, mode: 'soft' }],
    ['{broken', { volume: 5, mode: 'soft' }],
    ['[1,2]', { volume: 5, mode: 'soft' }],
    ['null', { volume: 5, mode: 'soft' }],
  ])('merge %s over the defaults', (text, settings) => {
    writeText('kavoron_test', text);
    expect(readSettings('kavoron_test', { volume: 5, mode: 'soft' })).toEqual(settings);
  });
});
