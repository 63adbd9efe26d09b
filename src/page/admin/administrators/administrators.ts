/** Finds out whether the user is an administrator, and only then loads their area. */
import { page, state, wrap } from '../../core/page';
import { onSignInChange } from '../../core/session';
import { whenLoaded } from '../../core/started';
import { openSettings } from '../../frame/settings/shown-section';
import { adminStatus, checkAdmin, onAdminChange } from './admin-session';

let area: Promise<typeof import('../admin-area/admin-area')> | undefined;

const isAdmin = () => adminStatus()?.is_admin ?? false;

/** Opens the settings on the administrators' page. */
export async function openAdminPage(): Promise<void> {
  openSettings('admin');
  await checkAdmin();
}

/** The same for who can't know whether the area is there yet: until it is, the settings would open elsewhere. */
async function openWhenFetched(): Promise<void> {
  if (!area) await checkAdmin();
  await area;
  await openAdminPage();
}

export function startAdministrators(): void {
  window.KavoronAdmin = {
    get isAdmin() {
      return isAdmin();
    },
    refresh: checkAdmin,
    open: () => void openWhenFetched(),
  };
  onAdminChange(async () => {
    if (!isAdmin() && !area) return;
    area ??= import('../admin-area/admin-area');
    (await area).showArea();
  });
  whenLoaded(() => {
    void checkAdmin();
    onSignInChange((user) => user && void checkAdmin());
  });
  const toggle = wrap(page, 'toggleSettingsPanel', () => {
    toggle();
    if (state.settingsOpen) void checkAdmin();
  });
  window.addEventListener('kavoron-2fa-changed', () => {
    if (!adminStatus()?.unlocked) void checkAdmin();
  });
}
