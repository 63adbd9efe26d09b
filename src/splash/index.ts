/** The loading screen. It has no bridge: the main process calls `setProgress` and `finishSplash` by name. */
import './splash.css';
import './picture.css';
import './plain.css';
import { readText } from '../page/core/storage';
import { byId } from '../page/ui/markup/elements';
import type { SplashFunctions } from '../shared/called-functions';
import { clamp } from '../shared/clamp';
import { greeting } from '../shared/greeting';
import { baseSeason, currentSeason, type Season } from '../shared/season';
import { wait } from '../shared/wait';
import { decorate } from './decoration';
import { flyIntoPicture, showPicture } from './picture';

/** Shorter, the screen would only flicker by. */
const SHORTEST_SHOW = 2800;

const MESSAGES: Record<Season, string> = {
  halloween: '🎃  HAPPY HALLOWEEN  🦇',
  xmas: '🎄  FROHE WEIHNACHTEN  ❄',
  silvester: '🎆  FROHES NEUES JAHR  🥂',
  ostern: '🐣  FROHE OSTERN  🌷',
};

const fill = byId('fill');
let shown = 0;

function setProgress(fraction: number, text = '', userName = ''): void {
  shown = clamp(Number(fraction) || 0);
  fill.style.width = `${Math.max(3, 100 * shown)}%`;
  byId('percent').textContent = `${Math.round(100 * shown)} %`;
  if (text) {
    byId('status').textContent = text;
    clearInterval(creep);
  }
  const hello = greeting(userName, new Date());
  if (hello) {
    byId('greeting').textContent = hello;
    byId('greeting').classList.add('shown');
  }
}

let finish: Promise<true> | undefined;

function finishSplash(): Promise<true> {
  finish ??= playFinish();
  return finish;
}

async function playFinish(): Promise<true> {
  clearInterval(creep);
  const time = Math.max(0, SHORTEST_SHOW - performance.now());
  if (time > 50 && shown < 1) {
    fill.style.transition = `width ${time}ms cubic-bezier(.3,.1,.3,1)`;
    fill.style.width = '100%';
  }
  await wait(time);
  fill.style.transition = 'none';
  setProgress(1, 'Fertig');
  await wait(flyIntoPicture() ? 440 : 160);
  return true;
}

/** Until the main page reports, the bar shows that something happens. */
let target = 0.04;
const creep = setInterval(() => {
  target = Math.min(0.2, target + 0.01);
  if (shown < target) setProgress(target);
}, 120);

const now = new Date();
const season = currentSeason(readText, now);
if (season) {
  document.body.classList.add(season);
  byId('season').textContent = MESSAGES[season];
  decorate(season);
}
showPicture(season ?? baseSeason(now));

const version = new URLSearchParams(location.search).get('v');
if (version) byId('version').textContent = `Version ${version}`;

Object.assign(window, { setProgress, finishSplash } satisfies SplashFunctions);
