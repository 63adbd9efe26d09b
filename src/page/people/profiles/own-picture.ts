/** The user's own picture: chosen from a file, or taken away. Friends see it with their next poll. */
import { page, state } from '../../core/page';
import { serverModule } from '../../core/request';
import { t } from '../../core/text';
import { sameUser } from '../../core/turns';
import { friendsData } from '../friends-data/friends-data';
import { choosePicture, dataAddress, squarePicture } from './picture-file';

const ROUTE = '/api/me/avatar';
/**
 * The longest edge in pixels of the square that is sent. A picture of 3000 × 2000 is cut to its
 * middle 2000 × 2000 and sent as 512 × 512.
 */
const LARGEST = 512;

/**
 * Shared by uploading and removing; uploading adds texts of its own for two further failures.
 */
const texts = { missing: 'Der Server kennt noch keine Profilbilder (Server-Update nötig)' };
const upload = serverModule('kavoron_friends', {
  ...texts,
  offline: 'Hochladen fehlgeschlagen',
  unreadable: 'Server-Fehler',
});
const ask = serverModule('kavoron_friends', texts);

const listeners: (() => void)[] = [];

export function onOwnPictureChange(listener: () => void): void {
  listeners.push(listener);
}

/** As the friends' last answer has it, else as it was at the sign-in. */
export function ownPicture(): string | null {
  // Undefined means that the friends' answer doesn't tell, so the sign-in's picture counts. Null
  // there means that the user has none and must not fall back, or a removed picture would come
  // back.
  const me = friendsData()?.me;
  return (me?.avatar === undefined ? state.currentAuthUser?.avatar : me.avatar) || null;
}

/**
 * Writes to both places that ownPicture reads, so that it gives the same whichever one it takes,
 * and tells the listeners afterwards so that they draw the new picture.
 */
function setOwnPicture(address: string | null): void {
  const me = friendsData()?.me;
  if (me) me.avatar = address;
  if (state.currentAuthUser) state.currentAuthUser.avatar = address;
  for (const listener of listeners) listener();
}

async function send(file: File): Promise<void> {
  const isSame = sameUser();
  page.showToast(t('Profilbild wird hochgeladen …'));
  // If the picture can't be decoded or cut, the chosen file goes out as it is.
  const image = await dataAddress(await squarePicture(file, LARGEST).catch(() => file));
  // Preparing the picture takes time. If the user has changed by now, it must not be uploaded to
  // the other account.
  if (!isSame()) return;
  const reply = await upload<{ avatar: string }>(ROUTE, { json: { image } });
  // Asked again after the upload, for the same reason: the reply belongs to the user who began.
  if (!isSame()) return;
  if (reply.ok) setOwnPicture(reply.avatar ?? null);
  page.showToast(t(reply.ok ? 'Profilbild gespeichert' : (reply.error ?? 'Hochladen fehlgeschlagen')));
}

export const pickOwnPicture = (): void =>
  choosePicture((file) => {
    // Catches what send doesn't turn into a reply, such as a file that can't be read.
    send(file).catch(() => page.showToast(t('Hochladen fehlgeschlagen')));
  });

export async function removeOwnPicture(): Promise<void> {
  const isSame = sameUser();
  const { ok, error } = await ask(ROUTE, { method: 'DELETE' });
  if (!isSame()) return;
  // The picture disappears here only after the server has agreed; a failure leaves it and shows a
  // notice.
  if (ok) setOwnPicture(null);
  page.showToast(t(ok ? 'Profilbild entfernt' : (error ?? 'Server nicht erreichbar')));
}
