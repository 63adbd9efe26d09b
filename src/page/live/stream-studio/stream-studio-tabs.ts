/** What the tabs of the stream studio hold. */
import { hexOf } from '../../../shared/overlay-design';
import { PRESETS } from '../../../shared/overlay-presets';
import {
  broadcastIcon,
  closeIcon,
  eyeIcon,
  gridIcon,
  paletteIcon,
  playIcon,
  sparklesIcon,
  wandIcon,
  waveIcon,
} from '../../ui/markup/icons';
import { html, icon, type Markup } from '../../ui/markup/markup';
import {
  chips,
  choice,
  colorPicker,
  note,
  section,
  slider,
  strength,
  textField,
  toggle,
} from './overlay-controls';
import { currentDesign, ownDesigns } from './overlay-desk';

/** The address under which streaming software finds the overlay. */
export const shownAddress = () => `http://localhost:${window.KavoronConfig?.overlayPort}`;

const swatch = (colors: readonly unknown[]) => {
  const stops = colors.map((color, i) => {
    const [from, to] = [i, i + 1].map((edge) => Math.round((edge / colors.length) * 100));
    return `${hexOf(color)} ${from}% ${to}%`;
  });
  return html`<i style="background:linear-gradient(135deg, ${stops.join(', ')})"></i>`;
};

function ownDesignRows(): Markup {
  const own = ownDesigns();
  if (own.length === 0) return note('Noch keine eigenen Designs gespeichert.');
  return html`<div class="ss-own">${own.map(
    ({ name, cfg: { theme } }, index) =>
      html`<div class="row">
        <button type="button" class="ss-load no-i18n" data-click="load-own ${index}">
          <i style="background:linear-gradient(90deg, ${hexOf(theme.accent)}, ${hexOf(theme.accent2)})"></i><span class="cut">${name}</span></button>
        <button type="button" class="icon-btn small" data-click="delete-own ${index}" title="Löschen">${closeIcon}</button>
      </div>`,
  )}</div>`;
}

const presets = () => html`
  ${section(
    'Vorlagen',
    'Ein Klick – danach alles frei anpassen',
    html`<div class="ss-presets">${PRESETS.map(
      ({ id, name, swatch: colors }) =>
        html`<button type="button" data-click="preset ${id}" data-key="preset ${id}">${swatch(colors)}<span>${name}</span></button>`,
    )}</div>`,
  )}
  ${section(
    'Meine Designs',
    'Speichern, später wieder laden oder mit anderen teilen',
    html`<form class="line" data-submit="save-own">
      <input class="field" id="ssSaveName" maxlength="32" placeholder="Name, z. B. „Gaming-Abend“" aria-label="Name des Designs" autocomplete="off" />
      <button class="btn secondary" id="ssSave">Speichern</button>
    </form>`,
    ownDesignRows(),
  )}
  ${section(
    'Teilen',
    '',
    html`<div class="ss-chips">
      <button type="button" class="btn small secondary" id="ssExport" data-click="export">Design-Code kopieren</button>
      <button type="button" class="btn small secondary" id="ssImport" data-click="import">Code einfügen</button>
      <button type="button" class="btn small quiet" id="ssReset" data-click="reset">Zurücksetzen</button>
    </div>`,
  )}`;

/** Small pictures of the layouts: a cover, lines of text, bars. */
const LAYOUTS: readonly (readonly [string, string, Markup])[] = [
  [
    'card',
    'Karte',
    icon('<rect x="2" y="7" width="20" height="10" rx="2"/><path d="M5 10h4v4H5zM12 10.5h7M12 13.5h4"/>'),
  ],
  ['bar', 'Leiste', icon('<path d="M1.5 14.5h21v5h-21zM4 17h1.5M8 17h7M19 17h1"/>')],
  [
    'pill',
    'Kompakt',
    icon('<rect x="3" y="8.5" width="18" height="7" rx="3.5"/><path d="M6.5 12h.01M10 12h7"/>'),
  ],
  [
    'big',
    'Großes Cover',
    icon('<rect x="6" y="2.5" width="12" height="19" rx="2"/><path d="M8.5 5h7v7h-7zM9 15.5h6M10.5 18h3"/>'),
  ],
  [
    'vinyl',
    'Vinyl',
    icon(
      '<circle cx="8.5" cy="12" r="6"/><circle cx="8.5" cy="12" r="1.6"/><path d="M17 10h5M17 13.5h3.5"/>',
    ),
  ],
  ['viz', 'Nur Visualizer', icon('<path d="M4 19v-5M8 19V8M12 19v-8M16 19V5M20 19v-7"/>')],
];

/** Row by row. */
const ANCHORS = {
  tl: 'Oben links',
  tc: 'Oben mittig',
  tr: 'Oben rechts',
  ml: 'Mitte links',
  mc: 'Mitte',
  mr: 'Mitte rechts',
  bl: 'Unten links',
  bc: 'Unten mittig',
  br: 'Unten rechts',
};

