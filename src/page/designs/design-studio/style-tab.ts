/** The design studio's tab of layout, font and lyrics. */
import { barPicture, sidebarPicture } from '../../frame/preview-tiles/miniatures';
import { BAR_POSITIONS, SIDEBAR_MODES, tiles } from '../../frame/preview-tiles/tiles';
import { html, type Markup } from '../../ui/markup/markup';
import { fontOf } from '../design-record/lay-design';
import { SLIDERS } from './design-sliders';
import { choice, note, part, section, sliderRow, switchRow } from './design-studio-controls';

const FONTS = [
  ['default', 'Standard'],
  ['rounded', 'Rund'],
  ['serif', 'Serif'],
  ['monospaced', 'Mono'],
] as const;
/** A narrower window has but one layout. */
const hasLayouts = matchMedia('(width >= 760px)');
const none = () => false;

export function styleTab(): readonly Markup[] {
  const layout = [
    part(
      'Layout · Mini-Player-Position',
      choice('miniplayer_pos', tiles(BAR_POSITIONS, none, 'data-v', barPicture, 'two')),
    ),
    part(
      'Layout · Seitenleiste',
      choice('sidebar', tiles(SIDEBAR_MODES, none, 'data-v', sidebarPicture, 'two')),
    ),
    note('Layout gilt sofort – ohne „Übernehmen“.'),
  ];
  const fonts = html`${FONTS.map(
    ([value, name]) =>
      html`<button type="button" class="chip" data-v="${value}" style="font-family:${fontOf(value)}">${name}</button>`,
  )}`;
  return [
    ...(hasLayouts.matches ? layout : []),
    section('Schrift', html`<div class="ds-row">${choice('font_style', fonts, 'line wrap')}</div>`),
    section(
      'Songtext',
      sliderRow('lyrics_scale', SLIDERS.lyrics_scale),
      switchRow('lyrics_centered', 'Zentriert'),
      switchRow('lyrics_accent', 'Aktive Zeile in Akzentfarbe'),
    ),
  ];
}
