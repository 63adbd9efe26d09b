/** Pictures of badges and ranks, alone and as they stand behind a name. */
import type { Badges } from '../../facades/people';
import { html, type Markup } from '../../ui/markup/markup';
import { badgeName, hasPicture, rankId, rankTitle } from './badge-names';

/** Up to this size a picture is the small drawing, and a card shows the large one. */
const LARGEST_SMALL = 32;
const RANK_SCALE = 1.12;

export const largePicture = (id: string) => `badges/${id}.svg`;

const nothing = html``;

export const badgePicture: Badges['img'] = (id, size = 20, title = '', extraClass = '') => {
  if (!hasPicture(id)) return nothing;
  if (size > LARGEST_SMALL) {
    return html`<img class="kb-img ${extraClass}" src="${largePicture(id)}" width="${size}" height="${size}" alt="" ${title && html`title="${title}"`} loading="lazy" draggable="false" />`;
  }
  // The empty tip keeps away that of the row around it: the card comes in its place.
  return html`<img class="kb-img ${extraClass}" src="badges/mini/${id}.svg" width="${size}" height="${size}" alt="" data-badge="${id}" data-card="${title || badgeName(id)}" data-tip="" loading="lazy" draggable="false" />`;
};

export const flairMarkup: Badges['flair'] = (flair, size = 16, { max = 3, right = false } = {}) => {
  if (!flair) return nothing;
  const { rank, rank_name, badges = [] } = flair;
  const pictures: Markup[] = [
    badgePicture(rankId(rank), Math.round(size * RANK_SCALE), rankTitle(rank, rank_name || undefined), 'pop'),
    ...badges.slice(0, max).map((id) => badgePicture(id, size, badgeName(id), 'pop')),
  ].filter(({ text }) => text !== '');
  return pictures.length === 0
    ? nothing
    : html`<span class="kb-flair no-i18n ${right && 'right'}">${pictures}</span>`;
};
