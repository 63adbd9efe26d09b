/** What the user listened to so far, from the account's card: how much, whom and which songs the most. */
import './listening-review.css';
import { splitArtistTitle, stripExt } from '../../../shared/track-name';
import { API, page } from '../../core/page';
import { outcomeOf, type Reply, RequestFailed } from '../../core/request';
import { onUserChange } from '../../core/session';
import { grouped, t, tf } from '../../core/text';
import { createTurns, sameUser } from '../../core/turns';
import { addCard } from '../../frame/settings/settings-pages';
import { forgetRecentPlays } from '../../player/now-playing/now-playing';
import type { ListeningReview } from '../../server/discovery-operations';
import { cover, throttledLoadCovers } from '../../ui/lists/covers';
import { waitingNote } from '../../ui/lists/waiting';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { chartIcon, closeIcon } from '../../ui/markup/icons';
import { html, type Markup, render } from '../../ui/markup/markup';
import { showPanel } from '../../ui/overlays/panels';
import { loadHomeRecent, loadHomeTopPlayed } from '../home/heard-shelves';
import { dayText, listeningTime, placeMark } from './review-facts';

const noData = (): Markup =>
  html`<div class="empty">${chartIcon}<p>${t('Noch keine Daten. Hör ein paar Titel ganz zu Ende - dein Rückblick füllt sich dann von selbst.')}</p></div>`;

const place = (index: number) => html`<span class="wr-place">${placeMark(index)}</span>`;

function ranking<Entry>(title: string, entries: readonly Entry[] | undefined, row: (entry: Entry) => Markup) {
  if (!entries?.length) return html``;
  return html`<h3>${title}</h3><ol>${entries.map((entry, index) => html`<li class="row">${place(index)}${row(entry)}</li>`)}</ol>`;
}

function review(reply: Reply<ListeningReview>): Markup {
  const { since, total_plays: plays = 0, total_minutes: minutes, top_artists, top_tracks } = reply;
  return html`${Boolean(since) && html`<p class="muted">${tf('Seit {0}', dayText(since ?? 0))}</p>`}
    <div class="wr-tiles">
      <div class="card"><b>${grouped(plays)}</b><span>${t('Titel ganz gehört')}</span></div>
      <div class="card"><b>${listeningTime(minutes)}</b><span>${t('Hörzeit')}</span></div>
    </div>
    ${ranking(
      t('Deine Top-Künstler'),
      top_artists,
      ({ artist, plays: count }) =>
        html`<span class="row-text"><span class="row-title no-i18n">${artist}</span>
          <span class="row-sub">${tf('{0} Titel ganz gehört', count)}</span></span>`,
    )}
    ${ranking(t('Deine Top-Titel'), top_tracks, ({ track_name: name, plays: count }) => {
      const { artist, title } = splitArtistTitle(name);
      return html`${cover(name)}<span class="row-text no-i18n" title="${stripExt(name)}"><span class="row-title">${title}</span><span class="row-sub">${artist}</span></span>
        <span class="time">${tf('{0}x ganz gehört', count)}</span>`;
    })}`;
}

/** A server that can't be asked must not look like a user who never listened. */
async function ask(): Promise<Reply<ListeningReview>> {
  try {
    return await API.playsWrapped();
  } catch (failure) {
    if (!(failure instanceof RequestFailed)) throw failure;
    return { ok: false, unanswered: true };
  }
}

const WARNING =
  'Dein kompletter Hörverlauf wird endgültig gelöscht. Das kann nicht rückgängig gemacht werden. Heruntergeladene Titel und Playlisten bleiben erhalten.';

const turn = createTurns();

async function load(): Promise<void> {
  const isCurrent = turn();
  const content = byId('wrappedContent');
  // The last one stays until the new one has come.
  if (!content.querySelector('.wr-tiles')) render(content, waitingNote(undefined, t('Lädt...')));
  const reply = await ask();
  if (!isCurrent()) return;
  const problem = reply.error ?? t('Der Rückblick konnte nicht geladen werden.');
  render(content, reply.ok ? (reply.has_data ? review(reply) : noData()) : waitingNote(problem));
  throttledLoadCovers(content);
}

/** Opens the review of what the user listened to; the story of the year adds itself to it. */
export async function openWrappedPanel(): Promise<void> {
  showPanel(byId('wrappedPanel'), true, closeWrappedPanel);
  await load();
}

export function closeWrappedPanel(): void {
  turn();
  showPanel(byId('wrappedPanel'), false);
}

/** Asks first. */
export async function confirmClearHistory(): Promise<void> {
  const isTheirs = sameUser();
  const sure = await page.showConfirm(t(WARNING), t('Hörverlauf wirklich löschen?'));
  if (!sure) return;
  const { ok, error } = await outcomeOf(API.playsClear(), async () => {
    const left = await ask();
    return left.ok && left.has_data === false;
  });
  if (!isTheirs()) return;
  if (ok) {
    forgetRecentPlays();
    void openWrappedPanel();
    // The home view shows what was heard, too.
    void loadHomeRecent();
    void loadHomeTopPlayed();
  }
  await page.showAlert(
    ok ? t('Hörverlauf gelöscht.') : (error ?? t('Der Hörverlauf konnte nicht gelöscht werden.')),
  );
}

export function startListeningReview(): void {
  const panel = byId('wrappedPanel');
  panel.setAttribute('aria-labelledby', 'wrappedTitle');
  render(
    panel,
    html`<div class="panel-head"><h2 id="wrappedTitle">${t('Dein Rückblick')}</h2>
        <button type="button" class="icon-btn push" data-click="close" title="${t('Schließen')}">${closeIcon}</button></div>
      <div class="panel-body" id="wrappedContent" tabindex="0"></div>
      <div class="panel-foot"><button type="button" class="btn quiet small" data-click="clear">${t('Hörverlauf löschen')}</button></div>`,
  );
  handleActions(panel, {
    close: closeWrappedPanel,
    clear: () => void confirmClearHistory(),
    retry: () => void load(),
  });
  onUserChange(() => {
    closeWrappedPanel();
    render(byId('wrappedContent'), html``);
  });

  const card = addCard(
    'account',
    html`<section class="card" id="wrappedCard"><h3 class="label">${t('Dein Rückblick')}</h3>
      <p class="hint">${t('Was und wie viel du wirklich gehört hast - zählt nur ganz durchgehörte Titel.')}</p>
      <button type="button" class="btn secondary" data-click="wrapped">${t('Anzeigen')}</button></section>`,
  );
  handleActions(card, {
    wrapped() {
      page.toggleSettingsPanel();
      void openWrappedPanel();
    },
  });
}
