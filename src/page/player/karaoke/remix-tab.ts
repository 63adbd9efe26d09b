/** The remix tab: a channel strip for each stem with fader, meter, mute and solo, presets and the tempo. */
import './remix-tab.css';
import { assign } from '../../../shared/assign';
import { clamp } from '../../../shared/clamp';
import { t } from '../../core/text';
import { setPressed } from '../../ui/controls/pressed';
import type { Action } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { microphoneIcon, slidersIcon, stemsIcon } from '../../ui/markup/icons';
import { html, icon, render } from '../../ui/markup/markup';
import { applyGains, engine, peakOf, type StemPart, setRate, stemParts } from './karaoke-engine';
import { karaoke } from './karaoke-state';

const STRIPS = {
  vocals: { label: 'Gesang', icon: microphoneIcon },
  drums: {
    label: 'Schlagzeug',
    icon: icon(
      '<ellipse cx="12" cy="10.5" rx="8" ry="3.3"/><path d="M4 10.5v6c0 1.8 3.6 3.3 8 3.3s8-1.5 8-3.3v-6M8 13.5v5.6M16 13.5v5.6M3.5 3l6 5M20.5 3l-6 5"/>',
    ),
  },
  bass: {
    label: 'Bass',
    icon: icon(
      '<path d="m20 4-7.5 7.5M17.7 3.3l3 3M12.9 11.1c-1.5-1.3-3.1-.8-4 .4-.6.8-1.4 1-2.5 1.2-3.2.7-4.1 4.2-2.1 6.3s5.6 1.1 6.3-2.1c.2-1.1.4-1.9 1.2-2.5 1.2-.9 1.7-2.5 1.1-3.3z"/><circle cx="8" cy="16" r="1.2"/>',
    ),
  },
  other: {
    label: 'Rest',
    icon: icon(
      '<rect x="3" y="6" width="18" height="12.5" rx="2"/><path d="M9 18.5v-5.2M15 18.5v-5.2M7.6 6v7.3h2.8V6M13.6 6v7.3h2.8V6"/>',
    ),
  },
} as const;

/** The levels are in the order of the strips. */
const PRESETS = [
  ['Original', 1, 1, 1, 1],
  ['Karaoke', 0, 1, 1, 1],
  ['Leiser Gesang', 0.2, 1, 1, 1],
  ['A cappella', 1, 0, 0, 0],
  ['Ohne Schlagzeug', 1, 0, 1, 1],
  ['Nur Beat & Bass', 0, 1, 1, 0],
  ['Mehr Bass', 1, 1, 1.5, 1],
] as const;

const LOUDEST = 1.5;
const STEP = 0.05;

const strips = () => [...document.querySelectorAll<HTMLElement>('.karaoke-strip')];
const isPart = (name: string | undefined): name is StemPart => stemParts.some((part) => part === name);

export function drawRemixTab(main: HTMLElement): void {
  if (engine.sound?.mode !== 'stems') {
    const offers = karaoke.stems?.ok && ['none', 'error'].includes(karaoke.stems.state ?? '');
    render(
      main,
      html`<div class="empty karaoke-lock">
        ${slidersIcon}
        <h3>Remix braucht getrennte Spuren</h3>
        <p>Der ZA-Roradu trennt den Song einmal in Gesang, Schlagzeug, Bass und Rest – danach lässt sich jede Spur einzeln regeln.</p>
        ${offers && html`<button type="button" class="btn" data-click="split">${stemsIcon}Spuren mit dem ZA-Roradu trennen</button>`}
      </div>`,
    );
    return;
  }
  render(
    main,
    html`<div class="karaoke-mixer">
      ${stemParts.map(
        (part) => html`<section class="karaoke-strip" data-part="${part}">
          <h3>${STRIPS[part].icon}<span>${STRIPS[part].label}</span></h3>
          <div class="karaoke-channel">
            <div class="karaoke-scale" aria-hidden="true"><i>150</i><i>100</i><i>50</i><i>0</i></div>
            <div class="st-fader" tabindex="0" role="slider" aria-orientation="vertical" aria-valuemin="0" aria-valuemax="150" aria-label="${t(STRIPS[part].label)}" title="Doppelklick = 100 %" data-pointerdown="grab" data-dblclick="reset" data-keydown="nudge"><i class="karaoke-knob"></i></div>
            <div class="karaoke-meter" aria-hidden="true"><i></i></div>
          </div>
          <output class="karaoke-percent"></output>
          <div class="karaoke-switches">
            <button type="button" class="chip" data-click="mute" title="Stumm">M</button>
            <button type="button" class="chip" data-click="solo" title="Solo">S</button>
          </div>
        </section>`,
      )}
    </div>
    <div class="line wrap karaoke-presets">
      ${PRESETS.map(([name], index) => html`<button type="button" class="chip" data-click="preset ${index}">${name}</button>`)}
    </div>
    <label class="karaoke-tempo">
      <span class="label">Tempo</span>
      <input type="range" class="range" id="stTempo" min="75" max="125" data-input="tempo" data-dblclick="normalTempo" title="Doppelklick = 100 %" />
      <output class="time" id="stRate"></output>
    </label>`,
  );
  showMixer();
}

