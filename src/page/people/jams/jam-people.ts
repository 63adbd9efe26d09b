/** The people in a jam, of whom the server tells no more than the host's name. */
import { state } from '../../core/page';
import { t, tf } from '../../core/text';
import type { Markup } from '../../ui/markup/markup';

export const countPeople = (count: number) => (count === 1 ? t('1 Person') : tf('{0} Personen', count));

export const countParticipants = (count: number) =>
  count === 1 ? t('1 Person dabei') : tf('{0} Personen dabei', count);

/** Friends have their pictures. */
export function face(name: string, size: number): Markup | undefined {
  const friends = window.KavoronFriends?.data?.friends?.filter((friend) => friend.name === name);
  const friend = friends?.length === 1 ? friends[0] : undefined;
  return window.KavoronAvatar?.(name || '?', size, null, friend?.avatar);
}

export function ownFace(size: number): Markup | undefined {
  const { name = '?', avatar } = window.KavoronFriends?.data?.me ?? {};
  return window.KavoronAvatar?.(state.currentAuthUser?.name ?? name, size, null, avatar);
}
