/** What the user's Discord profile shows of the music. Others see it, so it never holds an address with the token. */
import { assign } from '../../../shared/assign';
import type { DiscordActivityPayload, TrackName } from '../../../shared/records';
import { splitArtistTitle } from '../../../shared/track-name';
import { page, state } from '../../core/page';
import { perUser } from '../../core/session';
import { readText, writeText } from '../../core/storage';
import { t } from '../../core/text';
import { IS_MAIN_WINDOW } from '../../core/windows';
import { addCard } from '../../frame/settings/settings-pages';
import type { PlayerStateRecord } from '../../server/player-operations';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html } from '../../ui/markup/markup';
import { signatureOf } from './reports';

const SHARE_KEY = 'kavoron_discord_listen';

/**
 * Undefined until the main window's page has told something: Discord may still name the song of one that was loaded anew,
 * or has crashed. The small windows have nothing to tell.
 */
let lastSignature = IS_MAIN_WINDOW ? undefined : '';

const discordShareEnabled = () => readText(SHARE_KEY) !== '0';

/** The settings' card that decides whether others get the song's cover and a link to hear it. */
export function startDiscordCard(): void {
  const card = addCard(
    'community',
    html`<section class="card" id="discordStatusCard">
      <h3 class="label">Discord-Status</h3>
      <label class="line">
        <span>Cover und Link zum Anhören zeigen</span>
        <input type="checkbox" role="switch" class="switch push" id="discordListenToggle" data-change="share" />
      </label>
    </section>`,
    'listenPermissionCard',
  );
  const toggle = byId('discordListenToggle', HTMLInputElement);
  toggle.checked = discordShareEnabled();
  handleActions(card, {
    share() {
      writeText(SHARE_KEY, toggle.checked ? '1' : '0');
      // The next run of the loop sends the presence anew.
      lastSignature = '';
    },
  });
}

/** Null for a track that the server doesn't share. Another user's song may have the same name. */
const shareAddresses = perUser(() => new Map<TrackName, string | null>());

async function shareAddressOf(name: TrackName): Promise<string | null> {
  const addresses = shareAddresses();
  const known = addresses.get(name);
  if (known !== undefined) return known;
  try {
    const { ok, url } = await page.request<{ url: string }>('/api/share/create', { json: { track: name } });
    const address = ok && url?.startsWith('https://') ? url.replace(/\/+$/, '') : null;
    addresses.set(name, address);
    return address;
  } catch {
    return null;
  }
}

/** Somebody else tells Discord; afterwards the same song is news again. */
export function yieldDiscordPresence(): void {
  lastSignature = '';
}

export async function updateDiscordPresence(now?: PlayerStateRecord): Promise<void> {
  const bridge = window.DesktopBridge;
  // Until it sounds, nobody knows when it ends.
  if (!bridge || now?.loading) return;
  // The player keeps the song of a user who has signed out.
  const isShown = now?.current && state.currentAuthUser;
  const signature = isShown ? signatureOf(now) : '';
  if (signature === lastSignature) return;
  lastSignature = signature;
  if (!isShown) {
    bridge.clearDiscordActivity();
    return;
  }
  const { artist, title } = splitArtistTitle(now.current);
  const activity: DiscordActivityPayload = {
    details: title,
    state: artist || t(now.playing ? 'Spielt gerade' : 'Pausiert'),
  };
  if (now.playing) {
    activity.startTimestamp = Math.floor((Date.now() - now.position_ms) / 1000);
    if (now.duration_ms) {
      activity.endTimestamp = activity.startTimestamp + Math.floor(now.duration_ms / 1000);
    }
  }
  const address = discordShareEnabled() ? await shareAddressOf(now.current) : null;
  if (signature !== lastSignature) return;
  if (address) assign(activity, { artUrl: `${address}/art`, listenUrl: address });
  bridge.updateDiscordActivity(activity);
}
