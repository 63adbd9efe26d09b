/** Draws badges, ranks and frames into `assets/page/`, where the page finds them: `node --import tsx dev/artwork/draw-badges.ts`. */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { largeBadge, largeRank, looks, smallBadge, smallRank } from './badge-art';
import { frames } from './frame-art';

const folder = join(import.meta.dirname, '../../assets/page');
await mkdir(join(folder, 'badges/mini'), { recursive: true });
await mkdir(join(folder, 'frames'), { recursive: true });

const save = (name: string, svg: string): Promise<void> => writeFile(join(folder, name), `${svg}\n`);

for (const id of Object.keys(looks)) {
  await save(`badges/${id}.svg`, largeBadge(id));
  await save(`badges/mini/${id}.svg`, smallBadge(id));
}
for (let rank = 1; rank <= 9; rank++) {
  await save(`badges/rank_${rank}.svg`, largeRank(rank));
  await save(`badges/mini/rank_${rank}.svg`, smallRank(rank));
}
for (const [name, svg] of frames) await save(`frames/frame_${name}.svg`, svg);