/** Brings strips, presets and tempo in line with the engine. */
function showMixer(): void {
  const { levels, muted, solo, rate } = engine;
  for (const strip of strips()) {
    const part = strip.dataset['part'];
    if (!isPart(part)) continue;
    const percent = Math.round(levels[part] * 100);
    strip.classList.toggle('silent', muted.has(part) || (solo !== null && solo !== part));
    strip.style.setProperty('--level', String(Math.min(LOUDEST, levels[part]) / LOUDEST));
    strip.querySelector('output')?.replaceChildren(`${percent} %`);
    const fader = strip.querySelector('.st-fader');
    if (fader) assign(fader, { ariaValueNow: String(percent), ariaValueText: `${percent} %` });
    const pressed = [muted.has(part), solo === part];
    for (const [index, button] of strip.querySelectorAll('button').entries()) {
      setPressed(button, pressed[index] === true);
    }
  }
  const isPlain = muted.size === 0 && solo === null;
  for (const [index, button] of document.querySelectorAll('.karaoke-presets .chip').entries()) {
    const [, ...wanted] = PRESETS[index] ?? [''];
    setPressed(button, isPlain && stemParts.every((part, place) => levels[part] === wanted[place]));
  }
  byId('stTempo', HTMLInputElement).value = String(rate * 100);
  byId('stRate').textContent = `${Math.round(rate * 100)} %`;
}

function change(work: () => void): void {
  work();
  applyGains();
  showMixer();
}

const setLevel = (part: StemPart, level: number) =>
  change(() => {
    // Counted in whole steps, which leaves no rounding errors behind.
    const steps = Math.round(clamp(level, 0, LOUDEST) / STEP);
    engine.levels[part] = (steps * 5) / 100;
  });

const partAt = (element: HTMLElement): StemPart => {
  const part = element.closest<HTMLElement>('.karaoke-strip')?.dataset['part'];
  return isPart(part) ? part : 'other';
};

function grabFader(fader: HTMLElement, event: Event): void {
  if (!(event instanceof PointerEvent) || event.button > 0) return;
  const part = partAt(fader);
  const follow = ({ clientY }: PointerEvent) => {
    const { top, height } = fader.getBoundingClientRect();
    setLevel(part, (1 - (clientY - top) / height) * LOUDEST);
  };
  fader.setPointerCapture(event.pointerId);
  const released = new AbortController();
  fader.addEventListener('pointermove', follow, { signal: released.signal });
  fader.addEventListener('lostpointercapture', () => released.abort(), { signal: released.signal });
  follow(event);
}

function nudgeFader(fader: HTMLElement, event: Event): void {
  if (!(event instanceof KeyboardEvent) || event.altKey || event.ctrlKey || event.metaKey) return;
  const part = partAt(fader);
  const level = {
    ArrowUp: engine.levels[part] + STEP,
    ArrowDown: engine.levels[part] - STEP,
    Home: 0,
    End: LOUDEST,
  }[event.key];
  if (level === undefined) return;
  event.preventDefault();
  setLevel(part, level);
}

export const mixerActions: Readonly<Record<string, Action>> = {
  grab: ({ element, event }) => grabFader(element, event),
  nudge: ({ element, event }) => nudgeFader(element, event),
  reset: ({ element }) => setLevel(partAt(element), 1),
  mute: ({ element }) =>
    change(() => {
      const part = partAt(element);
      if (!engine.muted.delete(part)) engine.muted.add(part);
    }),
  solo: ({ element }) =>
    change(() => {
      const part = partAt(element);
      engine.solo = engine.solo === part ? null : part;
    }),
  preset: ({ index }) =>
    change(() => {
      const [, vocals, drums, bass, other] = PRESETS[index] ?? PRESETS[0];
      engine.levels = { vocals, drums, bass, other };
      engine.muted.clear();
      engine.solo = null;
    }),
  tempo: ({ element }) => {
    if (element instanceof HTMLInputElement) change(() => setRate(Number(element.value) / 100));
  },
  normalTempo: () => change(() => setRate(1)),
};

/** How fast the marks of the loudest moments fall, in a share of the meter for each frame. */
const FALL = 0.006;

export function moveMeters(): void {
  const { sound } = engine;
  if (sound?.mode !== 'stems') return;
  for (const meter of document.querySelectorAll<HTMLElement>('.karaoke-meter')) {
    const share = Math.min(1, peakOf(sound.stems[partAt(meter)].analyser) * 1.6);
    const held = Math.max(share, Number(meter.style.getPropertyValue('--held')) - FALL);
    meter.style.setProperty('--peak', String(share));
    meter.style.setProperty('--held', String(held));
  }
}
