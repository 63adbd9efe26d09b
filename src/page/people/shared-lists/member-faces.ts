/** The pictures of those who share a list. The server names them; who is a friend has a picture here. */
import { state } from '../../core/page';
import { isolated } from '../../core/text';
import { html, type Markup } from '../../ui/markup/markup';
import { friendsData } from '../friends-data/friends-data';
import { avatar } from '../profiles/avatar';
import type { Member } from './shared-list-records';

function pictureOf(id: number | undefined): string | null {
  const { friends = [], me } = friendsData() ?? {};
  if (id !== undefined && id === state.currentAuthUser?.id) return me?.avatar ?? null;
  return friends.find((friend) => friend.id === id)?.avatar ?? null;
}

/** Somebody of whom only the name is known; of two with the same name neither gets a picture. */
export function faceOf(name: string, size: number, members: readonly Member[]): Markup {
  const [found, another] = members.filter((member) => member.name === name);
  return avatar(name, size, null, pictureOf(another ? undefined : found?.id));
}

/** The first of them side by side, each with the name as a tip, and how many more there are. */
export function faceRow(
  people: readonly Pick<Member, 'name'>[],
  most: number,
  size: number,
  members: readonly Member[],
): Markup {
  const others = people.length - most;
  return html`<span class="gp-faces no-i18n">${people
    .slice(0, most)
    .map(
      ({ name }) => html`<span title="${isolated(name)}">${faceOf(name, size, members)}</span>`,
    )}${others > 0 && html`<b>+${others}</b>`}</span>`;
}