const layout = () => html`
  ${section(
    'Layout',
    '',
    html`<div class="ss-layouts">${LAYOUTS.map(([value, name, picture]) =>
      choice('layout', value, html`${picture}<span>${name}</span>`, '', 'ss-layout'),
    )}</div>`,
  )}
  ${section(
    'Position',
    'Wo das Overlay im Bild sitzt',
    html`<div class="ss-anchors">${Object.entries(ANCHORS).map(([value, name]) =>
      choice('anchor', value, '', name, 'ss-anchor'),
    )}</div>`,
    slider('margin', 'Abstand zum Rand', [0, 160, 2], 'pixels'),
    slider('scale', 'Größe', [0.5, 2.5, 0.05], 'factor'),
    slider('theme.radius', 'Ecken-Rundung', [0, 40, 1], 'pixels'),
  )}`;

function colors(): Markup {
  const { colorMode, bg } = currentDesign().theme;
  return html`
    ${section(
      'Farbquelle',
      '',
      chips('theme.colorMode', { custom: 'Eigene Farben', cover: 'Aus dem Cover', rainbow: 'Regenbogen' }),
      colorMode === 'custom' && colorPicker('theme.accent', 'Akzent'),
      colorMode === 'custom' && colorPicker('theme.accent2', 'Zweitfarbe'),
      colorMode === 'rainbow' && slider('fx.rainbowSpeed', 'Regenbogen-Tempo', [0.2, 4, 0.1], 'factor'),
    )}
    ${section(
      'Hintergrund',
      '',
      chips('theme.bg', { glass: 'Glas', solid: 'Farbe', gradient: 'Farbverlauf', none: 'Keiner' }),
      bg !== 'none' && colorPicker('theme.bgColor', bg === 'gradient' ? 'Verlauf 1' : 'Hintergrund'),
      bg === 'gradient' && colorPicker('theme.bgColor2', 'Verlauf 2'),
      bg !== 'none' && slider('theme.bgOpacity', 'Deckkraft', [0, 1, 0.02], 'percent'),
    )}
    ${section(
      'Schrift',
      '',
      chips('theme.font', {
        segoe: 'Segoe',
        bahn: 'Bahnschrift',
        montserrat: 'Montserrat',
        poppins: 'Poppins',
        orbitron: 'Orbitron',
        bebas: 'Bebas',
        mono: 'Mono',
      }),
      colorPicker('theme.textColor', 'Textfarbe'),
      toggle('theme.upper', 'GROSSBUCHSTABEN'),
      toggle('theme.shadow', 'Textschatten', 'Gut lesbar auch ohne Hintergrund'),
      toggle('theme.border', 'Rahmenlinie'),
    )}`;
}

const content = () => html`
  ${section(
    'Anzeigen',
    '',
    toggle('show.cover', 'Cover'),
    toggle('show.title', 'Songtitel'),
    toggle('show.artist', 'Künstler'),
    toggle('show.label', 'Überschrift', 'Z. B. „Jetzt läuft“'),
    toggle('show.eq', 'Kleine Equalizer-Balken', 'Tanzen live zur Musik'),
    toggle('show.progress', 'Fortschrittsbalken'),
    toggle('show.times', 'Zeiten'),
    toggle('show.next', 'Als Nächstes', 'Nächster Titel der Warteschlange'),
    toggle('show.bpm', 'Tempo (BPM)', 'Aus der Smart-Mix-Analyse'),
    toggle('marquee', 'Lange Titel laufen durch'),
    textField('labelText', 'Überschrift', 'Jetzt läuft'),
  )}
  ${section(
    'Songwünsche (Kick-Chat)',
    'Aus Kavoron › Streaming – erscheint nur, wenn Kick verbunden ist',
    toggle('show.wish', 'Wunsch von @…', 'Wer den laufenden Song gewünscht hat'),
    toggle('show.wishes', 'Nächste Wünsche', 'Die nächsten 3 angenommenen Wünsche'),
    toggle('show.srhint', '„!sr“-Hinweis', 'Wünsch dir was: !sr Interpret – Titel'),
  )}`;

