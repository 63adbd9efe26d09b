/** The jam view's card with everybody whose music can be heard along. */

import type { TrackName } from '../../../shared/records';
import { stripExt } from '../../../shared/track-name';
import { requestQuietly } from '../../core/request';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import { withList } from '../../server/replies';
import { type Action, handleActions } from '../../ui/markup/actions';
import { html } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { followUser } from '../listen-along/following';
import { face } from './jam-people';

interface ListenerEntry {
  user_id: number;
  name: string;
  track_name: TrackName;
}

const turn = createTurns();
/** As they stand in the card. */
let shown: readonly ListenerEntry[] = [];

const follow: Action = ({ index }) => {
  const entry = shown[index];
  if (entry) followUser(entry.user_id, entry.name);
};

const known = new WeakSet<HTMLElement>();

const row = ({ name, track_name: track }: ListenerEntry, index: number) =>
  html`<button type="button" class="row" data-click="follow ${index}">
    ${face(name, 44)}
    <span class="row-text no-i18n"><span class="row-title">${name}</span><span class="row-sub">${stripExt(track)}</span></span>
    <span class="btn secondary small">${t('Mithören')}</span>
  </button>`;

export async function loadWhoIsListening(): Promise<void> {
  const isCurrent = turn();
  const request = requestQuietly<{ listeners: readonly ListenerEntry[] }>('/api/listen/who');
  const { ok, listeners } = await withList(request, 'listeners', {
    user_id: 'number',
    name: 'string',
    track_name: 'string',
  });
  const card = document.getElementById('listenAlongCard');
  if (!isCurrent() || !card) return;
  if (!known.has(card)) {
    known.add(card);
    handleActions(card, { follow });
  }
  shown = ok ? listeners : [];
  card.hidden = shown.length === 0;
  redraw(
    card,
    html`<h3 class="label">${t('Live mithören')}</h3>
      <p class="hint">${t('Ganz ohne Jam - einfach mithören, was gerade aus jemandes eigener Bibliothek läuft.')}</p>
      <div class="la-people">${shown.map(row)}</div>`,
  );
}
