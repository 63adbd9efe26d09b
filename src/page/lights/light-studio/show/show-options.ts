/** How the show looks and reacts: rows that each stand for one field of the settings. */
import { page } from '../../../core/page';
import { t, tf } from '../../../core/text';
import type { LightSettings } from '../../../facades/lights';
import type { Action } from '../../../ui/markup/actions';
import { html, type Markup } from '../../../ui/markup/markup';
import { SCENES } from '../../light-core/palettes';
import { rig, save } from '../../light-show/show-rig';
import { check, choice, measures, picks, slider, slides, ticks } from '../light-setting-rows';
import { nextProgram } from './program-chips';

interface Option {
  /** The control's, and its action's name. */
  id: string;
  row(): Markup;
  act: Action;
}

type FieldOf<Value> = {
  [Field in keyof LightSettings]-?: LightSettings[Field] extends Value ? Field : never;
}[keyof LightSettings];

interface SliderShape {
  sub?: string;
  min?: number;
  max: number;
  /** What one of the setting is on the slider. */
  scale?: number;
  shown?(value: number): string;
}

function sliding(
  id: string,
  field: FieldOf<number>,
  label: string,
  { sub, min = 0, max, scale = 1, shown = String }: SliderShape,
): Option {
  return {
    id,
    row: () => slider(id, label, Math.round(rig.settings[field] * scale), min, max, sub, 1, shown),
    act: slides((value) => Object.assign(rig.settings, { [field]: value / scale }), shown),
  };
}

const ticking = (id: string, field: FieldOf<boolean | undefined>, label: string, sub?: string): Option => ({
  id,
  row: () => check(id, label, rig.settings[field] !== false, sub),
  act: ticks((isOn) => Object.assign(rig.settings, { [field]: isOn })),
});

const choosing = <Field extends keyof LightSettings>(
  id: string,
  field: Field,
  label: string,
  choices: readonly (readonly [value: LightSettings[Field] & (string | number), label: string])[],
  sub?: string,
): Option => ({
  id,
  row() {
    const named = choices.map(([value, name]) => [String(value), t(name)] as const);
    return choice(id, label, named, String(rig.settings[field]), sub);
  },
  act: picks((chosen) => {
    const value = choices.find(([each]) => String(each) === chosen)?.[0];
    Object.assign(rig.settings, { [field]: value });
  }),
});

/** Seconds, between limits; a field without a number gets the usual ones. */
const lasting = (
  id: string,
  field: FieldOf<number>,
  label: string,
  [least, most, step, usual]: readonly [number, number, number, number],
): Option => ({
  id,
  row: () => html`<label class="li-row"><span>${t(label)}</span>
    <span class="line"><input type="number" class="field" id="${id}" data-change="${id}" min="${least}" max="${most}" step="${step}" value="${rig.settings[field]}" />s</span></label>`,
  act: measures((value) => Object.assign(rig.settings, { [field]: value }), usual),
});

const percent = (value: number) => `${value}%`;
const milliseconds = (value: number) => `${value} ms`;
const signed = (value: number) => (value > 0 ? `+${value}` : String(value));

export const BASS = sliding('liBass', 'bassFx', 'Bass-Wirkung', {
  max: 100,
  scale: 100,
  sub: 'Wie stark jeder Bass-Schlag das Licht aufblitzen und die Köpfe zucken lässt',
});

export const MOVEMENT: readonly Option[] = [
  sliding('liInt', 'intensity', 'Bewegung', {
    max: 100,
    scale: 100,
    sub: 'Wie stark und schnell sich Moving Heads bewegen',
  }),
  choosing(
    'liMotor',
    'motorCare',
    'Motoren schonen',
    [
      [0, 'Aus'],
      [1, 'Schonend'],
      [2, 'Sehr schonend'],
    ],
    'Moving Heads fahren weich und nicht zu schnell – weniger Verschleiß und Rattern',
  ),
  sliding('liMaster', 'master', 'Helligkeit', { max: 100, scale: 100 }),
];

/** The choice of a scene names the one that fits the music that plays. */
const scene: Option = {
  id: 'liScene',
  row() {
    const heard = SCENES[rig.music.genre]?.n;
    const auto = heard ? tf('Automatisch (erkannt: {0})', t(heard)) : t('Automatisch');
    const scenes = Object.entries(SCENES).map(([name, { n }]) => [name, t(n)] as const);
    const choices = [['auto', auto] as const, ...scenes, ['off', t('Aus (eigene Farben)')] as const];
    const sub = 'Farben und Effekte passend zum Genre – Automatisch erkennt es aus dem Song';
    return choice('liScene', 'Licht-Szene', choices, rig.settings.scene, sub);
  },
  act: picks((name) => {
    rig.settings.scene = name;
    nextProgram();
  }),
};

const STROBE_WARNING =
  'Stroboskop-Effekte können bei Menschen mit Epilepsie Anfälle auslösen. Nur einschalten, wenn das für alle im Raum in Ordnung ist.';

/** Asks whether lamps may strobe, and keeps a yes. */
export async function allowStrobe(): Promise<boolean> {
  const isAllowed = (await page.showConfirm(t(STROBE_WARNING))) === true;
  if (isAllowed) setStrobe(true);
  return isAllowed;
}

function setStrobe(isAllowed: boolean): void {
  rig.settings.strobe = isAllowed;
  save();
}

