/** The design studio's tab of the fullscreen player: what moves behind the cover, in which colours, and the finish. */
import { fullscreenPicture } from '../../frame/preview-tiles/miniatures';
import { FULLSCREEN_DESIGNS, tiles } from '../../frame/preview-tiles/tiles';
import { html, type Markup } from '../../ui/markup/markup';
import { SLIDERS } from './design-sliders';
import {
  chips,
  choice,
  colorRows,
  note,
  part,
  section,
  sliderRow,
  switchRow,
} from './design-studio-controls';

const VISUALIZER_SWATCHES = ['#00D9FF', '#7C5CFF', '#FF2D95', '#FF6B2C', '#FFD60A', '#32D74B', '#FFFFFF'];
const none = () => false;

export function playerTab(colorMode: string): readonly Markup[] {
  return [
    part(
      'Vollbild-Design',
      choice('fs_visualizer_theme', tiles(FULLSCREEN_DESIGNS, none, 'data-v', fullscreenPicture)),
    ),
    note('Visualizer hinter dem Cover im Vollbild-Player – das Cover bleibt immer sichtbar.'),
    section(
      'Visualizer-Farbe',
      html`<div class="ds-row">${chips('viz_color_mode', [
        ['accent', 'Akzentfarbe'],
        ['cover', 'Aus dem Cover'],
        ['rainbow', '🌈 Regenbogen'],
        ['custom', 'Eigene'],
      ])}</div>`,
      colorMode === 'custom' &&
        colorRows(
          'viz_color',
          ['dsVizColor', 'dsVizHex'],
          'Eigene Farbe',
          'Gilt nur für den Visualizer',
          VISUALIZER_SWATCHES.map((color) => [color, color] as const),
        ),
      sliderRow('viz_intensity', SLIDERS.viz_intensity),
      switchRow(
        'viz_beat_fx',
        'Beat-Effekte',
        'Wackeln, Pulsieren und Farbsprünge bei jedem Bass-Kick – beim Regenbogen am stärksten',
      ),
      switchRow(
        'fs_mix_anim',
        'Vollbild-Mix-Animation',
        'Beim Smart-Mix prallen beide Cover und Titel groß im Vollbild-Player aufeinander',
      ),
    ),
    section(
      'Feinschliff',
      sliderRow('player_blur', SLIDERS.player_blur),
      sliderRow('art_corner_radius', SLIDERS.art_corner_radius),
      switchRow('ambient_enabled', 'Umgebungsfarben', 'Farben aus dem Cover im Hintergrund'),
      switchRow('cover_glow', 'Cover-Leuchten', 'Leuchtender Schein um das Cover'),
      switchRow('accent_play_button', 'Play-Knopf in Akzentfarbe'),
      switchRow('progress_accent', 'Fortschritt in Akzentfarbe'),
      switchRow('mini_player_blur', 'Mini-Player mit Cover-Unschärfe'),
    ),
  ];
}
