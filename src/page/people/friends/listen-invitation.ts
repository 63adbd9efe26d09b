/** A friend's invitation to hear along, in a card at the window's corner until it is answered. */
import './listen-invitation.css';
import { haptic } from '../../core/haptic';
import { mayWorkLater } from '../../core/request';
import { perUser } from '../../core/session';
import { t } from '../../core/text';
import type { ListenInvitation } from '../../facades/people';
import { handleActions } from '../../ui/markup/actions';
import { headphonesIcon } from '../../ui/markup/icons';
import { create, html } from '../../ui/markup/markup';
import { redraw, redrawHidden } from '../../ui/markup/redraw';
import { changeFriends, friendsData, report } from '../friends-data/friends-data';
import { hearAlong } from '../listen-along/hear-along';
import { faceOf } from './friend-presence';

/** Those that the server may still list for a while. */
const answered = perUser(() => new Set<string>());
/**
 * The id alone would not do: a friend who invites again at another time must count as new. Id 2 at
 * time 5 gives "2 5", and a later one at 9 gives "2 9".
 */
const markOf = ({ id, at }: ListenInvitation) => `${id} ${at}`;

const card = create(html`<section class="kf-invite main-only" id="kfInvite" role="status" hidden></section>`);
/**
 * The invitation on the card now; answer() acts on it, and drawInvitation compares it with the
 * next.
 */
let shown: ListenInvitation | undefined;

export function drawInvitation(): void {
  // The first one not yet answered; undefined without data or when all are answered, which hides
  // the card.
  const next = friendsData()?.invites.find((invitation) => !answered().has(markOf(invitation)));
  // Every poll draws again, so only a different mark may vibrate, not the same invitation once
  // more.
  if (next && (!shown || markOf(shown) !== markOf(next))) haptic(15);
  shown = next;
  redrawHidden(card, !next);
  if (!next) return;
  redraw(
    card,
    html`${faceOf(next, 44, true)}
      <div class="kf-invite-text">
        <p dir="auto"><b class="no-i18n"><bdi>${next.name}</bdi></b> ${t('lädt dich zum Mithören ein')}</p>
        <p class="hint cut no-i18n">♪ ${next.track}</p>
      </div>
      <div class="line">
        <button type="button" class="btn small" data-click="join">${headphonesIcon}${t('Mithören')}</button>
        <button type="button" class="btn small secondary" data-click="decline">${t('Nein danke')}</button>
      </div>`,
  );
}

/**
 * Keeps id, name and mark first, because drawInvitation replaces shown. Marking before the request
 * lets the card move on at once instead of waiting for the server.
 */
async function answer(accept: boolean): Promise<void> {
  if (!shown) return;
  const { id, name } = shown;
  const mark = markOf(shown);
  answered().add(mark);
  drawInvitation();
  const reply = await changeFriends('/api/friends/invite/answer', { id, accept });
  // A declined invitation stays marked whatever the server says, and its failure is not reported.
  if (!reply || !accept) return;
  // Whoever invited may be gone by now; after an outage the invitation comes back with the next poll.
  if (mayWorkLater(reply)) answered().delete(mark);
  // Listening starts only after the server has agreed; a refusal is reported instead.
  if (reply.ok) hearAlong(id, name);
  else report(reply);
}

export function startInvitations(): void {
  document.body.append(card);
  handleActions(card, { join: () => void answer(true), decline: () => void answer(false) });
}
