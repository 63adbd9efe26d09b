/** Kick and Twitch at the head of the song requests. */
import { t } from '../../core/text';
import { html, type Markup } from '../../ui/markup/markup';
import { kickIcon, twitchIcon } from './request-parts';
import type { SongRequestState } from './request-records';
import { currentRules } from './rule-changes';

export type Platform = 'kick' | 'twitch';

function platformState(state: SongRequestState, platform: Platform): string {
  const rules = currentRules();
  const isKick = platform === 'kick';
  const channel = state[platform];
  if (!channel?.connected) {
    const isSetUp = isKick ? state.configured : state.twitch_configured;
    return t(isSetUp ? 'nicht verbunden' : 'nicht eingerichtet');
  }
  if (!rules[`${platform}_on`]) return t('ausgeschaltet');
  if (!channel.listening) return t('Chat-Abo fehlt');
  const hasReward = !isKick && rules.points && state.twitch?.points?.active;
  return t('Hört im Chat zu') + (hasReward ? ' · 🎁' : '');
}

/** A platform's account, whether the bot hears its chat, and the buttons for both. */
export function platformChip(state: SongRequestState, platform: Platform): Markup {
  const isKick = platform === 'kick';
  const label = isKick ? 'Kick' : 'Twitch';
  const channel = state[platform];
  const name = channel?.name || (isKick ? state.kick?.slug : state.twitch?.login);
  const isHeard = channel?.connected && channel.listening && currentRules()[`${platform}_on`];
  return html`<div class="sm-chip ${isHeard && 'on'}">
    ${isKick ? kickIcon : twitchIcon}
    <span class="row-text">
      <span class="row-title no-i18n">${channel?.connected && name ? `${label} · ${name}` : label}</span>
      <span class="row-sub">${platformState(state, platform)}</span>
    </span>
    ${platformButtons(state, platform, label)}
  </div>`;
}

function platformButtons(state: SongRequestState, platform: Platform, label: string): Markup | false {
  if (!(platform === 'kick' ? state.configured : state.twitch_configured)) return false;
  const channel = state[platform];
  if (!channel?.connected) {
    return html`<button type="button" class="btn small" data-click="connect ${platform}">${t(`Mit ${label} verbinden`)}</button>`;
  }
  const isSilent = !channel.listening && (platform === 'kick' || currentRules().twitch_on);
  const renew = platform === 'kick' ? 'Chat-Abo erneuern' : 'Twitch-Abo erneuern';
  return html`${
    isSilent &&
    html`<button type="button" class="btn small" data-click="resubscribe ${platform}">${t(renew)}</button>`
  }<button type="button" class="btn small secondary" data-click="disconnect ${platform}">${t(`${label} trennen`)}</button>`;
}

/** What keeps the bot from hearing a chat, or viewers from paying with points. */
export function platformProblems({
  configured,
  twitch_configured,
  kick,
  twitch,
}: SongRequestState): string[] {
  const points = currentRules().points && twitch?.points?.error;
  return [
    !configured &&
      !twitch_configured &&
      t(
        'Kick und Twitch sind auf dem Kavoron-Server noch nicht eingerichtet (kavoron_kick.json / kavoron_twitch.json fehlen). Bis dahin kannst du alles mit „Test-Wunsch“ ausprobieren.',
      ),
    kick?.error,
    twitch?.error,
    points && `🎁 ${points}`,
  ].filter((text) => typeof text === 'string' && text !== '') as string[];
}
