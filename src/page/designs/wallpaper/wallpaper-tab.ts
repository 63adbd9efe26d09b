/** The design studio's tab of the wallpaper. Unlike the rest of the studio it has no draft: what is set holds at once. */
import './wallpaper-tab.css';
import { page } from '../../core/page';
import { t } from '../../core/text';
import { sameUser } from '../../core/turns';
import type { WallpaperSettings } from '../../facades/designs';
import { chosenIn } from '../../frame/preview-tiles/tiles';
import { chooseFile } from '../../ui/controls/choose-file';
import { type ActionCall, handleActions } from '../../ui/markup/actions';
import { closeIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import {
  chips,
  note,
  section,
  showValues,
  sliderRow,
  switchRow,
} from '../design-studio/design-studio-controls';
import { canShow, deleteFile, loadFile, ownFile, storeFile } from './wallpaper-file';
import { seasonPicture } from './wallpaper-layers';
import { changeSettings, keepSettings, wallpaperSettings } from './wallpaper-settings';

const FILE_KINDS = 'image/*,video/mp4,video/webm,video/*';
const LARGEST_FILE = 800 * 1024 * 1024;

const PRESETS: Readonly<Record<string, Partial<WallpaperSettings>>> = {
  ruhig: {
    bounce: true,
    bounceStr: 25,
    shake: false,
    hilight: true,
    hilightStr: 15,
    wobble: true,
    wobbleStr: 6,
    wobbleSpeed: 40,
    blurBeat: false,
    glitch: false,
    hueRotate: false,
    hueBass: false,
    hueBeat: false,
  },
  party: {
    bounce: true,
    bounceStr: 80,
    shake: true,
    shakeStr: 90,
    hilight: true,
    hilightStr: 35,
    wobble: true,
    wobbleStr: 10,
    wobbleSpeed: 90,
    blurBeat: true,
    blurStr: 8,
    glitch: false,
    hueRotate: true,
    hueDur: 30,
    hueBass: true,
    hueBassStr: 80,
  },
  uptempo: {
    bounce: true,
    bounceStr: 98,
    shake: true,
    shakeStr: 200,
    hilight: true,
    hilightStr: 30,
    wobble: true,
    wobbleStr: 12,
    wobbleSpeed: 149,
    blurBeat: true,
    blurStr: 10,
    glitch: true,
    glitchFreq: 10,
    glitchErr: 10,
    glitchBass: 150,
    glitchOpacity: 100,
    hue: 127,
    hueRotate: true,
    hueDur: 24,
    hueBass: true,
    hueBassStr: 134,
  },
};

type Field = keyof WallpaperSettings;

/** Title, range, unit, and the switch without which the slider says nothing. */
const SLIDERS = {
  dim: ['Abdunkeln (Text bleibt lesbar)', 0, 80, ' %'],
  hue: ['Farbverschiebung', 0, 360, '°'],
  hueDur: ['Dauer einer Runde', 3, 120, ' s', 'hueRotate'],
  hueBassStr: ['Stärke', 10, 200, '', 'hueBass'],
  bounceStr: ['Bounce-Stärke', 5, 200, '', 'bounce'],
  shakeStr: ['Shake-Stärke', 5, 200, '', 'shake'],
  wobbleStr: ['Schaukel-Stärke', 1, 45, '', 'wobble'],
  wobbleSpeed: ['Schaukel-Tempo', 5, 200, '', 'wobble'],
  hilightStr: ['Leucht-Stärke', 5, 100, '', 'hilight'],
  blurStr: ['Unschärfe-Stärke', 2, 40, '', 'blurBeat'],
  glitchFreq: ['Glitch-Häufigkeit', 0, 100, '', 'glitch'],
  glitchErr: ['Glitch-Versatz', 1, 100, '', 'glitch'],
  glitchBass: ['Glitch bei Bass', 0, 200, '', 'glitch'],
  glitchOpacity: ['Glitch-Deckkraft', 10, 100, ' %', 'glitch'],
} as const satisfies Partial<
  Record<Field, readonly [title: string, min: number, max: number, unit: string, needs?: Field]>
>;

function slider(field: keyof typeof SLIDERS): Markup {
  const [title, min, max, unit] = SLIDERS[field];
  return sliderRow(field, { title, min, max, step: 1, show: (value) => `${value}${unit}` });
}

function fileRow(): Markup {
  const file = ownFile();
  const chosen =
    file &&
    html`<span>${file.isVideo ? '🎬 Video' : '🖼 Bild'}</span>${file.name && html`<span class="cut no-i18n" title="${file.name}">· ${file.name}</span>`}`;
  return html`<div class="ds-row" id="fswFile">
    <span class="ds-caption">
      <b class="fsw-line">${chosen ?? 'Noch keine Datei gewählt'}</b>
      <small>Bilder (JPG, PNG, GIF, WebP) oder Videos (MP4, WebM) – bleibt nur auf diesem PC</small>
    </span>
    <button type="button" class="btn small secondary" data-click="pick">Wählen …</button>
    ${file && html`<button type="button" class="icon-btn small" data-click="clear" title="Entfernen">${closeIcon}</button>`}
  </div>`;
}

const background = () => html`
  ${section('', switchRow('on', 'Wallpaper im Vollbild-Player', 'Eigener Hintergrund, der auf Bass und Beat reagiert'))}
  ${section(
    'Hintergrund',
    html`<div class="ds-row">${chips('src', [
      ['cover', '🎵 Cover des Titels'],
      ['file', '📁 Eigenes Bild / Video'],
    ])}</div>`,
    fileRow(),
    html`<div class="ds-row">${chips('fit', [
      ['cover', 'Füllen'],
      ['contain', 'Ganz zeigen'],
    ])}</div>`,
    slider('dim'),
  )}`;

const seasonCard = ({ address, isUpright }: { address: string; isUpright: boolean }) =>
  section(
    '',
    html`<div class="ds-row"><span class="ds-caption">
      <b>Saison-Hintergrund aktiv</b>
      <small>Solange das Saison-Design läuft, zeigt der Vollbild-Player diesen Hintergrund – er lässt sich in der Zeit nicht ändern. Die Effekte darunter wirken trotzdem.</small>
    </span></div>
    <img class="fsw-season ${isUpright && 'upright'}" src="${address}" alt="" />`,
  );

export function drawTab(): Markup {
  const season = seasonPicture();
  return html`${season ? seasonCard(season) : background()}
    ${section(
      'Vorlagen',
      html`<div class="ds-row line wrap" data-click="preset">
        <button type="button" class="chip" data-v="ruhig">🌙 Ruhig</button>
        <button type="button" class="chip" data-v="party">🎉 Party</button>
        <button type="button" class="chip" data-v="uptempo">⚡ Uptempo / Hardstyle</button>
      </div>`,
    )}
    ${section(
      'Farbe',
      slider('hue'),
      switchRow('hueRotate', 'Farbrotation', 'Farben laufen langsam durch'),
      slider('hueDur'),
      switchRow('hueBeat', 'Farbsprung bei jedem Beat'),
      switchRow('hueBass', 'Farbe wandert mit dem Bass'),
      slider('hueBassStr'),
      switchRow('resetSilent', 'Bei Stille zurücksetzen'),
    )}
    ${section(
      'Bewegung',
      switchRow('bounce', 'Bounce bei jedem Beat', 'Bild springt kurz größer'),
      slider('bounceStr'),
      switchRow('shake', 'Shake auf Bass', 'Bild wackelt bei Kicks'),
      slider('shakeStr'),
      switchRow('wobble', 'Schaukeln (Wobble)', 'Bild schwankt hin und her'),
      slider('wobbleStr'),
      slider('wobbleSpeed'),
    )}
    ${section(
      'Licht & Effekte',
      switchRow('hilight', 'Aufleuchten bei jedem Beat'),
      slider('hilightStr'),
      switchRow('blurBeat', 'Unschärfe bei jedem Beat'),
      slider('blurStr'),
      switchRow('glitch', 'Glitch', 'RGB-Versatz und verrutschte Streifen'),
      slider('glitchFreq'),
      slider('glitchErr'),
      slider('glitchBass'),
      slider('glitchOpacity'),
    )}
    ${note('Gilt sofort – ohne „Übernehmen“. Öffne den Vollbild-Player, um es live zu sehen.')}`;
}

/** Shows in the controls what holds, and only those that have an effect. */
function showSettings(root: HTMLElement): void {
  const settings = wallpaperSettings();
  showValues(root, (field) => settings[field as Field]);
  for (const [field, [, , , unit, needs]] of Object.entries(SLIDERS)) {
    const label = root.querySelector(`#dsv_${field}`);
    const row = label?.closest<HTMLElement>('.ds-row');
    if (!label || !row) continue;
    label.textContent = `${settings[field as Field]}${unit}`;
    row.hidden = needs !== undefined && !settings[needs];
  }
  const file = root.querySelector<HTMLElement>('#fswFile');
  if (file) file.hidden = settings.src !== 'file';
}

/** The file that was chosen last: one whose look takes longer must not replace it. */
let chosen: File | undefined;

async function takeFile(file: File): Promise<boolean> {
  if (file.size > LARGEST_FILE) {
    page.showToast(t('Datei zu groß (max. 800 MB)'));
    return false;
  }
  chosen = file;
  const isTheirs = sameUser();
  const canBeShown = await canShow(file);
  if (chosen !== file || !isTheirs()) return false;
  if (!canBeShown) {
    page.showToast(t('Die Datei ließ sich nicht lesen'));
    return false;
  }
  try {
    await storeFile(file);
  } catch {
    page.showToast(t('Konnte nicht gespeichert werden'));
    return false;
  }
  await loadFile();
  if (!isTheirs()) return false;
  changeSettings({ src: 'file', on: true });
  keepSettings();
  page.showToast(t('Wallpaper gespeichert'));
  return true;
}

export function bindTab(root: HTMLElement, drawAnew: () => void): void {
  const change = (changes: Partial<WallpaperSettings>) => {
    changeSettings(changes);
    keepSettings();
    showSettings(root);
  };
  const inputOf = ({ element }: ActionCall) => element as HTMLInputElement;
  handleActions(root, {
    switch: (call) => change({ [call.argument]: inputOf(call).checked }),
    choose({ event, argument }) {
      const value = chosenIn(event);
      if (value) change({ [argument]: value });
    },
    slide(call) {
      changeSettings({ [call.argument]: Number(inputOf(call).value) });
      showSettings(root);
    },
    settle: keepSettings,
    preset({ event }) {
      const preset = PRESETS[chosenIn(event) ?? ''];
      if (preset) change({ ...preset, on: true });
    },
    pick: () => chooseFile(FILE_KINDS, async (file) => void ((await takeFile(file)) && drawAnew())),
    async clear() {
      chosen = undefined;
      await deleteFile();
      await loadFile();
      drawAnew();
    },
  });
  showSettings(root);
}
