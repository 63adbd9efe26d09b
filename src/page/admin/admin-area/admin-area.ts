/** The administrators' page of the settings. It is loaded when an administrator has signed in. */
import './admin-area.css';
import { page } from '../../core/page';
import { type Poll, startPoll } from '../../core/poll';
import { onSignInChange } from '../../core/session';
import { grouped, t, tf } from '../../core/text';
import { heroCard } from '../../frame/preview-tiles/hero-card';
import { addSection } from '../../frame/settings/settings-sections';
import { handleActions, once } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { shieldIcon } from '../../ui/markup/icons';
import { create, html } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { adminStatus, checkAdmin, isUnlocked, lockArea } from '../administrators/admin-session';
import { openAdminPage } from '../administrators/administrators';
import { accountCount, forgetAccounts, loadAccounts, onAccountsChange } from './accounts';
import { tellOutcome } from './admin-dialog';
import { fmtTime } from './admin-formats';
import { type AdminTab, button, type ShownTab } from './admin-parts';
import { announcementsTab } from './announcements-tab';
import { dashboardTab } from './dashboard-tab';
import { startLiveBox } from './live-box';
import { createLockScreen } from './lock-screen';
import { logTab } from './log-tab';
import { moderationTab } from './moderation-tab';
import { onAirTab } from './on-air-tab';
import { ownSongsTab } from './own-songs-tab';
import { seasonTab } from './season-tab';
import { streamingTab } from './streaming-tab';
import { usersTab } from './users-tab';

/**
 * The order here is the order of the chips, and the first one is the tab shown when the session
 * remembers none.
 */
const TABS: readonly AdminTab[] = [
  dashboardTab,
  streamingTab,
  usersTab,
  moderationTab,
  onAirTab,
  ownSongsTab,
  announcementsTab,
  seasonTab,
  logTab,
];
const COLOR = '#FF453A';
const TAB_KEY = 'kavoron_admin_tab';
const LIVE_PACE = 15_000;

const area = addSection(
  { key: 'admin', title: 'Admin', sub: 'Übersicht, Nutzer, Moderation', color: COLOR, icon: shieldIcon },
  undefined,
  false,
);
/**
 * The entry in the navigation exists only once `addSection` has run, so this has to stay below it.
 */
const entry = byId('settingsNav').querySelector<HTMLElement>('[data-key="admin"]') as HTMLElement;
const hero = create(html`<div></div>`);
const lock = createLockScreen();
const unlocked = create(html`<div class="stack">
  <section class="card line">
    <span class="dot on"></span>
    <span class="adm-grow"><b>${t('Admin-Bereich entsperrt')}</b><small class="hint" id="admUntil"></small></span>
    ${button('reload', 'Aktualisieren')}${button('lock', 'Bereich sperren')}
  </section>
  <div class="tabs adm-tabs" role="tablist" data-keydown="walk">${TABS.map(
    ({ key, label }) =>
      html`<button type="button" class="chip" role="tab" data-click="tab ${key}">${t(label)}</button>`,
  )}</div>
  <div id="admBody"></div>
</div>`);
area.append(hero, lock.element, unlocked);

/** The tabs that were opened, with what they have loaded. */
const opened = new Map<string, { body: HTMLElement; tab: ShownTab }>();
let shown = TABS[0]?.key ?? '';
try {
  // Reading the storage can throw where the browser forbids it; the first tab then stays chosen.
  shown = sessionStorage.getItem(TAB_KEY) ?? shown;
} catch {}
/**
 * A remembered key may belong to no tab in the list, in which case the users' tab stands in.
 */
const current = () => TABS.find(({ key }) => key === shown) ?? usersTab;

let live: Poll | undefined;
let isInSight = false;

/** Shows what is loaded already, and brings it up to date. */
async function showTab(): Promise<void> {
  // `start` runs once for a tab and its body is kept in `opened`, so coming back shows the former
  // content at once while `load` fetches anew. After `forget` each tab starts afresh.
  const { key, start } = current();
  for (const chip of unlocked.querySelectorAll<HTMLElement>('.adm-tabs > .chip')) {
    const isOn = chip.dataset['click'] === `tab ${key}`;
    chip.classList.toggle('on', isOn);
    chip.ariaSelected = String(isOn);
  }
  const body = opened.get(key)?.body ?? create(html`<div class="stack"></div>`);
  const tab = opened.get(key)?.tab ?? start(body);
  opened.set(key, { body, tab });
  byId('admBody').replaceChildren(body);
  // Before the wait for `load`, so the poll of the tab that was left ends immediately, even when
  // the new one loads slowly.
  updateLive();
  await tab.load();
}

/**
 * Can be called at any time: it stops the running poll and starts another only if the page is in
 * sight, the area is unlocked and the tab is a live one. So there is never more than one.
 */
function updateLive(): void {
  live?.stop();
  live = undefined;
  if (!isInSight || !isUnlocked() || !current().isLive) return;
  let isFirst = true;
  // The first run does nothing, as `showTab` loads the tab itself. Later ones come every 15
  // seconds, and pause while the page is hidden.
  live = startPoll(
    () => {
      // What has just been shown is fresh.
      if (!isFirst) return opened.get(shown)?.tab.load();
      isFirst = false;
      return undefined;
    },
    { every: LIVE_PACE, hidden: 'pause' },
  );
}

