/** The badges behind the user's name, while they are being chosen. */
import { page } from '../../core/page';
import { t } from '../../core/text';
import { sameUser } from '../../core/turns';
import { loadFriends } from '../friends-data/friends-data';
import { askProfiles, type Profile, readOwnProfile } from './profile-data';

const MOST = 3;

export interface Showcase {
  badges: readonly string[];
  /** The server picks them. */
  isAutomatic: boolean;
}

const showcaseOf = ({ showcase = [], showcase_auto: isAutomatic = false }: Profile): Showcase => ({
  badges: showcase,
  isAutomatic,
});

/** A choice shows at once; what the server refuses is taken back. */
export function editShowcase(profile: Profile, onChange: () => void) {
  const isSame = sameUser();
  let kept = showcaseOf(profile);
  let shown = kept;
  /** Each choice goes out after the one before it, so that the server ends with the last one. */
  let sending = Promise.resolve();
  let waiting = 0;

  function show(showcase: Showcase): void {
    shown = showcase;
    onChange();
  }

  async function send(wanted: Showcase): Promise<void> {
    const json = { badges: wanted.isAutomatic ? null : wanted.badges };
    const { ok, error } = await askProfiles('/api/me/showcase', { json });
    if (ok) kept = wanted;
    else if (isSame()) page.showToast(t(error ?? 'Server-Update nötig (kavoron_profil)'));
  }

  /** When nothing more is on its way, what the server has is shown, and friends see it too. */
  async function settle(): Promise<void> {
    const fresh = await readOwnProfile(true);
    if (waiting > 0 || !isSame()) return;
    if (fresh?.ok) kept = showcaseOf(fresh);
    show(kept);
    void loadFriends();
  }

  function choose(wanted: Showcase): void {
    show(wanted);
    waiting++;
    sending = sending.then(async () => {
      if (isSame()) await send(wanted);
      waiting--;
      if (waiting === 0 && isSame()) await settle();
    });
  }

  return {
    current: () => shown,
    automatic: () => choose({ ...shown, isAutomatic: true }),
    toggle(id: string): void {
      const { badges } = shown;
      if (badges.includes(id)) choose({ badges: badges.filter((other) => other !== id), isAutomatic: false });
      else if (badges.length < MOST) choose({ badges: [...badges, id], isAutomatic: false });
      else page.showToast(t('Höchstens 3 Abzeichen – erst eins abwählen'));
    },
  };
}
