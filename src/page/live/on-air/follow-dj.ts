import { page, state } from '../../core/page';
import { route } from '../../core/request';
import { t } from '../../core/text';
import { loadDirectory } from './directory';
import { askOnAir } from './on-air-request';

interface Followed {
  following: boolean;
  followers: number;
}

/** Follows a DJ, or no longer; undefined when that failed, which the user has been told. */
export async function follow(djId: number, on: boolean): Promise<Partial<Followed> | undefined> {
  if (!state.currentAuthUser) {
    page.showToast(t('Bitte zuerst anmelden'));
    return undefined;
  }
  const reply = await askOnAir<Followed>(route`/api/onair/follow/${djId}`, { json: { on } });
  if (!reply.ok) {
    page.showToast(reply.error ?? t('Fehler'));
    return undefined;
  }
  void loadDirectory();
  return reply;
}
