/** What the guided tour tells, and the parts of the window that it points at. */

export interface TourStep {
  icon: string;
  title: string;
  text: string;
  /** Finds the part; a step without one stands in the window's middle. */
  target?: string;
  /** Has the user choose their language. */
  asksLanguage?: true;
}

const tab = (view: string) => `#sidebar [data-view="${view}"]`;

const STEPS: readonly TourStep[] = [
  {
    icon: '👋',
    title: 'Willkommen bei Kavoron',
    text: 'Ein kurzer Rundgang durch alle Bereiche. Du kannst ihn jederzeit in den Einstellungen wieder starten.',
    asksLanguage: true,
  },
  {
    icon: '🏠',
    title: 'Startseite',
    text: 'Hier findest du Empfehlungen, zuletzt gehörte Titel und deinen täglichen Mix.',
    target: tab('download'),
  },
  {
    icon: '🔎',
    title: 'Suchen & Herunterladen',
    text: 'Suche nach Songs, Künstlern oder Alben – oder füge einen Link ein. Mit einem Klick landet alles in deiner Bibliothek.',
    target: '#sidebarSearchBox',
  },
  {
    icon: '♥',
    title: 'Lieblingssongs',
    text: 'Alles, was du mit ♥ markierst – gestreamt, ohne Download. Heruntergeladene Titel findest du daneben unter „Heruntergeladen“.',
    target: tab('library'),
  },
  {
    icon: '📃',
    title: 'Playlists',
    text: 'Stell eigene Playlists zusammen, teile sie oder sende sie als Radio.',
    target: tab('playlists'),
  },
  {
    icon: '📻',
    title: 'Radio',
    text: 'Tausende Sender aus aller Welt und die Playlists der Community.',
    target: tab('radio'),
  },
  {
    icon: '🎧',
    title: 'Gemeinsam hören',
    text: 'Starte einen Jam mit gemeinsamer Warteschlange oder hör live bei Freunden mit.',
    target: tab('jam'),
  },
  {
    icon: '👥',
    title: 'Freunde',
    text: 'Füge Freunde per Code hinzu und sieh, was sie gerade hören.',
    target: '#kavFriends',
  },
  {
    icon: '▶️',
    title: 'Player',
    text: 'Steuere die Wiedergabe, öffne den Songtext oder den Vollbild-Player.',
    target: '#desktopTopbar',
  },
  {
    icon: '📡',
    title: 'Geräte',
    text: 'Wähle, wo die Musik laufen soll – PC, Handy oder Echo.',
    target: '#dtbConnectBtn',
  },
  {
    icon: '⚙️',
    title: 'Einstellungen & Sprache',
    text: 'Hier stellst du Sprache, Server, Übergänge und mehr ein.',
    target: ':is(#sidebar, #header) [data-click="settings"]',
  },
  {
    icon: '🎨',
    title: 'Design',
    text: 'Passe Farben, Schrift und den Vollbild-Player im Design-Studio an.',
  },
  { icon: '🎉', title: 'Fertig!', text: 'Viel Spaß mit Kavoron!' },
];

/** In pixels; what is smaller shows nothing. */
const LEAST_SIZE = 4;

function isInSight(element: Element): boolean {
  const { width, height, left, right, top, bottom } = element.getBoundingClientRect();
  const isInWindow = right > 0 && bottom > 0 && left < innerWidth && top < innerHeight;
  return (
    isInWindow &&
    Math.min(width, height) >= LEAST_SIZE &&
    element.checkVisibility({ visibilityProperty: true })
  );
}

/** The part of the window that a step points at, if it is to be seen now. */
export function targetOf({ target }: TourStep): Element | undefined {
  return target === undefined ? undefined : [...document.querySelectorAll(target)].find(isInSight);
}

/** Without those whose part is missing here. */
export const shownSteps = () => STEPS.filter((step) => step.target === undefined || targetOf(step));
