/** The user's year in music, told slide by slide. */
import { page, provide } from '../../core/page';
import { onSignInChange } from '../../core/session';
import { t, tf } from '../../core/text';
import { createTurns } from '../../core/turns';
import { addCard } from '../../frame/settings/settings-pages';
import { closeWrappedPanel } from '../../music/listening-review/listening-review';
import { handleActions, once } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { chevronRightIcon, giftIcon } from '../../ui/markup/icons';
import { create, html } from '../../ui/markup/markup';
import { complain } from '../shared-lists/list-requests';
import { askForReview } from './review-sharing';
import { openStory, type StoryScreen } from './review-story';

const turn = createTurns();
let screen: StoryScreen | undefined;

const titleOf = (year: number) => tf('Dein Kavoron {0}', String(year));

/** Who looks back in January means the year that has just ended. */
function yearBefore(year: number) {
  const now = new Date();
  if (now.getMonth() > 0 || year !== now.getFullYear()) return undefined;
  return { title: titleOf(year - 1), open: () => openWrapped(year - 1) };
}

/** Without a year it is the current one. */
async function openWrapped(year = new Date().getFullYear()): Promise<void> {
  const isCurrent = turn();
  // A year's story stays until the other one has come.
  const mine = screen?.isOpen ? screen : openStory();
  screen = mine;
  const reply = await askForReview(year);
  // Who has closed it meanwhile does something else.
  if (!isCurrent() || !mine.isOpen) return;
  if (reply.ok && reply.wrapped) return mine.tell(reply.wrapped, yearBefore(year));
  if (mine.isWaiting) mine.close();
  complain(reply);
}

const thisYear = () => titleOf(new Date().getFullYear());

/** Stands above what the listening review tells, also while that has nothing to tell. */
function addBanner(): void {
  const banner = create(html`<button type="button" class="card yr-banner" id="yearReviewBanner">
    <span class="yr-gift">${giftIcon}</span>
    <span class="row-text"><b class="row-title">${thisYear()}</b><span class="row-sub">${t('Als Story ansehen und teilen')}</span></span>
    ${chevronRightIcon}</button>`);
  banner.addEventListener('click', () => {
    closeWrappedPanel();
    void openWrapped();
  });
  byId('wrappedContent').before(banner);
}

export function startYearReview(): void {
  provide(page, { showYearReview: (year) => void openWrapped(year) });
  addBanner();
  const card = addCard(
    'community',
    html`<section class="card" id="yearReviewCard"><h3 class="label">${thisYear()}</h3>
      <p class="hint">${t('Top-Songs, Hörminuten und dein Hör-Typ als Story – zum Ansehen und Teilen.')}</p>
      <button type="button" class="btn secondary" data-click="story">${t('Ansehen')}</button></section>`,
  );
  handleActions(card, { story: (call) => void once(call, () => openWrapped()) });
  onSignInChange(() => screen?.close());
}
