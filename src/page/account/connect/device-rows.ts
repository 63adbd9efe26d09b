/** The device menu's markup: one row for each device, and below the steered one its controls. */
import { stripExt } from '../../../shared/track-name';
import { state } from '../../core/page';
import { isolated, t } from '../../core/text';
import type { ConnectDevice, ConnectState } from '../../facades/account';
import { nextIcon, pauseIcon, playIcon, previousIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { connect } from './connect-state';
import { iconOf, labelOf } from './device-icons';

interface RowOptions {
  /** What a click does. */
  action: string;
  title: string;
  subtitle: string;
  active: boolean;
  playing: boolean;
  /** A class for a state of its own. */
  mark?: string;
}

const playingBars = html`<i class="connect-bars"><i></i><i></i><i></i></i>`;

export function deviceRow(
  device: Pick<ConnectDevice, 'platform'>,
  { action, title, subtitle, active, playing, mark = '' }: RowOptions,
): Markup {
  return html`<button type="button" class="row connect-row ${active && 'active'} ${mark}" data-click="${action}" aria-current="${String(active)}">
    ${iconOf(device)}
    <span class="row-text"><span class="row-title no-i18n">${title}</span><span class="row-sub no-i18n">${subtitle}</span></span>
    ${playing && playingBars}
  </button>`;
}

export function ownRow(): Markup {
  const { controlling, name } = connect;
  return deviceRow(connect, {
    action: 'here',
    title: t(window.DesktopBridge ? 'Dieser PC' : 'Dieses Gerät'),
    subtitle: name,
    active: !controlling,
    playing: !controlling && !state.audioEl.paused,
  });
}

/** What a device plays, or pauses; undefined when it has no track. */
export const playbackLine = ({ track_name, playing }: Pick<ConnectState, 'track_name' | 'playing'>) =>
  track_name ? `${playing ? '▶' : '❚❚'} ${isolated(stripExt(track_name))}` : undefined;

export const isSteered = ({ device_id }: ConnectDevice) => connect.controlling?.device_id === device_id;

export function otherRow(device: ConnectDevice, index: number): Markup {
  const playback = (isSteered(device) && connect.remote) || device.state;
  return deviceRow(device, {
    action: `device ${index}`,
    title: device.name || t(labelOf(device)),
    subtitle: playbackLine(playback) ?? t(labelOf(device)),
    active: isSteered(device),
    playing: isSteered(device) && playback.playing,
  });
}

export const transport = (): Markup => html`<div class="connect-transport">
  <button type="button" class="icon-btn" data-click="previous" title="${t('Vorheriger Titel')}">${previousIcon}</button>
  <button type="button" class="icon-btn" data-click="toggle" title="${t('Pause / Weiter')}">${connect.remote?.playing ? pauseIcon : playIcon}</button>
  <button type="button" class="icon-btn" data-click="next" title="${t('Weiter')}">${nextIcon}</button>
</div>`;

/** Its value is set apart from the markup, which then stays the same while the user drags it. */
export const volumeSlider = (): Markup =>
  html`<label class="connect-volume"><input type="range" class="range" id="connectVol" min="0" max="100" data-input="volume" aria-label="${t('Lautstärke')}" /></label>`;

/** The equalizer of a device that lets others choose its presets. */
export function presets({ device_id }: ConnectDevice): Markup | false {
  const { eq_presets, eq = 'normal' } = connect.remote ?? {};
  if (!device_id.startsWith('discord-') || !Array.isArray(eq_presets)) return false;
  const chips = eq_presets.map(([key, label], index) => {
    const isOn = key === eq;
    return html`<button type="button" class="chip ${isOn && 'on'}" data-click="preset ${index}" aria-pressed="${String(isOn)}">${label}</button>`;
  });
  return html`<div class="connect-presets"><h3 class="label">🎚 Equalizer</h3><div class="chips">${chips}</div></div>`;
}
