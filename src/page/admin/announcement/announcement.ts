/** The banner with a message from the administrators to all users. */
import './announcement.css';
import { startPoll } from '../../core/poll';
import { requestQuietly } from '../../core/request';
import { authToken, onSignInChange } from '../../core/session';
import { readText, writeText } from '../../core/storage';
import type { Announcement } from '../../facades/admin';
import { handleActions } from '../../ui/markup/actions';
import { checkIcon, closeIcon, infoIcon, warningIcon } from '../../ui/markup/icons';
import { create, html, icon, render } from '../../ui/markup/markup';
import { DISMISSED_KEY } from './dismissed';

const FIRST_LOOK = 2500;
const EVERY = 180_000;

const wrenchIcon = icon(
  '<path d="M14.7 6.3a4.2 4.2 0 0 1 5.2-.9l-2.7 2.7.3 1.7 1.7.3 2.7-2.7a4.2 4.2 0 0 1-5.6 5.3L8.6 19.7a2.1 2.1 0 0 1-3-3L13.3 9a4.2 4.2 0 0 1 1.4-2.7z"/>',
);

const INFO = { label: 'Info', icon: infoIcon, color: '#0A84FF' };
const LEVELS: Readonly<Record<string, typeof INFO>> = {
  success: { label: 'Neu', icon: checkIcon, color: '#30D158' },
  warn: { label: 'Hinweis', icon: warningIcon, color: '#FF9F0A' },
  maint: { label: 'Wartung', icon: wrenchIcon, color: '#FF453A' },
};

const banner = create(html`<div id="kavAnnounce" role="status"></div>`);
let current: Announcement | undefined;

const hide = () => banner.classList.remove('on');

function show(message: Announcement): void {
  current = message;
  if (String(message.id) === readText(DISMISSED_KEY)) {
    hide();
    return;
  }
  const { level, text } = message;
  const { label, icon: sign, color } = (Object.hasOwn(LEVELS, level) && LEVELS[level]) || INFO;
  render(
    banner,
    html`<span class="ic" style="background:${color}">${sign}</span>
      <div class="tx"><b>${label}</b><span dir="auto">${text}</span></div>
      <button type="button" class="icon-btn small" data-click="close" title="Ausblenden">${closeIcon}</button>`,
  );
  requestAnimationFrame(() => banner.classList.add('on'));
}

export async function loadAnnouncement(): Promise<void> {
  if (!authToken()) return;
  const reply = await requestQuietly<{ announcement: Announcement | null }>('/api/announcement');
  if (reply.unanswered) return;
  const { announcement: message } = reply;
  if (!message) {
    current = undefined;
    hide();
  } else if (message.id !== current?.id || !banner.classList.contains('on')) show(message);
}

export function startAnnouncement(): void {
  window.KavoronAnnounce = { reload: loadAnnouncement };
  document.body.append(banner);
  handleActions(banner, {
    close: () => {
      writeText(DISMISSED_KEY, String(current?.id));
      hide();
    },
  });
  setTimeout(() => {
    startPoll(loadAnnouncement, { every: EVERY, hidden: 'pause' });
    onSignInChange((user) => user && void loadAnnouncement());
  }, FIRST_LOOK);
}