function viz(): Markup {
  const { layout, viz } = currentDesign();
  const isOn = viz.style !== 'off';
  return html`
    ${section(
      'Visualizer',
      'Reagiert live auf die Musik',
      chips('viz.style', {
        off: 'Aus',
        bars: 'Balken',
        mirror: 'Spiegel',
        led: 'LED',
        wave: 'Welle',
        line: 'Linie',
        circle: 'Kreis ums Cover',
      }),
    )}
    ${
      isOn &&
      viz.style !== 'circle' &&
      layout !== 'viz' &&
      section(
        'Platzierung',
        '',
        chips('viz.place', {
          inside: 'In der Karte',
          below: 'Neben der Karte',
          behind: 'Hinter der Karte',
          screen: 'Ganzer Bildschirm',
        }),
      )
    }
    ${
      isOn &&
      html`<section class="ss-section">
        ${slider('viz.bars', 'Anzahl Balken', [8, 96, 1], 'plain')}
        ${slider('viz.height', 'Höhe', [0.3, 2, 0.05], 'factor')}
        ${slider('viz.opacity', 'Deckkraft', [0.1, 1, 0.05], 'percent')}
        ${toggle('viz.glow', 'Leuchten')}
      </section>`
    }
    ${note('Tipp: Für einen Visualizer als eigene OBS-Quelle (z. B. unten über das ganze Bild) gibt es unter „OBS & Text“ eine extra Adresse.')}`;
}

const fx = () =>
  section(
    'Effekte im Takt',
    'Alles reagiert auf Bass und Beats',
    strength('fx.pulse', 'Puls', 'Karte und Cover pumpen bei jedem Kick'),
    strength('fx.glow', 'Glühen', 'Leuchtender Schein in der Akzentfarbe'),
    strength('fx.beatFlash', 'Beat-Blitz', 'Hintergrund blitzt im Takt'),
    strength('fx.shake', 'Wackeln', 'Bei starken Bässen'),
    strength('fx.particles', 'Partikel', 'Funken fliegen bei jedem Beat'),
    strength('fx.chroma', 'RGB-Versatz', 'Glitch-Look am Cover'),
    toggle('fx.borderRun', 'Lauflicht am Rand', 'Wird bei Bass schneller'),
    toggle('fx.spin', 'Cover dreht sich', 'Bei Vinyl und Kompakt'),
  );

const anim = () => html`
  ${section(
    'Songwechsel',
    '',
    chips('anim.change', {
      slide: 'Schieben',
      fade: 'Blenden',
      flip: 'Kippen',
      zoom: 'Zoom',
      drop: 'Fallen',
      glitch: 'Glitch',
    }),
  )}
  ${section(
    'Ein- und Ausblenden',
    '',
    toggle('anim.autoHide', 'Bei Pause ausblenden', 'Nach 2,5 Sekunden Pause'),
    slider('anim.popup', 'Pop-up-Modus', [0, 30, 1], 'seconds'),
    note(
      'Pop-up-Modus: Das Overlay erscheint nur bei einem neuen Song für die eingestellte Zeit und verschwindet dann wieder – stört nicht im Spiel.',
    ),
  )}`;

const address = (path: string, name: string, hint: string) =>
  html`<div class="ss-address">
    <span><b>${name}</b><small class="hint">${hint}</small></span>
    <button type="button" class="btn small secondary" data-click="copy ${path}">Kopieren</button>
    <code class="no-i18n">${shownAddress()}${path}</code>
  </div>`;

const obs = () => html`
  ${section(
    'In OBS einbinden',
    'Quelle hinzufügen → Browser → URL einfügen, Größe 1920×1080',
    address('/overlay', 'Overlay', 'Das komplette Overlay wie in der Vorschau'),
    address('/overlay?only=viz', 'Nur Visualizer', 'Als eigene Quelle frei platzierbar'),
    address(
      '/overlay?bg=green',
      'Mit grünem Hintergrund',
      'Falls Transparenz nicht klappt → Chroma-Key-Filter',
    ),
    note(
      'Läuft komplett lokal auf deinem PC – nichts muss freigegeben werden. Kavoron muss nur geöffnet sein.',
    ),
  )}
  ${section(
    'Text für OBS',
    'Für eine Text-Quelle oder einen Chat-Bot',
    textField('txtTemplate', 'Vorlage – {title} und {artist}', '{artist} – {title}'),
    toggle(
      'writeTxt',
      'In Textdatei schreiben',
      'Dokumente\\Kavoron\\nowplaying.txt – in OBS: Text (GDI+) → „Aus Datei lesen“',
    ),
    textField('txtWhenPaused', 'Text bei Pause (leer = nichts)', 'Pause'),
    address('/nowplaying.txt', 'Als Adresse', 'Für Bots, die eine URL abfragen'),
  )}`;

export const TABS = {
  presets: { name: 'Vorlagen', icon: sparklesIcon, draw: presets },
  layout: { name: 'Layout', icon: gridIcon, draw: layout },
  colors: { name: 'Farben', icon: paletteIcon, draw: colors },
  content: { name: 'Inhalte', icon: eyeIcon, draw: content },
  viz: { name: 'Visualizer', icon: waveIcon, draw: viz },
  fx: { name: 'Effekte', icon: wandIcon, draw: fx },
  anim: { name: 'Animation', icon: playIcon, draw: anim },
  obs: { name: 'OBS & Text', icon: broadcastIcon, draw: obs },
};
export type Tab = keyof typeof TABS;
