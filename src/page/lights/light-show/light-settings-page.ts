/** The light show's page in the settings: switch, sound source, and where in the room the fixtures stand. */
import './light-settings-page.css';
import type { Fixture, LightSettings } from '../../facades/lights';
import { addSection } from '../../frame/settings/settings-sections';
import { type Action, handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { bulbIcon } from '../../ui/markup/icons';
import { append, create, html, render } from '../../ui/markup/markup';
import { checkRoom, fitRoom, keepInside } from '../fixtures/room-placement';
import { drawFloorPlan } from './floor-plan';
import { setEnabled } from './light-clock';
import { lightPage, ROOMS, type Standing } from './light-settings-views';
import { openStudio } from './light-studio-entry';
import { ext, setAudioSource } from './outside-sound';
import { rig, save } from './show-rig';

function drawPlan(): void {
  const plan = document.getElementById('lightPlan');
  if (plan instanceof HTMLCanvasElement) drawFloorPlan(plan, rig.settings);
}

const page = () => lightPage({ settings: rig.settings, soundError: ext.err });

function draw(): void {
  const box = byId('lightBox');
  const focused = box.contains(document.activeElement) && document.activeElement?.getAttribute('data-change');
  render(box, page());
  drawPlan();
  if (focused) box.querySelector<HTMLElement>(`[data-change="${focused}"]`)?.focus({ preventScroll: true });
}

/** Shows the room as it now is. The fields stay, since the user may be on the way from one to another. */
function updateRoom(): void {
  const changed = create(html`<div>${page()}</div>`);
  for (const field of byId('lightBox').querySelectorAll<HTMLInputElement>('.field')) {
    const action = field.getAttribute('data-change');
    field.value = changed.querySelector<HTMLInputElement>(`[data-change="${action}"]`)?.value ?? field.value;
  }
  drawPlan();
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
  updateRoom();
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
  return ({ element, index }) => {
    const fixture = rig.settings.fixtures[index];
    if (!fixture) return;
    move(fixture, (element as HTMLSelectElement).value, rig.settings.room);
    save();
    drawPlan();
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
  draw();
  if (on) void openStudio();
}

export function startLightSettings(): void {
  const section = addSection(
    {
      ...{ key: 'licht', title: 'Lichtshow (DMX)', sub: 'Moving Heads, PARs, Laser – im Takt der Musik' },
      ...{ color: '#FFB300', icon: bulbIcon },
    },
    'community',
  );
  append(section, html`<div id="lightBox"></div>`);
  handleActions(byId('lightBox'), {
    enable: ({ element }) => enable((element as HTMLInputElement).checked),
    studio: openStudio,
    source: async ({ element }) => {
      await setAudioSource((element as HTMLSelectElement).value as LightSettings['audioSrc']);
      draw();
    },
    size({ element, argument }) {
      const size = Number((element as HTMLInputElement).value.replace(',', '.'));
      if (size > 0) setRoom({ [argument]: size });
    },
    room: ({ index }) => {
      const { w, d, h } = ROOMS[index] ?? rig.settings.room;
      setRoom({ w, d, h });
    },
    walls({ element }) {
      rig.settings.avoidWalls = (element as HTMLInputElement).checked;
      save();
      drawPlan();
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
  // The studio may have changed anything meanwhile.
  section.addEventListener('shown', draw);
}
