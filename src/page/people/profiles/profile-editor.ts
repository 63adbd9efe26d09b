/** The editor of the user's own profile. Banner picture and badges are kept at once, the rest when it is saved. */
import { page } from '../../core/page';
import { onSignInChange } from '../../core/session';
import { t } from '../../core/text';
import { createTurns, sameUser } from '../../core/turns';
import { setPressed } from '../../ui/controls/pressed';
import { handleActions, once } from '../../ui/markup/actions';
import { create } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { openOverlay } from '../../ui/overlays/overlays';
import { choosePicture, dataAddress } from './picture-file';
import { closeCard } from './profile-card';
import { askProfiles, type Profile, readOwnProfile } from './profile-data';
import { bannerPart, editorMarkup, showcaseMarkup } from './profile-editor-views';
import { isColor } from './profile-parts';
import { editShowcase } from './showcase';

let closeEditor = () => {};
let drawOwnCard = () => {};
/** Of several taps on a slow line only the last one opens it: a second editor would lose what is typed by then. */
const turn = createTurns();

function accentColor(): string {
  const accent = getComputedStyle(document.documentElement).getPropertyValue('--cyan').trim();
  return isColor(accent) ? accent : '#00d9ff';
}

function open(profile: Profile, badgesFirst: boolean): void {
  const isSame = sameUser();
  const draft = {
    banner: profile.banner ?? null,
    c1: isColor(profile.c1) ? profile.c1 : accentColor(),
    c2: isColor(profile.c2) ? profile.c2 : '#7c3aed',
  };
  const editor = create(editorMarkup(profile, draft));
  const part = (selector: string) => editor.querySelector<HTMLElement>(selector) ?? editor;
  const showcase = editShowcase(profile, draw);
  const typed = (name: string) =>
    editor.querySelector<HTMLInputElement | HTMLTextAreaElement>(`[name="${name}"]`)?.value ?? '';

  function draw(): void {
    redraw(part('.pf-preview'), bannerPart(draft));
    redraw(part('.pf-showcase'), showcaseMarkup(profile, showcase.current()));
    for (const badge of editor.querySelectorAll('[data-click^="badge "]')) {
      setPressed(
        badge,
        showcase.current().badges.includes(badge.getAttribute('data-click')?.split(' ')[1] ?? ''),
      );
    }
  }

  /** A large picture may be there only after the editor was closed, and then the card lacks it. */
  function showBanner(banner: string | null): void {
    draft.banner = banner;
    draw();
    if (closeEditor !== close && isSame()) void refreshCard();
  }

  async function sendBanner(file: File): Promise<void> {
    page.showToast(t('Banner wird hochgeladen …'));
    const image = await dataAddress(file);
    if (!isSame()) return;
    const reply = await askProfiles<{ banner: string }>('/api/me/banner', { json: { image } });
    if (reply.ok) showBanner(reply.banner ?? null);
    page.showToast(t(reply.ok ? 'Banner gespeichert' : (reply.error ?? 'Hochladen fehlgeschlagen')));
  }

  async function removeBanner(): Promise<void> {
    const { ok, error } = await askProfiles('/api/me/banner', { method: 'DELETE' });
    if (ok) showBanner(null);
    else page.showToast(t(error ?? 'Server nicht erreichbar'));
  }

  async function save(): Promise<void> {
    const { c1, c2 } = draft;
    const json = { status: typed('status'), bio: typed('bio'), c1, c2 };
    const { ok, error } = await askProfiles('/api/me/profile', { json });
    if (!isSame()) return;
    page.showToast(t(ok ? 'Profil gespeichert' : (error ?? 'Speichern fehlgeschlagen')));
    if (ok) close();
  }

  async function refreshCard(): Promise<void> {
    await readOwnProfile(true);
    drawOwnCard();
  }

  handleActions(editor, {
    color({ element, argument }) {
      if (!(element instanceof HTMLInputElement)) return;
      draft[argument === 'c1' ? 'c1' : 'c2'] = element.value;
      draw();
    },
    badge: ({ argument }) => showcase.toggle(argument),
    automatic: showcase.automatic,
    banner: () =>
      choosePicture((file) => {
        sendBanner(file).catch(() => page.showToast(t('Hochladen fehlgeschlagen')));
      }),
    removeBanner: () => void removeBanner(),
    cancel: () => close(),
    save: (call) => void once(call, save),
  });

  const leave = openOverlay(editor, () => close());
  function close(): void {
    leave();
    if (closeEditor === close) closeEditor = () => {};
    // Banner and badges may have changed without a save.
    if (isSame()) void refreshCard();
  }
  closeEditor = close;
  draw();
  if (badgesFirst) setTimeout(() => part('.pf-badges-head').scrollIntoView({ block: 'start' }), 30);
}

export async function openEditor(badgesFirst = false): Promise<void> {
  const isCurrent = turn();
  const profile = await readOwnProfile(true);
  if (!profile || !isCurrent()) return;
  if (!profile.ok) {
    page.showToast(t(profile.error ?? 'Profil nicht verfügbar – Server-Update nötig?'));
    return;
  }
  closeCard();
  closeEditor();
  open(profile, badgesFirst);
}

/** `onChange` hears when the profile that the page holds may be another one. */
export function startProfileEditor(onChange: () => void): void {
  drawOwnCard = onChange;
  onSignInChange(() => closeEditor());
}
