/** Shows once what a new version brings, and the list of all versions whenever it is asked for. */
import changelog from '../../../../CHANGELOG.md?raw';
import { compareVersions } from '../../../shared/versions';
import { authToken } from '../../core/session';
import { readText, writeText } from '../../core/storage';
import { t, tf } from '../../core/text';
import { IS_MAIN_WINDOW } from '../../core/windows';
import { handleActions } from '../../ui/markup/actions';
import { html } from '../../ui/markup/markup';
import { isPageBlocked } from '../../ui/overlays/layers';
import { addCard } from '../settings/settings-pages';
import { isTourDone } from '../tour/tour';
import { readChangelog } from './changelog';
import { openRelease, openReleases } from './release-windows';

const releases = readChangelog(changelog);

/** The last version whose news had their chance to be seen. */
const SEEN_KEY = 'kavoron_changelog_seen';

let ownVersion = '';

/** A browser has no version of its own: there the newest one runs. */
async function installedVersion(): Promise<string> {
  ownVersion ||= (await window.DesktopBridge?.getAppVersion().catch(() => '')) ?? '';
  return ownVersion || (releases[0]?.version ?? '');
}

const showAll = async () => openReleases(releases, await installedVersion());

function showRelease(isMeant: (version: string) => boolean): void {
  const release = releases.find(({ version }) => isMeant(version));
  if (release) openRelease(release, releases.length > 1 ? () => void showAll() : undefined);
}

/** Of several versions that were left out only the installed one is shown; it leads on to the others. */
async function announce(): Promise<void> {
  const installed = await installedVersion();
  const seen = readText(SEEN_KEY);
  if (seen !== null && compareVersions(installed, seen) <= 0) return;
  writeText(SEEN_KEY, installed);
  if (seen !== null || authToken()) showRelease((version) => compareVersions(version, installed) === 0);
}

/** Milliseconds after the page has loaded, and until the next look whether somebody sees it. */
const FIRST_LOOK = 2500;
const NEXT_LOOK = 2000;

/** Whoever is new here is first led through the window. */
function announceWhenFree(): void {
  if (isPageBlocked() || !isTourDone()) setTimeout(announceWhenFree, NEXT_LOOK);
  else void announce();
}

function addNewsCard(): void {
  const line =
    releases.length === 1
      ? t('Alle Änderungen aller Versionen – 1 Version.')
      : tf('Alle Änderungen aller Versionen – {0} Versionen.', releases.length);
  const card = addCard(
    'about',
    html`<section class="card stack" id="whatsNewCard">
      <h3 class="label">Was ist neu</h3>
      <p>${line}</p>
      <button type="button" class="btn secondary" data-click="show">Changelog anzeigen</button>
    </section>`,
    'updateCard',
  );
  handleActions(card, { show: () => void showAll() });
}

export function startWhatsNew(): void {
  window.KAVORON_CHANGELOG = releases;
  window.KavoronWhatsNew = {
    showAll: () => void showAll(),
    showVersion: (wanted) => showRelease((version) => version === wanted),
  };
  addNewsCard();
  if (IS_MAIN_WINDOW) setTimeout(announceWhenFree, FIRST_LOOK);
}
