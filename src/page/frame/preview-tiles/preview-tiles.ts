/** Offers the settings' coloured heads and their tiles with pictures to the features that can't import them. */
import { heroCard } from './hero-card';
import { barPicture, fullscreenPicture, sidebarPicture } from './miniatures';
import { BAR_POSITIONS, FULLSCREEN_DESIGNS, refreshTiles, SIDEBAR_MODES, tiles } from './tiles';

export function startPreviewTiles(): void {
  window.KavoronHero = (_key, ...card) => heroCard(...card);
  window.KavoronStylePv = {
    tiles,
    FS: FULLSCREEN_DESIGNS,
    MP: BAR_POSITIONS,
    SB: SIDEBAR_MODES,
    fs: fullscreenPicture,
    mp: barPicture,
    sb: sidebarPicture,
    refresh: refreshTiles,
  };
}
