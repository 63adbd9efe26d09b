/** The six sources of a broadcast, each switched by its tile. */
import { t } from '../../../core/text';
import { setPressed } from '../../../ui/controls/pressed';
import { byId } from '../../../ui/markup/elements';
import { html, type Markup, render } from '../../../ui/markup/markup';
import { redrawText } from '../../../ui/markup/redraw';
import {
  cameraIcon,
  lineInIcon,
  microphoneIcon,
  musicIcon,
  pcSoundIcon,
  screenIcon,
} from '../../on-air/on-air-parts';
import { addManagerActions, onManager } from '../manager-events';
import { cfg } from '../manager-settings';
import { type CapturedKind, manager, screenLoopback } from '../manager-state';
import { isStarting, toggleSrc } from './source-switches';

interface Source {
  kind: CapturedKind | 'music';
  icon: Markup;
  name: string;
  on: () => string;
  off: string;
}

const SOURCES: readonly Source[] = [
  {
    kind: 'screen',
    icon: screenIcon,
    name: 'Bildschirm',
    on: () => (manager.screen?.getAudioTracks().length ? 'geteilt · mit PC-Ton' : 'geteilt'),
    off: 'aus',
  },
  { kind: 'cam', icon: cameraIcon, name: 'Kamera', on: () => 'an', off: 'aus' },
  { kind: 'mic', icon: microphoneIcon, name: 'Mikrofon', on: () => 'an', off: 'aus' },
  {
    kind: 'music',
    icon: musicIcon,
    name: 'Kavoron-Musik',
    on: () => (screenLoopback() ? 'im PC-Ton enthalten' : 'läuft mit'),
    off: 'aus',
  },
  { kind: 'pc', icon: pcSoundIcon, name: 'PC-Ton', on: () => 'an', off: 'z. B. Serato, Rekordbox' },
  { kind: 'line', icon: lineInIcon, name: 'Audio-Eingang', on: () => 'an', off: 'Controller, Mischpult …' },
];

const isOn = (kind: Source['kind']) => (kind === 'music' ? cfg.musicOn : manager[kind] !== null);

function renderSrcs(): void {
  for (const [index, tile] of [...byId('oamSrcs').children].entries()) {
    const source = SOURCES[index];
    const stateLine = tile.querySelector('small');
    if (!source || !stateLine) continue;
    const on = isOn(source.kind);
    setPressed(tile, on);
    tile.ariaBusy = String(source.kind !== 'music' && isStarting(source.kind));
    redrawText(stateLine, t(on ? source.on() : source.off));
  }
}

export function startSourceTiles(): void {
  render(
    byId('oamSrcs'),
    html`${SOURCES.map(
      ({ kind, icon, name }) => html`
        <button type="button" class="oam-src" data-click="src ${kind}">
          <i>${icon}</i><span class="row-text"><b class="cut">${name}</b><small class="cut"></small></span>
        </button>`,
    )}`,
  );
  addManagerActions({ src: ({ argument }) => void toggleSrc(argument as Source['kind']) });
  onManager('starting', renderSrcs);
  onManager('source', renderSrcs);
  renderSrcs();
}
