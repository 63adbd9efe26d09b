/**
 * Downloads in the search: a strip with the choices of the page's own download settings, and one that tells how far a
 * download is. Instant play hides both, for it needs no downloads.
 */

import { type Poll, startPoll } from '../../core/poll';
import { readSettings, writeJson } from '../../core/storage';
import { joinFacts, t } from '../../core/text';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html, render } from '../../ui/markup/markup';
import { downloadOptions, GROUPS } from '../downloads/download-options';

const KEY = 'kavoron_dl_opts_v1';
const LOOK_EVERY = 500;

/**
 * The chips of the settings panel hold the state, and the strip keeps none of its own. They are
 * looked up anew each time, so their text and their `on` class are current.
 */
const chipsOf = (group: string) => [
  ...byId('downloadSettingsPanel').querySelectorAll<HTMLElement>(`.chip[data-group="${group}"]`),
];

/**
 * The short line for the chosen options. YouTube, the bitrate of a WAV and an unwanted playlist
 * are handed over as false: for YouTube, "wav" and no playlist, only "WAV" remains.
 */
function summary(): string {
  const { platform, format, bitrate, playlist } = downloadOptions();
  const chip = chipsOf('platform').find(({ dataset }) => dataset['value'] === platform);
  return joinFacts(
    platform !== 'youtube' && chip?.textContent,
    format.toUpperCase(),
    format !== 'wav' && bitrate,
    playlist && 'Playlist',
  );
}

function drawOptions(): void {
  byId('ksOptSum').textContent = summary();
  const isWav = downloadOptions().format === 'wav';
  // The hidden chip of the panel is the sign that the platform takes no playlists. The switch is
  // then disabled and the hint says why.
  const canTakePlaylist = !byId('playlistChip').hidden;
  render(
    byId('ksOptsIn'),
    html`${GROUPS.map(
      ({ group, label }) =>
        html`<div class="line"><span class="label">${t(label)}</span>${
          group === 'bitrate' && isWav
            ? html`<span class="hint">${t('WAV ist verlustfrei – keine Bitrate nötig')}</span>`
            : chipsOf(group).map(
                (chip) =>
                  html`<button type="button" class="chip ${chip.classList.contains('on') && 'on'}" tabindex="-1" data-click="choose ${chip.dataset['value']}" data-of="${group}">${chip.textContent}</button>`,
              )
        }</div>`,
    )}<label class="line"><span class="label">Playlist</span>
      <input type="checkbox" class="switch" id="ksPl" tabindex="-1" data-change="playlist" ${!canTakePlaylist && html`disabled`} ${downloadOptions().playlist && html`checked`} />
      <span class="hint">${t(canTakePlaylist ? 'Ganze Playlist laden, wenn ein Playlist-Link eingefügt wird' : 'Bei Apple Music nicht verfügbar – Link direkt einfügen, Kavoron erkennt Playlisten selbst')}</span></label>`,
  );
}

/**
 * Reads the options back from the page, so it has to be called after the chips were pressed, not
 * before.
 */
function changed(): void {
  writeJson(KEY, downloadOptions());
  drawOptions();
}

function choosePlaylist(wanted: boolean): void {
  // The chip is pressed only if the playlist option differs from what is wanted, as one more click
  // could undo it. A hidden chip is left alone.
  const chip = byId('playlistChip');
  if (!chip.hidden && downloadOptions().playlist !== wanted) chip.click();
}

/** Presses the chips that were chosen last time. */
function loadOptions(): void {
  const stored = readSettings(KEY, downloadOptions());
  for (const { group } of GROUPS) {
    const chip = chipsOf(group).find(({ dataset }) => dataset['value'] === stored[group]);
    // A chip that is on already isn't pressed again. If no chip has the stored value, the group
    // keeps its present choice.
    if (!chip?.classList.contains('on')) chip?.click();
  }
  // Comes after the groups, because the platform chosen there may decide whether the playlist chip
  // is hidden.
  choosePlaylist(stored.playlist === true);
}

export function showOptions(open: boolean): void {
  // Opened or closed, the focus goes back to the field, so that typing can go on.
  byId('ksOpts').hidden = !open;
  byId('ksSettings').classList.toggle('on', open);
  byId('ksInput').focus();
}

/** Shows the sidebar's progress here too, until it is stopped. */
export const watchDownload = (): Poll =>
  startPoll(
    () => {
      // The sidebar's own visibility tells whether a download runs. The progress and the key hints
      // take turns: one is shown exactly when the other is hidden.
      const isRunning = !byId('sidebarProgress').hidden;
      byId('ksProg').hidden = !isRunning;
      byId('ksKeys').hidden = isRunning;
      if (!isRunning) return;
      byId('ksProgT').textContent = byId('sbProgressPhase').textContent;
      // The bar's state is the custom property `--at` on the element's style, so copying it keeps
      // both bars alike.
      byId('ksProgFill').style.setProperty('--at', byId('sbProgressFill').style.getPropertyValue('--at'));
    },
    { every: LOOK_EVERY, hidden: 'pause' },
  );

export function startDownloadStrips(): void {
  // The stored choice must be pressed into the chips first, since the strip is drawn from them.
  loadOptions();
  drawOptions();
  handleActions(byId('ksOpts'), {
    choose({ argument, element }) {
      // The strip's button only passes the click on to the panel's chip with the same group and
      // value; `changed` then stores and redraws what came of it.
      const group = element.dataset['of'] ?? '';
      chipsOf(group)
        .find(({ dataset }) => dataset['value'] === argument)
        ?.click();
      changed();
    },
    playlist({ element }) {
      // The redraw in `changed` sets the switch by the real option, even if the chip couldn't be
      // pressed.
      choosePlaylist(element instanceof HTMLInputElement && element.checked);
      changed();
    },
  });
}
