/** What the plain design shows of a season, where its picture is missing. */
import { byId } from '../page/ui/markup/elements';
import type { Season } from '../shared/season';
import { between, styled } from './splash-elements';

function bat(_: unknown, index: number): HTMLElement {
  return styled(
    'bat',
    {
      top: `${30 + 42 * index}px`,
      'animation-duration': `${6 + index}s`,
      'animation-delay': `${-1.9 * index}s`,
    },
    '🦇',
  );
}

function snowflake(): HTMLElement {
  return styled(
    'flake',
    {
      left: `${between(0, 100)}%`,
      'font-size': `${between(6, 15)}px`,
      opacity: `${between(0.35, 0.85)}`,
      'animation-duration': `${between(5, 11)}s`,
      'animation-delay': `${-between(0, 10)}s`,
    },
    '❄',
  );
}

const corner = (side: 'left' | 'right', text: string) => styled('corner', { [side]: '18px' }, text);

const DECORATIONS: Partial<Record<Season, () => HTMLElement[]>> = {
  halloween: () => [
    styled('moon', {}),
    ...Array.from({ length: 4 }, bat),
    corner('left', '🎃'),
    corner('right', '🎃'),
  ],
  xmas: () => [
    styled('garland', {}),
    ...Array.from({ length: 40 }, snowflake),
    corner('left', '🎄'),
    corner('right', '🎁'),
  ],
};

export function decorate(season: Season): void {
  byId('decoration').append(...(DECORATIONS[season]?.() ?? []));
}
