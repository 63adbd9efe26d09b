/** The device menu's part about Alexa: the Echos, or what there is to do until they show. */
import { stripExt } from '../../../../shared/track-name';
import { isolated, t, tf } from '../../../core/text';
import { html, type Markup } from '../../../ui/markup/markup';
import { connect } from '../connect-state';
import { deviceRow, isSteered, playbackLine, transport } from '../device-rows';
import { deviceOf, type EchoEntry, echos } from './echo-state';
import { echoLevel, echoStepsHtml } from './echo-volume';

function lineOf(echo: EchoEntry): string {
  if (!echo.online) return t('Offline');
  if (echo.pending) return t('Wird gestartet …');
  const device = deviceOf(echo);
  const playing = playbackLine((isSteered(device) && connect.remote) || device.state);
  if (playing) return playing;
  return typeof echo.volume !== 'number'
    ? 'Echo'
    : `Echo · ${tf('Lautstärke {0}', Math.round(echo.volume / 10))}`;
}

function echoRow(echo: EchoEntry, index: number): readonly Markup[] {
  const device = deviceOf(echo);
  const isOn = isSteered(device);
  const row = deviceRow(device, {
    action: `echo ${index}`,
    title: echo.name,
    subtitle: lineOf(echo),
    active: isOn,
    playing: isOn && connect.remote?.playing === true,
    mark: (echo.pending && 'pending') || (!echo.online && 'offline') || '',
  });
  return isOn ? [row, echoStepsHtml(echoLevel()), transport()] : [row];
}

/** On a server that only hands the music over. */
function handoverRow(): Markup {
  const { playing = false, track, trigger_linked: startsItself } = echos().status ?? {};
  const waiting = startsItself ? 'Klicken: Echo startet automatisch' : 'Klicken, dann „Alexa, öffne Kavoron“';
  return deviceRow(
    { platform: 'echo' },
    {
      action: 'handover',
      title: 'Echo / Alexa',
      active: playing,
      playing,
      subtitle: playing && track ? `▶ ${isolated(stripExt(track))}` : t(waiting),
    },
  );
}

export function alexaRows(): readonly Markup[] {
  const { status, message, isLinking } = echos();
  if (!status?.ok) return [];
  const heading = html`<h3 class="label">Alexa</h3>`;
  const hint = message ? [html`<p class="hint no-i18n" role="status">${message}</p>`] : [];
  if (status.amazon_linked === undefined) return [heading, handoverRow(), ...hint];
  if (!status.amazon_linked) return [];
  const { amazon_error: error, echos: list = [] } = status;
  return [
    heading,
    ...(error
      ? [
          html`<p class="hint error no-i18n">${error}</p>`,
          html`<div><button type="button" class="btn small secondary ${isLinking && 'busy'}" data-click="amazon">${t('Amazon neu verbinden')}</button></div>`,
        ]
      : []),
    ...(!error && list.length === 0
      ? [html`<p class="hint">${t('In deinem Amazon-Konto wurden keine Echos gefunden.')}</p>`]
      : []),
    ...list.flatMap(echoRow),
    ...hint,
  ];
}
