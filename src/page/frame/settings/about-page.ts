/** The settings' page about the program itself: its updates, its other downloads, and the music that it keeps. */
import { API_BASE } from '../../core/request';
import { t, tf } from '../../core/text';
import { handleActions, once } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { externalIcon } from '../../ui/markup/icons';
import { html } from '../../ui/markup/markup';
import { heroCard } from '../preview-tiles/hero-card';
import { addCard, addHero, settingsPage } from './settings-pages';

/**
 * Returns the sentence to show, already translated. Without the desktop bridge the optional call
 * gives `undefined`, which is told apart from an answer that reports a failure, so a browser isn't
 * told that the server is down.
 */
async function checkForUpdates(): Promise<string> {
  const answer = await window.DesktopBridge?.checkForUpdatesNow();
  if (!answer) return t('Nur in der Windows-App verfügbar.');
  if (!answer.ok) {
    return answer.error
      ? tf('Update-Server nicht erreichbar ({0}).', answer.error)
      : t('Update-Server nicht erreichbar.');
  }
  return answer.available
    ? tf('Version {0} ist verfügbar – siehe Hinweis.', answer.version)
    : t('Du hast die neueste Version.');
}

/**
 * Has to run before `showVersion`, which looks for the pill that is created here. The head goes
 * behind the page's heading; on a page without one `addHero` adds nothing, and the lookups that
 * follow find nothing and do nothing.
 */
function addAboutHero(): void {
  const logo = document.querySelector<HTMLImageElement>('.sidebar-logo')?.src ?? '../img/logo.svg';
  const page = settingsPage('about');
  addHero(
    page,
    heroCard(
      '#0A84FF',
      html`<img src="${logo}" alt="" />`,
      'Kavoron',
      'Der Musik-Player, der deine Songs mixt wie ein DJ – für dich und deine Freunde.',
      html`<p class="sp-pills"><span class="sp-pill sp-ver">Version –</span></p>`,
    ),
  );
  // Whether a picture loads is known only later, so a listener added after the insertion is still
  // in time. The whole `img` gives way to an emoji as plain text.
  const picture = page.querySelector('.sp-hero img');
  picture?.addEventListener('error', () => picture.replaceWith('🎵'));
}

/**
 * In a browser this runs through without waiting and shows "Web"; with the bridge the dash stays
 * until the version has come, and also if that version is empty.
 */
async function showVersion(): Promise<void> {
  const bridge = window.DesktopBridge;
  const version = bridge ? (await bridge.getAppVersion()) || '–' : 'Web';
  const pill = settingsPage('about').querySelector('.sp-ver');
  if (pill) pill.textContent = tf('Version {0}', version);
}

function addUpdateCard(): void {
  const card = addCard(
    'about',
    html`<section class="card stack" id="updateCard">
      <button type="button" class="btn" data-click="check">Nach Updates suchen</button>
      <p class="hint" id="updateAnswer" role="status"></p>
    </section>`,
  );
  handleActions(card, {
    check: (call) =>
      void once(call, async () => {
        const line = byId('updateAnswer');
        // Set before the wait, so that the line, a live region by its `role`, changes at once and
        // then again with the result.
        line.textContent = t('Suche …');
        line.textContent = await checkForUpdates();
      }),
  });
}

function addDownloadsCard(): void {
  // An address that is relative is resolved against `API_BASE`, or against the page's own address
  // where that base is empty. An absolute one is taken as it is, since `URL` then ignores the
  // base.
  const { websiteName = '', downloadAddress = '' } = window.KavoronConfig ?? {};
  addCard(
    'about',
    html`<section class="card stack" id="downloadsCard">
      <h3 class="label">Downloads</h3>
      <p>Kavoron für Android, Windows und Mac.</p>
      <a class="btn secondary" href="${new URL(downloadAddress, API_BASE || location.href).href}" target="_blank" rel="noreferrer">
        ${externalIcon}${tf('{0} öffnen', t(websiteName))}
      </a>
    </section>`,
  );
}

/**
 * Keeps the bridge in a constant after the check, so the callbacks below can use it without asking
 * again. In a browser there is no card at all.
 */
function addCacheCard(): void {
  const bridge = window.DesktopBridge;
  if (!bridge) return;
  const card = addCard(
    'about',
    html`<section class="card stack" id="mediaCacheCard">
      <h3 class="label">Musik-Zwischenspeicher</h3>
      <p>Gehörte und vorgeladene Titel liegen bis zu 1 GB auf dem PC und starten dadurch sofort.</p>
      <p class="hint" id="mediaCacheSize">–</p>
      <button type="button" class="btn secondary" data-click="clear">Zwischenspeicher leeren</button>
    </section>`,
  );
  // Divides by 2 ** 20, so that the number fits the 1024 MB in the text: 157286400 bytes show as
  // "150". Halves and less than a megabyte are rounded, so a few small titles can stand beside "0
  // MB".
  const showSize = async () => {
    const { count, bytes } = await bridge.mediaCacheInfo();
    byId('mediaCacheSize').textContent = tf(
      '{0} Titel · {1} MB von 1024 MB',
      count,
      (bytes / 2 ** 20).toFixed(0),
    );
  };
  // Asks anew each time the page comes into sight, because titles played since then change the
  // size; until the first time the card shows a dash.
  settingsPage('about').addEventListener('shown', () => void showSize());
  handleActions(card, {
    clear: (call) =>
      void once(call, async () => {
        // The size is read again after the clearing has ended, so the line shows what the bridge
        // reports and not an assumed zero.
        await bridge.clearMediaCache();
        await showSize();
      }),
  });
}

/**
 * The order of the calls is the order of the cards, as each is put at the page's end. The version
 * isn't awaited, so a slow bridge doesn't hold up the cards.
 */
export function startAboutPage(): void {
  addAboutHero();
  void showVersion();
  addUpdateCard();
  addDownloadsCard();
  addCacheCard();
}
