/** From where and in which quality songs are downloaded: the chips of a panel that never shows itself. */
import { setPressed } from '../../ui/controls/pressed';
import { byId } from '../../ui/markup/elements';
import { html, render } from '../../ui/markup/markup';

export const GROUPS = [
  {
    group: 'platform',
    label: 'Plattform',
    chips: {
      youtube: 'YouTube',
      soundcloud: 'SoundCloud',
      spotify: 'Spotify',
      applemusic: 'Apple Music',
      deezer: 'Deezer',
    },
    chosen: 'youtube',
  },
  { group: 'format', label: 'Format', chips: { mp3: 'MP3', m4a: 'M4A', wav: 'WAV' }, chosen: 'mp3' },
  {
    group: 'bitrate',
    label: 'Qualität',
    chips: { 128: '128 kbps', 192: '192 kbps', 320: '320 kbps' },
    chosen: '192',
  },
] as const;

type Group = (typeof GROUPS)[number]['group'];

function chosen(group: Group): string {
  const chip = byId('downloadSettingsPanel').querySelector<HTMLElement>(`.chip.on[data-group="${group}"]`);
  return chip?.dataset['value'] ?? GROUPS.find((entry) => entry.group === group)?.chosen ?? '';
}

export const downloadOptions = () => ({
  platform: chosen('platform'),
  format: chosen('format'),
  bitrate: chosen('bitrate'),
  playlist: byId('playlistChip').classList.contains('on'),
});

/** Apple Music gives no whole playlists. */
function syncPlaylistChipVisibility(): void {
  const isOffered = chosen('platform') !== 'applemusic';
  byId('playlistChip').hidden = !isOffered;
  if (!isOffered) setPressed(byId('playlistChip'), false);
}

export function startDownloadOptions(): void {
  const panel = byId('downloadSettingsPanel');
  render(
    panel,
    html`${GROUPS.map(
      ({ group, label, chips, chosen }) =>
        html`<span class="label">${label}</span><div class="tabs">${Object.entries(chips).map(
          ([value, text]) =>
            html`<button type="button" class="chip ${value === chosen && 'on'}" data-group="${group}" data-value="${value}">${text}</button>`,
        )}</div>`,
    )}<button type="button" class="chip" id="playlistChip">Ganze Playlist</button>`,
  );
  panel.addEventListener('change', syncPlaylistChipVisibility);
  const playlistChip = byId('playlistChip');
  playlistChip.addEventListener('click', () => {
    setPressed(playlistChip, !playlistChip.classList.contains('on'));
  });
}
