/** Names, symbols and colours that several parts of the light studio show. The texts are German. */
import type { FixtureKind, LightInterface, LightSettings } from '../../facades/lights';
import { type Effect, FX } from '../light-core/painting/effect-pads';

export const ICON: Readonly<Record<FixtureKind, string>> = {
  par: '💡',
  bar: '▬',
  mh: '🔦',
  laser: '✴',
  strobe: '⚡',
  blinder: '☀',
  fog: '🌫',
  dimmer: '🔆',
  effect: '🪩',
  other: '◻',
};

/** In the order in which they are offered. */
export const IFACES: readonly (readonly [type: LightInterface, name: string, help: string])[] = [
  ['none', 'Nur Vorschau', 'Kein Gerät nötig – zum Einrichten und Ausprobieren im 3D-Raum.'],
  [
    'artnet',
    'Art-Net (Netzwerk)',
    'Für Art-Net-Knoten/-Interfaces im Netzwerk. IP leer lassen = an alle senden (Broadcast).',
  ],
  ['sacn', 'sACN / E1.31 (Netzwerk)', 'Für sACN-Knoten. IP leer lassen = Multicast.'],
  [
    'enttec',
    'Enttec DMX USB Pro (und kompatible)',
    'USB-Adapter mit eigenem Prozessor (Enttec DMX USB Pro, DMXking ultraDMX, Eurolite USB-DMX512 PRO). Am zuverlässigsten.',
  ],
  [
    'opendmx',
    'Open DMX / FTDI-Kabel',
    'Günstige USB-DMX-Kabel mit FTDI-Chip (Enttec Open DMX und Nachbauten). Braucht den FTDI-Treiber (VCP) – der Adapter erscheint als COM-Anschluss.',
  ],
  [
    'siudi',
    'Nicolaudie / Sunlite / Light Rider (experimentell)',
    'SIUDI-Interfaces von Nicolaudie (Light Rider, Sunlite, Daslight, ESA). Braucht den WinUSB-Treiber (mit „Zadig“ zuweisen) – die Nicolaudie-Software geht dann erst wieder, wenn du den Treiber zurücksetzt.',
  ],
  [
    'udmx',
    'uDMX (experimentell)',
    'Kleine uDMX-Adapter (Anyma und Nachbauten). Braucht den WinUSB-Treiber (mit dem Programm „Zadig“ zuweisen).',
  ],
];

interface PadFace {
  symbol: string;
  label: string;
}

const PAD_FACES: Readonly<Record<Effect, PadFace>> = {
  rainbow: { symbol: '🌈', label: 'Regenbogen' },
  police: { symbol: '🚨', label: 'Blaulicht' },
  fire: { symbol: '🔥', label: 'Feuer' },
  sparkle: { symbol: '✨', label: 'Glitzer' },
  uv: { symbol: '🟣', label: 'Schwarzlicht' },
  spot: { symbol: '🎯', label: 'Spot zur Mitte' },
  white: { symbol: '💡', label: 'Volles Licht' },
  freeze: { symbol: '❄', label: 'Einfrieren' },
};

/** Effects that stay on until they are pressed again; their place is their digit on the keyboard. */
export const PADS: readonly (PadFace & { id: Effect })[] = FX.map((id) => ({ id, ...PAD_FACES[id] }));

/** Effects that last while they are held. */
export const HOLDS = [
  { id: 'flash', key: 'f', symbol: '⚡', label: 'Blitz' },
  { id: 'strobe', key: 's', symbol: '💥', label: 'Strobo' },
  { id: 'fog', key: 'n', symbol: '🌫', label: 'Nebel' },
] as const;

/** What the programs of the spotlights are called. */
export const PN: Readonly<Record<string, string>> = {
  breathe: 'Atmen',
  wave: 'Welle',
  duo: 'Zweifarbig',
  rainbow: 'Regenbogen',
  pulse: 'Puls',
  chase: 'Lauflicht',
  alt: 'Wechsel',
  split: 'Links / Rechts',
  build: 'Aufbau',
  center: 'Aus der Mitte',
  chase2: 'Doppel-Lauflicht',
  altflash: 'Wechsel + Blitz',
  random: 'Zufall',
  sparkle: 'Glitzer',
  kick: 'Bass-Schlag',
  bassmeter: 'Bass-Pegel',
  kickchase: 'Bass-Lauflicht',
  pingpong: 'Ping-Pong',
  outin: 'Außen → Innen',
  stack: 'Stapeln',
  blackhit: 'Dunkel + Kick',
};
/** What the movements of the moving heads are called. */
export const MN: Readonly<Record<string, string>> = {
  slowcircle: 'Langsamer Kreis',
  slowfan: 'Langsamer Fächer',
  sweep: 'Schwenk',
  eight: 'Acht',
  fan: 'Fächer',
  nod: 'Nicken',
  wave: 'La-Ola',
  point: 'Zusammen / Auseinander',
  jump: 'Sprünge',
  fastcircle: 'Schneller Kreis',
  cross: 'Kreuzen',
  ballyhoo: 'Wirbel',
  bounce: 'Bass-Hüpfer',
  kickjump: 'Bass-Sprünge',
  snap: 'Links ↔ Rechts',
  alternate: 'Hoch / Runter im Wechsel',
  flyout: 'Auseinanderfliegen',
  pendulum: 'Pendel',
  spiral: 'Spirale',
  vshape: 'V ↔ Λ',
  tiltwave: 'Kipp-Welle',
  scissor: 'Schere',
};

export const SRCS: readonly (readonly [source: LightSettings['audioSrc'], label: string])[] = [
  ['kavoron', 'Kavoron-Player'],
  ['system', 'Windows-Sound (z. B. DJ-Software)'],
  ['input', 'Audio-Eingang (Mixer / Line-In)'],
];

/** The levels of the music. */
export const LV = ['Ruhig', 'Groove', 'Höhepunkt'] as const;

/** Sections of a song map; "drop_raw" is a drop without its beat. */
export const SEC_NAME: Readonly<Record<string, string>> = {
  intro: 'Intro',
  break: 'Break',
  build: 'Build-up',
  drop: 'Drop',
  drop_raw: 'Anti-Climax',
  main: 'Groove',
  outro: 'Outro',
};
export const SEC_COL: Readonly<Record<string, string>> = {
  intro: '#4a6a9a',
  break: '#7a4bd6',
  build: '#ff9f1c',
  drop: '#ff2d55',
  drop_raw: '#b3002d',
  main: '#00b4d8',
  outro: '#4a5568',
};

/** Offered for a light cue. */
export const CUE_COLS: readonly string[] =
  '#ff0022 #ff6a00 #ffd000 #00e05a #00e5ff #0044ff #8a2cff #ff2d95 #ffffff'.split(' ');

/** Tell a fixture's heads apart; the ninth has the first one's colour. */
export const ZCOL: readonly string[] =
  '#ff2d55 #00d4ff #ffd60a #30d158 #bf5af2 #ff9f0a #64d2ff #ff6482'.split(' ');
