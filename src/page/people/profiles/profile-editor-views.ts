/** What the profile's editor shows. */
import { t } from '../../core/text';
import { checkIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { badgeCount, badgeGoals } from '../badges/badge-goals';
import { hasPicture } from '../badges/badge-names';
import { flairMarkup } from '../badges/badge-pictures';
import { flairOf, type Profile } from './profile-data';
import { badgeMarkup, bannerMarkup, rankBlock } from './profile-parts';
import type { Showcase } from './showcase';

/**
 * The banner as it stands in the editor, before it is saved: a picture's address, or null for the
 * gradient from c1 to c2.
 */
interface Draft {
  banner: string | null;
  c1: string;
  c2: string;
}

/**
 * The banner's preview with its buttons. The one for removing is there only while the draft has a
 * picture. It is separate from editorMarkup, so it can be drawn anew without touching the text
 * fields.
 */
export const bannerPart = (draft: Draft): Markup => html`${bannerMarkup(draft)}
  <div class="line">
    <button type="button" class="btn secondary small" data-click="banner">${t('🖼 Banner-Bild')}</button>
    ${draft.banner && html`<button type="button" class="btn secondary small" data-click="removeBanner">${t('Entfernen')}</button>`}
  </div>`;

/**
 * Shows the name as it looks with the badges of the current choice. The button back to the
 * automatic choice appears once the user has chosen.
 */
export function showcaseMarkup(profile: Profile, { badges, isAutomatic }: Showcase): Markup {
  // The chosen badges replace the saved showcase in a copy, so the profile itself stays as the
  // server gave it. A profile without a rank gives no flair, and the name stands alone.
  const flair = flairOf({ ...profile, showcase: badges });
  return html`<p class="pf-name"><bdi class="no-i18n">${profile.name}</bdi>${flairMarkup(flair, 22)}</p>
    <p class="hint">${
      isAutomatic
        ? t(
            'Hinter deinem Namen: automatisch deine besten Abzeichen. Tippe bis zu 3 an, um selbst auszuwählen.',
          )
        : t('Hinter deinem Namen – das sehen deine Freunde. Tippe an, um bis zu 3 auszuwählen.')
    }</p>
    ${!isAutomatic && html`<button type="button" class="btn secondary small" data-click="automatic">${t('Automatisch')}</button>`}`;
}

/**
 * Goes through what badgeGoals makes of the user's badges, earned or not. An earned badge that has
 * a picture is a button and can be chosen; others are plain boxes. Those not yet earned get a bar,
 * whose progress is held to 1 at most: 0.4 stays 0.4, 1.3 becomes 1, and a missing value counts as
 * 0.
 */
const badgesMarkup = ({ badges = [] }: Profile): Markup =>
  html`${badgeGoals(badges).map((badge) => {
    const { id, earned, name, desc, progress } = badge;
    const content = html`${badgeMarkup(badge, 40, t(desc))}
      <span class="pf-badge-text"><b>${t(name)}</b><small>${t(desc)}</small>${
        !earned && html`<span class="progress" style="--at:${Math.min(1, progress || 0)}"></span>`
      }</span>`;
    return earned && hasPicture(id)
      ? html`<button type="button" class="pf-badge" data-click="badge ${id}">${content}<span class="pf-check">${checkIcon}</span></button>`
      : html`<div class="pf-badge ${!earned && 'missing'}">${content}</div>`;
  })}`;

/**
 * The editor's frame, drawn from the profile and the draft's colours. The boxes pf-preview and
 * pf-showcase are left empty here; bannerPart and showcaseMarkup give content that changes while
 * the editor is open, and redrawing the whole would lose what was typed.
 */
export function editorMarkup(profile: Profile, { c1, c2 }: Draft): Markup {
  // A user without status, bio or badges gets empty fields and an empty list instead of
  // "undefined" in the inputs.
  const { status = '', bio = '', badges = [] } = profile;
  // The name goes into the action as its argument and is that of the draft's field, c1 or c2. The
  // browser's colour input takes a value like #ff8800; for something it can't read it shows black.
  const chooser = (name: string, value: string, label: string) =>
    html`<input type="color" value="${value}" data-input="color ${name}" aria-label="${label}" />`;
  // The fields' names, status and bio, are what the values can be read by. Their lengths are
  // limited to 80 and 300 characters while typing.
  return html`<div class="modal" id="pfEdit" aria-label="${t('Profil bearbeiten')}"><div class="modal-box box">
    <div class="pf-preview"></div>
    <div class="pf-fields">
      <p class="hint">${t('Banner: Bild (wird 3:1 zugeschnitten, GIFs bleiben animiert) – oder Farbverlauf:')}</p>
      <div class="line">
        ${chooser('c1', c1, t('Erste Farbe'))}<span>→</span>${chooser('c2', c2, t('Zweite Farbe'))}
        <span class="hint">${t('Farbverlauf (ohne Bild)')}</span>
      </div>
      <label><span class="label">${t('Status')}</span>
        <input class="field" name="status" maxlength="80" value="${status}" placeholder="${t('z. B. 🎧 Uptempo all day')}" /></label>
      <label><span class="label">${t('Über mich')}</span>
        <textarea class="field" name="bio" maxlength="300" rows="3" placeholder="${t('Ein paar Worte über dich …')}">${bio}</textarea></label>
      ${profile.rank && html`<div><h4>${t('Rang')}</h4>${rankBlock(profile)}</div>`}
      <h4 class="pf-badges-head"><span>${t('Abzeichen')}</span><span class="no-i18n"> · ${badgeCount(badges)}</span></h4>
      <div class="pf-showcase"></div>
      <div class="pf-grid">${badgesMarkup(profile)}</div>
    </div>
    <div class="modal-actions">
      <button type="button" class="btn secondary" data-click="cancel">${t('Abbrechen')}</button>
      <button type="button" class="btn" data-click="save">${t('Speichern')}</button>
    </div>
  </div></div>`;
}