/**
 * Drops what was loaded for an administrator, both the account list and the tabs with their
 * bodies, so that none of it is still on the page after locking or a change of sign-in.
 */
function forget(): void {
  forgetAccounts();
  opened.clear();
  byId('admBody').replaceChildren();
}

let wasUnlocked = false;

/** To be called when the status has changed. */
export function showArea(): void {
  // The upper part may run at every call, since it just sets what is visible. What loads data
  // comes after the comparison with `wasUnlocked`, and so happens once per unlocking.
  const status = adminStatus();
  const isAdmin = status?.is_admin ?? false;
  entry.hidden = !isAdmin;
  area.classList.toggle('adm-none', !isAdmin);
  lock.element.hidden = isUnlocked();
  unlocked.hidden = !isUnlocked();
  drawHero();
  if (!isUnlocked()) lock.draw();
  if (isUnlocked() === wasUnlocked) return;
  wasUnlocked = isUnlocked();
  // Also needed when the area has just been locked: the poll ends here, before the return below.
  updateLive();
  if (!wasUnlocked) return;
  void loadCounted();
  if (isInSight) void showTab();
}

/** The accounts for the head, which counts them. The users' tab loads them itself. */
const loadCounted = () => (isInSight && current() === usersTab ? undefined : loadAccounts());

/**
 * Called by `showArea` and again when the accounts have changed, as the list arrives later than
 * the status. Until then the count is 0 and the pills are left out, instead of showing "0 Nutzer".
 */
function drawHero(): void {
  const until = fmtTime(adminStatus()?.expires);
  byId('admUntil').textContent = `${tf('bis {0} Uhr', until)} · ${t('alle Aktionen werden protokolliert')}`;
  const count = accountCount();
  redraw(
    hero,
    isUnlocked()
      ? heroCard(
          ...([COLOR, '🛡️', 'Admin'] as const),
          'Server, Nutzer und Community im Blick – jede Aktion wird protokolliert.',
          count > 0
            ? html`<p class="sp-pills"><span class="sp-pill">${grouped(count)} Nutzer</span><span class="sp-pill">${tf('bis {0} Uhr entsperrt', until)}</span></p>`
            : undefined,
        )
      : heroCard(COLOR, '🛡️', 'Admin', 'Geschützter Bereich – entsperren mit Bestätigungscode.'),
  );
}

/** Opens the page on a user's account. */
export function openUser(id: number): void {
  // The tab is turned to before the page opens, so that it comes up there directly. `false` keeps
  // this detour out of the session's memory, which still holds the tab chosen by hand.
  turnTo(usersTab.key, false);
  void openAdminPage();
  if (isUnlocked()) usersTab.show(id);
}

/**
 * While the area is locked this just notes the tab; `showArea` or the `shown` event draws it after
 * unlocking.
 */
function turnTo(key: string, isKept = true): void {
  shown = key;
  try {
    if (isKept) sessionStorage.setItem(TAB_KEY, key);
  } catch {}
  if (isUnlocked()) void showTab();
}

handleActions(unlocked, {
  tab: ({ argument }) => turnTo(argument),
  reload: (call) =>
    once(call, async () => {
      // Both requests run side by side. One that isn't needed gives undefined and is passed over,
      // and of two failures the first in the list is told.
      const replies = await Promise.all([loadCounted(), opened.get(shown)?.tab.load()]);
      const failed = replies.find((reply) => reply?.ok === false);
      if (failed) tellOutcome(failed, '');
    }),
  lock: (call) =>
    once(call, async () => {
      // The request is started but not awaited yet, so the loaded data leaves the page at once and
      // not after the server's answer. The status is asked for after that answer, when it can show
      // the lock.
      const locking = lockArea();
      forget();
      page.showToast(t('Admin-Bereich gesperrt'));
      await locking;
      await checkAdmin();
    }),
  walk: ({ event }) => {
    if (!(event instanceof KeyboardEvent) || !/^Arrow(?:Left|Right)$/.test(event.key)) return;
    const chips = [...unlocked.querySelectorAll<HTMLElement>('.adm-tabs > .chip')];
    const at = chips.findIndex((chip) => chip.matches(':focus'));
    // Wraps around at both ends: with nine chips, right from the last is 9 % 9 = 0, and left from
    // the first is -1, which `at` reads as the last. Only the focus moves; the tab opens when its
    // chip is pressed.
    const next = chips.at((at + (event.key === 'ArrowRight' ? 1 : -1)) % chips.length);
    next?.focus();
  },
});
// The page is drawn from the status known so far, without waiting for `checkAdmin`.
area.addEventListener('shown', () => {
  isInSight = true;
  void checkAdmin();
  if (isUnlocked()) void showTab();
  else lock.draw();
});
// `isInSight` has to be false before `updateLive` looks at it, or the poll would start again out
// of sight.
area.addEventListener('hidden', () => {
  isInSight = false;
  updateLive();
});
// What one account has loaded must not stay for the next one who signs in on this page.
onSignInChange(forget);
onAccountsChange(drawHero);
startLiveBox(openUser);
