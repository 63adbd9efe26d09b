/** The coloured card at the head of a settings page or a view: a picture, a name and a line about what is there. */
import './hero-card.css';
import { html, type Markup } from '../../ui/markup/markup';

/** `icon` is an emoji or a picture; `extra` may hold pills, as `<p class="sp-pills"><span class="sp-pill">…`. */
export function heroCard(
  color: string,
  icon: string | Markup,
  title: string,
  text: string,
  extra?: Markup,
): Markup {
  return html`<div class="sp-hero" style="--hc:${color}">
    <span class="sp-hero-icon">${icon}</span>
    <div><h3>${title}</h3><p>${text}</p>${extra}</div>
  </div>`;
}

/** The same for a view, which has its title there; `pills` are as above. */
export function viewHero(color: string, emoji: string, title: string, text: string, pills?: Markup): Markup {
  return html`<header class="sp-hero vw-hero" style="--hc:${color}">
    <span class="sp-hero-icon">${emoji}</span>
    <div><h1>${title}</h1><p>${text}</p>${pills}</div>
  </header>`;
}
