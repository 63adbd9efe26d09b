/** The jams that run right now, for whoever isn't in one. */

import { stripExt } from '../../../shared/track-name';
import { API } from '../../core/page';
import { isolated, t } from '../../core/text';
import { createTurns } from '../../core/turns';
import type { JamSession } from '../../server/jam-operations';
import { listOf } from '../../server/replies';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html } from '../../ui/markup/markup';
import { redrawParts } from '../../ui/markup/redraw';
import { countPeople, face } from './jam-people';
import { joinJamWithCode } from './jam-session';

let sessions: readonly JamSession[] = [];
const turn = createTurns();

const rowOf = ({ host_name, now_playing, participant_count }: JamSession, index: number) => html`
  <button type="button" class="row jam-session" data-click="join ${index}">
    ${face(host_name, 44)}
    <span class="row-text no-i18n"><span class="row-title">${host_name || t('Jemand')}</span><span class="row-sub">${
      now_playing ? isolated(stripExt(now_playing)) : countPeople(participant_count)
    }</span></span>
    <span class="btn secondary small">${t('Beitreten')}</span>
  </button>`;

export async function loadActiveJamSessions(): Promise<void> {
  const isCurrent = turn();
  const reply = await API.jamListActive().catch(() => undefined);
  if (!isCurrent()) return;
  sessions = reply?.ok ? listOf(reply.sessions, { code: 'string' }) : [];
  byId('jamSessionsCard').hidden = sessions.length === 0;
  redrawParts(byId('jamSessions'), () => sessions.map(rowOf));
}

export function startRunningJams(): void {
  handleActions(byId('jamSessions'), {
    join({ index }) {
      const session = sessions[index];
      if (session) void joinJamWithCode(session.code);
    },
  });
}
