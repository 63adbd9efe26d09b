/** What the forms for songs and albums have in common. */
import { state } from '../../../core/page';
import { t } from '../../../core/text';
import { chooseChip } from '../../../ui/controls/chips';
import type { ActionCall } from '../../../ui/markup/actions';
import { html, type Markup } from '../../../ui/markup/markup';
import { kindLabel } from '../upload-display';
import type { AlbumKind } from '../upload-records';

const LONGEST_NAME = 80;

/** Where nothing tells the artist, it is the user. */
export const defaultArtist = () => state.currentAuthUser?.name ?? '';

interface Field {
  name: string;
  label: string;
  value?: string | number | undefined;
  longest?: number;
  placeholder?: string;
}

export const textField = ({ name, label, value, placeholder }: Field): Markup =>
  html`<label class="ud-field"><span class="label">${t(label)}</span>
    <input class="field" name="${name}" value="${value}" maxlength="${LONGEST_NAME}" placeholder="${placeholder && t(placeholder)}" autocomplete="off" /></label>`;

export const textArea = ({ name, label, value, longest = 300, placeholder }: Field): Markup =>
  html`<label class="ud-field"><span class="label">${t(label)}</span>
    <textarea class="field" name="${name}" maxlength="${longest}" placeholder="${placeholder && t(placeholder)}">${value}</textarea></label>`;

type Control = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

const control = (form: HTMLElement, name: string) => form.querySelector<Control>(`[name="${name}"]`);

/** What a field holds, without the blanks around it. */
export const written = (form: HTMLElement, name: string): string => control(form, name)?.value.trim() ?? '';

export const isTicked = (form: HTMLElement, name: string): boolean =>
  form.querySelector<HTMLInputElement>(`[name="${name}"]`)?.checked ?? false;

/** Where a form says what is missing, or what the server has refused. */
export const messageLine: Markup = html`<p class="hint error" role="alert" hidden></p>`;

/** Says it, and leads the user to the field that it is about. */
export function complain(form: HTMLElement, text: string, field?: string): void {
  const line = form.querySelector<HTMLElement>('[role="alert"]');
  if (line) {
    line.textContent = t(text);
    line.hidden = false;
    // The user is mending it.
    form.addEventListener('input', () => (line.hidden = true), { once: true });
  }
  const place = field && control(form, field);
  if (!place) return;
  place.focus({ preventScroll: true });
  place.scrollIntoView({ block: 'center', behavior: 'smooth' });
}

export const genreChips = (genres: readonly string[], chosen: string): Markup =>
  html`<div class="ud-field"><span class="label">${t('Genre')}</span><div class="ud-genres" role="group" aria-label="${t('Genre')}">${genres.map(
    (genre) =>
      html`<button type="button" class="chip ${genre === chosen && 'on'}" data-click="genre" data-value="${genre}" aria-pressed="${String(genre === chosen)}">${t(genre)}</button>`,
  )}</div></div>`;

/** Marks the genre that was clicked and answers it; a second click takes it back. */
export function pickGenre({ element }: ActionCall): string {
  const value = element.classList.contains('on') ? '' : (element.dataset['value'] ?? '');
  if (element.parentElement) chooseChip(element.parentElement, value);
  return value;
}

const KINDS: readonly AlbumKind[] = ['album', 'ep', 'single'];

/** What an album's form asks in its head. */
export const albumFields = (album: {
  title: string;
  artist: string;
  year: number | string;
  kind: AlbumKind;
}) =>
  html`<div class="ud-fields">
    ${textField({ name: 'title', label: 'Name des Albums', value: album.title, placeholder: 'z. B. Sommer 2026' })}
    <div class="ud-pair">${textField({ name: 'artist', label: 'Interpret', value: album.artist, placeholder: 'Dein Künstlername' })}
      <label class="ud-field"><span class="label">${t('Jahr')}</span>
        <input class="field" name="year" value="${album.year}" maxlength="4" inputmode="numeric" autocomplete="off" /></label></div>
    <div class="tabs">${KINDS.map((kind) => {
      const isOn = kind === album.kind;
      return html`<button type="button" class="chip ${isOn && 'on'}" data-group="ucKind" data-value="${kind}" aria-pressed="${String(isOn)}">${kindLabel(kind)}</button>`;
    })}</div>
  </div>`;

/** The same, as the user has filled it in. */
export const writtenAlbum = (form: HTMLElement) => ({
  title: written(form, 'title'),
  artist: written(form, 'artist'),
  year: written(form, 'year'),
  kind: form.querySelector<HTMLElement>('[data-group="ucKind"].on')?.dataset['value'] ?? 'album',
  description: written(form, 'description'),
});

/** What has to be agreed to before anything is published. */
export const rightsBox = (claim: string, consequences: string): Markup =>
  html`<label class="option ud-rights"><input type="checkbox" class="check" name="rights" />
    <span><b>${t(claim)}</b><span class="hint">${t(consequences)}</span></span></label>`;

export const libraryBox = (): Markup =>
  html`<label class="option"><input type="checkbox" class="check" name="library" checked /><span>${t('Auch in meine Bibliothek legen')}</span></label>`;
