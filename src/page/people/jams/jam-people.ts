/** The people in a jam, of whom the server tells no more than the host's name. */
import { state } from '../../core/page';
import { t } from '../../core/text';
import type { Markup } from '../../ui/markup/markup';
import { friendsData } from '../friends-data/friends-data';
import { avatar as picture } from '../profiles/avatar';

export const countPeople = (count: number) => `${count} ${t(count === 1 ? 'Person' : 'Personen')}`;

/** Friends have their pictures. */
export function face(name: string, size: number): Markup {
  const friends = friendsData()?.friends.filter((friend) => friend.name === name);
  const friend = friends?.length === 1 ? friends[0] : undefined;
  return picture(name || '?', size, null, friend?.avatar);
}

export function ownFace(size: number): Markup {
  const { name = '?', avatar } = friendsData()?.me ?? {};
  return picture(state.currentAuthUser?.name ?? name, size, null, avatar);
}
