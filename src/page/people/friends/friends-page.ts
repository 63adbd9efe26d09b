/** The settings' page of friends: the own code, requests, the list of all friends, and who may listen along. */
import './friends-page.css';
import { page } from '../../core/page';
import { onSignInChange } from '../../core/session';
import { whenOffered } from '../../core/started';
import { t, tf } from '../../core/text';
import type { MeSummary } from '../../facades/people';
import { settingsPage } from '../../frame/settings/settings-pages';
import { addSection } from '../../frame/settings/settings-sections';
import { isSectionOn, openSettings } from '../../frame/settings/shown-section';
import { copy } from '../../ui/controls/clipboard';
import { type ActionCall, handleActions, isSecondClick } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { userPlusIcon } from '../../ui/markup/icons';
import { append } from '../../ui/markup/markup';
import { redraw, redrawParts } from '../../ui/markup/redraw';
import {
  changeFriends,
  friendsData,
  friendsProblem,
  friendWith,
  loadFriends,
  report,
} from '../friends-data/friends-data';
import { toggleListenPermission } from '../listen-along/listen-permission';
import { openCard } from '../profiles/profile-card';
import {
  friendRow,
  heroView,
  incomingRow,
  nobody,
  outgoingRow,
  pageMarkup,
  privacyChoices,
  waitingView,
} from './friends-page-views';
import { invite, toggleListen } from './listen-friends';

/**
 * Ties together the registered section, the check whether it is in sight, opening it and its
 * "shown" event.
 */
const KEY = 'friends';

/** Only while it is in sight: a long list would take its time with every poll. */
export function drawPage(): void {
  // Changes that arrive out of sight are not drawn later by themselves; the "shown" handler in
  // startFriendsPage makes up for them.
  if (!isSectionOn(KEY)) return;
  const data = friendsData();
  const waiting = byId('kfWaiting');
  // Waiting card and page exclude each other: without data only the first shows, with data only
  // the second.
  waiting.hidden = data !== null;
  byId('kfPage').hidden = !data;
  if (!data) {
    redrawParts(waiting, () => [waitingView(friendsProblem())]);
    return;
  }
  const { friends, incoming, outgoing, code, me } = data;
  redraw(byId('kfHero'), heroView(data));
  // The dash is only for the eye: copyCode reads the code from the data, not from this element.
  byId('kfCode').textContent = code || '–';
  byId('kfIncomingCard').hidden = incoming.length === 0;
  redrawParts(byId('kfIncoming'), () => incoming.map(incomingRow));
  byId('kfFriendsTitle').textContent = tf('Deine Freunde · {0}', friends.length);
  redrawParts(byId('kfFriends'), () => (friends.length > 0 ? friends.map(friendRow) : [nobody()]));
  byId('kfOutgoingCard').hidden = outgoing.length === 0;
  redrawParts(byId('kfOutgoing'), () => outgoing.map(outgoingRow));
  // The pressed choice comes from the loaded data, not from the click, so a refused change does
  // not look as if it had been made.
  redrawParts(byId('kfPrivacy'), () => privacyChoices(me.privacy));
}

/**
 * Opening comes first, because drawPage does nothing while the section is out of sight. The load
 * is not awaited, so the window opens without waiting for the server.
 */
export function openFriends(): void {
  openSettings(KEY);
  void loadFriends();
  document.getElementById('kfAddIn')?.focus();
}

/**
 * Replaces the whole class, so an earlier "error" or "good" goes with the old text. An empty text
 * clears the line and scrolls nowhere.
 */
function say(text: string, mark = ''): void {
  const line = byId('kfMsg');
  line.textContent = text;
  line.className = `hint ${mark}`;
  // In a small window it lies below what shows.
  if (text) line.scrollIntoView({ block: 'nearest' });
}

interface Outcome {
  /** They had asked already, so both are friends now. */
  accepted: boolean;
  sent: boolean;
  name: string;
  /** Any other outcome. */
  info: string;
}

/**
 * The order matters: accepted wins over sent, since a friendship that already stands needs no word
 * about a request. With sent and the name Nora it says "Anfrage an Nora gesendet"; with neither
 * flag the server's info is shown, or "OK" if there is none.
 */
function outcomeText({ accepted, sent, name = '', info }: Partial<Outcome>): string {
  if (accepted) return tf('Ihr seid jetzt Freunde mit {0} 🎉', name);
  return sent ? tf('Anfrage an {0} gesendet', name) : info || 'OK';
}

/**
 * Trims what was typed, sends it as code or e-mail alike, and leaves telling the two apart to the
 * server. Blank input is turned down before any request.
 */
