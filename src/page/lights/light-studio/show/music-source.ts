/** Where the lights get their music from. */
import { t } from '../../../core/text';
import type { LightSettings, LightShow } from '../../../facades/lights';
import { type Action, once } from '../../../ui/markup/actions';
import { html, type Markup } from '../../../ui/markup/markup';
import { redraw } from '../../../ui/markup/redraw';
import { audioInputs, ext, setAudioSource, startExt } from '../../light-show/outside-sound';
import { rig } from '../../light-show/show-rig';
import { choice } from '../light-setting-rows';
import { SRCS } from '../light-studio-tables';
import { root } from '../light-studio-window';

const NOTES = {
  system:
    'Für Live-DJs: Das Licht hört alles mit, was der PC abspielt – Serato, rekordbox, Traktor, VirtualDJ, Spotify … Den Takt erkennt Kavoron live an den Bass-Schlägen.',
  input:
    'Für DJ-Mixer und externe Zuspieler: den Record- oder Booth-Ausgang an den Line-In der Soundkarte. Den Takt erkennt Kavoron live an den Bass-Schlägen.',
} as const;

export const sourceBox = (): Markup => html`<div class="li-box">
  ${choice(
    'liSrc',
    'Musik-Quelle',
    SRCS.map(([source, label]) => [source, t(label)]),
    rig.settings.audioSrc,
  )}
  <div class="stack li-source" id="liSrcMore"></div>
</div>`;

function ownMusic(): Markup {
  const { remote } = rig.music;
  return html`<p class="li-note">${t('Das Licht folgt den Songs, die in Kavoron laufen – mit Takt aus der Smart-DJ-Analyse.')} ${t('Das gilt auch, wenn die Musik per Connect auf einem anderen Gerät läuft (z. B. Android-TV) – die Lichtshow bleibt hier am PC.')}</p>
    ${remote && html`<p class="li-info">📺 ${t('Musik läuft gerade auf')} <b class="no-i18n">${remote}</b></p>`}`;
}

/** As they were found last: the browser takes up to seconds to list them. */
let inputs: Awaited<ReturnType<LightShow['audioInputs']>> = [];

function inputRow(): Markup {
  // Browsers list the standard one, too.
  const others = inputs.filter(({ id }) => id !== '').map(({ id, name }) => [id, name] as const);
  return html`<div class="no-i18n">${choice('liSrcDev', 'Eingang', [['', t('Standard')], ...others], rig.settings.audioDev)}</div>`;
}

const outsideMusic = ({ on, err }: { on: boolean; err: string }, note: string): Markup => html`
  <div class="line small"><div class="progress li-level" id="liSrcLv"></div><span class="time" id="liSrcSt"></span></div>
  ${!on && html`<button type="button" class="btn secondary wide" id="liSrcGo" data-click="listen">🎧 ${t('Mithören starten')}</button>`}
  ${err && html`<p class="li-warn">${err}</p>`}
  <p class="li-note">${t(note)}</p>`;

function fill(): void {
  const source = rig.settings.audioSrc;
  const box = root.querySelector('#liSrcMore');
  if (!box) return;
  if (source === 'kavoron') redraw(box, ownMusic());
  else redraw(box, html`${source === 'input' && inputRow()}${outsideMusic(ext, NOTES[source])}`);
}

/** Does nothing while the box isn't there. */
export async function drawSrc(): Promise<void> {
  fill();
  if (rig.settings.audioSrc !== 'input') return;
  inputs = await audioInputs();
  fill();
}

async function choose(source: LightSettings['audioSrc'], device?: string): Promise<void> {
  const started = setAudioSource(source, device);
  // The user may be asked for a permission first.
  void drawSrc();
  await started;
  await drawSrc();
}

export const sourceActions: Readonly<Record<string, Action>> = {
  liSrc: ({ element }) => void choose((element as HTMLSelectElement).value as LightSettings['audioSrc']),
  liSrcDev: ({ element }) => void choose('input', (element as HTMLSelectElement).value),
  listen: (call) =>
    void once(call, async () => {
      await startExt();
      await drawSrc();
    }),
};