const strobe: Option = {
  ...ticking(
    'liStrobe',
    'strobe',
    'Stroboskop erlauben',
    'Strobo beim Drop, am Ende jeder Phrase und kurz vor dem Drop – auch einfache Scheinwerfer ohne Strobe-Kanal blitzen mit',
  ),
  async act({ element }) {
    const box = element as HTMLInputElement;
    if (box.checked) box.checked = await allowStrobe();
    else setStrobe(false);
  },
};

export const AUTOMATIC: readonly Option[] = [
  ticking(
    'liSongMap',
    'songMap',
    'Song-Analyse nutzen',
    'Erkennt Intro, Break, Build-up, Drop und Phrasen jedes Songs – das Licht wechselt genau an den richtigen Stellen',
  ),
  scene,
  choosing('liDropFx', 'dropFx', 'Drop-Effekte', [
    ['konzert', 'Konzert – volle Wucht'],
    ['normal', 'Normal'],
    ['sanft', 'Sanft'],
  ]),
  strobe,
  ticking(
    'liChatL',
    'chatLight',
    'Zuschauer dürfen per Chat das Licht steuern',
    'Kick/Twitch: !strobo · !blitz · !farbe rot · (Mods/VIPs: !nebel · !drop) – mit Wartezeit, damit es nicht nervt. Handy-Fernbedienung geht immer.',
  ),
  ticking('liLaser', 'laser', 'Laser', 'Nur bei Groove und Höhepunkt'),
  ticking('liFog', 'fog', 'Nebel beim Drop', 'Kurzer Stoß, höchstens alle 45 Sekunden'),
  ticking(
    'liGlowC',
    'glow',
    'Bildschirm leuchtet mit',
    'Farbiger Rand um das Kavoron-Fenster – geht auch ganz ohne Lichtgeräte',
  ),
  choosing('liIdle', 'idle', 'Wenn die Musik pausiert', [
    ['glow', 'Sanftes Leuchten'],
    ['rainbow', 'Regenbogen'],
    ['fire', 'Kaminfeuer'],
    ['warm', 'Warmes Licht'],
    ['off', 'Licht aus'],
  ]),
  sliding('liDelay', 'delay', 'Takt verschieben', {
    min: -300,
    max: 300,
    shown: signed,
    sub: 'Wenn das Licht zu früh oder zu spät kommt (z. B. bei Bluetooth-Boxen)',
  }),
  sliding('liODelay', 'outDelay', 'Ausgabe verzögern (AirPlay / Bluetooth)', {
    max: 3000,
    shown: milliseconds,
    sub: 'Spielt Kavoron hier, aber der Ton kommt per AirPlay oder Bluetooth später aus Fernseher/Box: Licht und PC-Beleuchtung warten so lange (AirPlay meist ca. 2000 ms)',
  }),
  sliding('liRDelay', 'remoteDelay', 'Verzögerung Fernseher / Connect-Gerät', {
    max: 1000,
    shown: milliseconds,
    sub: 'Läuft die Musik per Connect auf einem anderen Gerät (z. B. Android-TV): so viel später kommt dort der Ton',
  }),
];

export const FINE: readonly Option[] = [
  sliding('liCover', 'cover', 'Bewegungs-Größe', {
    min: 30,
    max: 250,
    scale: 100,
    shown: percent,
    sub: 'Wie weit Moving Heads ausschwenken – höher stellen, wenn wenige Geräte den ganzen Raum füllen sollen',
  }),
  choosing('liChange', 'change', 'Programm wechseln', [
    [16, 'alle 4 Takte'],
    [32, 'alle 8 Takte'],
    [64, 'alle 16 Takte'],
    [0, 'nie von selbst'],
  ]),
  sliding('liCalm', 'calm', 'Helligkeit in ruhigen Teilen', { max: 150, scale: 100, shown: percent }),
  ticking('liWalls2', 'avoidWalls', 'Wand hinter den Geräten nicht anleuchten'),
  ticking(
    'liSceneC',
    'sceneColors',
    'Farben der Licht-Szene nutzen',
    'Aus = Farben vom Cover bzw. deine Farbpalette, Effekte trotzdem nach Genre',
  ),
  ticking('liWhite', 'whiteHit', 'Weißer Blitz bei harten Bass-Schlägen'),
  ticking('liDropF', 'dropFlash', 'Weißer Blitz beim Drop'),
  sliding('liStS', 'strobeSpeed', 'Strobo-Tempo', { min: 10, max: 100, scale: 100 }),
  choosing('liLasF', 'laserFrom', 'Laser an', [
    [0, 'immer bei Musik'],
    [1, 'ab Groove'],
    [2, 'nur am Höhepunkt'],
  ]),
  lasting('liFogG', 'fogGap', 'Nebel: Pause dazwischen', [10, 600, 1, 45]),
  lasting('liFogL', 'fogLen', 'Nebel: Dauer eines Stoßes', [0.5, 10, 0.5, 2.5]),
];

export const rowsOf = (options: readonly Option[]): Markup =>
  html`<div class="li-box">${options.map(({ row }) => row())}</div>`;

export const optionActions: Readonly<Record<string, Action>> = Object.fromEntries(
  [BASS, ...MOVEMENT, ...AUTOMATIC, ...FINE].map(({ id, act }) => [id, act]),
);