async function addFriend(): Promise<void> {
  const field = byId('kfAddIn', HTMLInputElement);
  const query = field.value.trim();
  if (!query) return say(t('Bitte Code oder E-Mail eingeben'), 'error');
  say(t('Sende …'));
  const reply = await changeFriends<Outcome>('/api/friends/request', { query });
  if (!reply) return;
  if (!reply.ok) return say(reply.error || t('Fehler'), 'error');
  // Clears only what was really sent. " KAV-9 " goes out as "KAV-9" and still matches after
  // trimming, so the field is emptied; something else typed during the wait stays. A failure has
  // returned above, so its text remains for correcting.
  if (field.value.trim() === query) field.value = '';
  say(outcomeText(reply), 'good');
}

async function copyCode(): Promise<void> {
  // It can still be marked and copied by hand.
  if (await copy(friendsData()?.code ?? '')) page.showToast(t('Code kopiert'));
}

/** Accepting and removing take the row away, under a second click too. */
const once = (work: (id: number) => Promise<void>) => (call: ActionCall) => {
  // The index is the number behind the action's name, so "accept 9" calls work(9).
  if (!isSecondClick(call)) void work(call.index);
};

async function accept(id: number): Promise<void> {
  const reply = await changeFriends('/api/friends/accept', { id });
  if (reply) report(reply, t('Freundschaft angenommen'));
}

/** Declines a request, takes an own one back, or ends a friendship. */
async function remove(id: number): Promise<void> {
  const reply = await changeFriends('/api/friends/remove', { id });
  if (reply) report(reply);
}

/**
 * Keeps the friend found before the question and looks the id up again after it. If the id is gone
 * by then, or belongs to another name, nothing is removed.
 */
async function unfriend(id: number): Promise<void> {
  const friend = friendWith(id);
  if (!friend || !(await page.showConfirm(tf('{0} aus deinen Freunden entfernen?', friend.name)))) return;
  // Meanwhile somebody else may have signed in.
  if (friendWith(id)?.name === friend.name) await remove(id);
}

/**
 * Also serves isPrivacy as the list of allowed values; the Record type forces a text for each of
 * them.
 */
const PRIVACY_NOTICES: Readonly<Record<MeSummary['privacy'], string>> = {
  all: 'Alle dürfen mithören',
  friends: 'Nur Freunde dürfen mithören',
  none: 'Niemand kann mithören',
};

/**
 * Asks for own keys only: with the "in" operator an inherited name such as "toString" would pass
 * too.
 */
const isPrivacy = (value: string): value is MeSummary['privacy'] => Object.hasOwn(PRIVACY_NOTICES, value);

async function choosePrivacy(privacy: string): Promise<void> {
  if (!isPrivacy(privacy)) return;
  const reply = await changeFriends('/api/friends/privacy', { privacy });
  if (!reply) return;
  // Runs for success and failure alike; the permission on this device follows only after the check
  // below.
  report(reply, t(PRIVACY_NOTICES[privacy]));
  if (!reply.ok) return;
  // "all" and "friends" both pass true, and only "none" passes false. Who exactly may listen is
  // left to the server.
  toggleListenPermission(privacy !== 'none');
}

/**
 * Must run before drawPage is first called with the section in sight, because drawPage expects the
 * skeleton's elements; startFriends keeps that order.
 */
export function startFriendsPage(): void {
  const section = addSection({
    key: KEY,
    title: 'Freunde',
    sub: 'Mithören, Code, Anfragen',
    color: '#30D158',
    icon: userPlusIcon,
  });
  append(section, pageMarkup);
  // The handlers hang on the section, so rows that are redrawn need no listeners of their own.
  handleActions(section, {
    retry: () => void loadFriends(),
    copy: () => void copyCode(),
    add({ event }) {
      // Without this the browser would submit the form itself and load the page anew.
      event.preventDefault();
      void addFriend();
    },
    accept: once(accept),
    remove: once(remove),
    unfriend: once(unfriend),
    listen: ({ index }) => toggleListen(index),
    invite: ({ index }) => void invite(index),
    chat: ({ index }) => whenOffered('KavoronChat', (chat) => chat.open(index, friendWith(index))),
    profile: ({ index, element }) => openCard(index, element, friendWith(index)),
    privacy: ({ argument }) => void choosePrivacy(argument),
  });
  // Draws what is already known at once and then asks for newer data, whose arrival draws again.
  // The message about an earlier request is cleared first.
  settingsPage(KEY).addEventListener('shown', () => {
    say('');
    drawPage();
    void loadFriends();
  });
  // What one user has typed is not the next one's.
  onSignInChange(() => {
    say('');
    byId('kfAddIn', HTMLInputElement).value = '';
  });
}
