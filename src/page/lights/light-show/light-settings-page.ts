/** The light show's page in the settings: switch, sound source, and where in the room the fixtures stand. */
import './light-settings-page.css';
import { assign } from '../../../shared/assign';
import type { Fixture, LightSettings } from '../../facades/lights';
import { addSection } from '../../frame/settings/settings-sections';
import { isSectionOn } from '../../frame/settings/shown-section';
import { type Action, handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { bulbIcon } from '../../ui/markup/icons';
import { append, create, html, render } from '../../ui/markup/markup';
import { checkRoom, fitRoom, keepInside } from '../fixtures/room-placement';
import { drawFloorPlan } from './floor-plan';
import { setEnabled } from './light-clock';
import { on } from './light-events';
import { lightPage, ROOMS, type Standing, sizeText } from './light-settings-views';
import { openLightStudio } from './light-studio-entry';
import { ext, setAudioSource } from './outside-sound';
import { rig, save } from './show-rig';

const KEY = 'licht';

const page = () => lightPage({ settings: rig.settings, soundError: ext.err });

/** What the page shows besides the values of its controls. */
function contents(): string {
  const { on, audioSrc, fixtures } = rig.settings;
  return JSON.stringify([on, audioSrc, ext.err, fixtures.map(({ id, name }) => [id, name])]);
}

let drawn = '';

function drawPlan(): void {
  const plan = document.getElementById('lightPlan');
  if (plan instanceof HTMLCanvasElement) drawFloorPlan(plan, rig.settings);
}

function draw(): void {
  const box = byId('lightBox');
  const focused = box.contains(document.activeElement) && document.activeElement?.getAttribute('data-change');
  drawn = contents();
  render(box, page());
  drawPlan();
  if (focused) box.querySelector<HTMLElement>(`[data-change="${focused}"]`)?.focus({ preventScroll: true });
}

/** Shows what was changed, here or in the light studio. Controls stay, as the user may go from one to another. */
function update(): void {
  if (!isSectionOn(KEY)) return;
  if (contents() !== drawn) {
    draw();
    return;
  }
  const controlsOf = (box: HTMLElement) => box.querySelectorAll<HTMLInputElement>('[data-change]');
  const changed = controlsOf(create(html`<div>${page()}</div>`));
  for (const [index, control] of controlsOf(byId('lightBox')).entries()) {
    const { value = '', checked = false } = changed[index] ?? {};
    // Something may be half typed there.
    if (control !== document.activeElement) assign(control, { value, checked });
  }
  drawPlan();
}

let frame = 0;

/** The light studio's sliders change settings many times in a frame. */
function updateSoon(): void {
  if (frame) return;
  frame = requestAnimationFrame(() => {
    frame = 0;
    update();
  });
}

/** Fits the fixtures into a room that has changed. */
function setRoom(sizes: Partial<LightSettings['room']>): void {
  const { settings } = rig;
  const room = checkRoom({ ...settings.room, ...sizes });
  settings.room = room;
  for (const fixture of settings.fixtures) {
    const { pos, mount } = fixture;
    keepInside(room, fixture);
    pos.z = mount === 'ceil' ? room.h - 0.2 : Math.min(pos.z, room.h - 0.3);
    if (fixture.k === 'mh') fitRoom(settings, fixture);
  }
  save();
}

function heightOf(standing: Standing, roomHeight: number): number {
  const heights = {
    ceil: Math.max(0.5, roomHeight - 0.2),
    table: 1,
    stand: Math.min(1.8, roomHeight - 0.3),
    floor: 0.15,
  };
  return heights[standing];
}

/** An action that moves the fixture of its row to what was chosen there. */
function moving(move: (fixture: Fixture, chosen: string, room: LightSettings['room']) => void): Action {
  return ({ element }) => {
    const row = element.closest<HTMLElement>('[data-fixture]');
    const fixture = rig.settings.fixtures.find(({ id }) => id === row?.dataset['fixture']);
    if (!fixture) return;
    move(fixture, (element as HTMLSelectElement).value, rig.settings.room);
    save();
  };
}

/** As `moving`, for what changes the way from the fixture into the room. */
const placing = (place: Parameters<typeof moving>[0]): Action =>
  moving((fixture, chosen, room) => {
    place(fixture, chosen, room);
    if (fixture.k === 'mh') fitRoom(rig.settings, fixture);
  });

function enable(on: boolean): void {
  // An adapter may take its time.
  void setEnabled(on);
  if (on) void openLightStudio();
}

export function startLightSettings(): void {
  const section = addSection(
    {
      key: KEY,
      title: 'Lichtshow (DMX)',
      sub: 'Moving Heads, PARs, Laser – im Takt der Musik',
      color: '#FFB300',
      icon: bulbIcon,
    },
    'community',
  );
  append(section, html`<div id="lightBox"></div>`);
  handleActions(byId('lightBox'), {
    enable: ({ element }) => enable((element as HTMLInputElement).checked),
    studio: openLightStudio,
    source: ({ element }) =>
      void setAudioSource((element as HTMLSelectElement).value as LightSettings['audioSrc']),
    size({ element, argument }) {
      const field = element as HTMLInputElement;
      const side = argument as keyof LightSettings['room'];
      const size = Number(field.value.replace(',', '.'));
      if (!(size > 0)) return;
      setRoom({ [side]: size });
      field.value = sizeText(rig.settings.room[side]);
    },
    room: ({ index }) => {
      const { w, d, h } = ROOMS[index] ?? rig.settings.room;
      setRoom({ w, d, h });
    },
    walls({ element }) {
      rig.settings.avoidWalls = (element as HTMLInputElement).checked;
      save();
    },
    standing: placing((fixture, chosen, { h }) => {
      fixture.mount = chosen === 'ceil' ? 'ceil' : 'floor';
      fixture.pos.z = heightOf(chosen as Standing, h);
    }),
    across: placing(({ pos }, chosen, { w }) => {
      pos.x = Number(chosen) * w;
    }),
    depth: placing(({ pos }, chosen, { d }) => {
      pos.y = Number(chosen) * (d / 2 - 0.6);
    }),
    turn: moving((fixture, chosen) => {
      fixture.rot = Number(chosen);
    }),
  });
  section.addEventListener('shown', draw);
  on('change', updateSoon);
  on('ext', updateSoon);
}
