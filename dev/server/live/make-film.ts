/**
 * Makes the film of `film.ts` anew: `npx tsx dev/server/live/make-film.ts`, which needs ffmpeg. A song's loudest four
 * bars last exactly eight seconds and show as beams of light. They are encoded three times over, and the middle round
 * is kept: its last picture and sound lead without a seam into its first ones.
 */
import { spawnSync } from 'node:child_process';
import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { composed, songs } from '../music/catalogue';
import { render } from '../music/render';
import { RATE } from '../music/synth';
import { FILM_FOLDER, SEGMENT_SECONDS, SEGMENTS } from './film';

const song = songs.find(({ style }) => style === 'house');
if (!song) throw new Error('The catalogue has no house song.');
const bars = composed({ ...song, key: song.key.name, bpm: 120, beatOffsetMs: 0, form: [['drop', 1]] });
const { left, right } = render(bars);
const round = SEGMENTS * SEGMENT_SECONDS * RATE;
const sound = new Int16Array(3 * round * 2);
for (let i = 0; i < 3 * round; i++) {
  sound[2 * i] = left[i % round] ?? 0;
  sound[2 * i + 1] = right[i % round] ?? 0;
}

const picture = [
  'gradients=s=640x360:r=25:n=2:c0=0x2a0f45:c1=0x06121f:x0=320:y0=360:x1=320:y1=0:speed=0.00001,format=gbrp[dusk]',
  '[0:a]showcqt=s=320x360:fps=25:sono_h=0:axis_h=0:bar_h=360:bar_v=8:bar_g=2:cscheme=1|0.45|0.2|0.35|0.4|1[half]',
  '[half]format=gbrp,split[right][copy];[copy]hflip[left];[left][right]hstack[beams]',
  '[dusk][beams]blend=all_mode=screen:shortest=1,format=yuv420p[picture]',
].join(';');
const folder = mkdtempSync(join(tmpdir(), 'film-'));
const { status, stderr } = spawnSync(
  'ffmpeg',
  [
    '-f',
    's16le',
    '-ar',
    `${RATE}`,
    '-ac',
    '2',
    '-i',
    '-',
    '-filter_complex',
    picture,
    '-map',
    '[picture]',
    '-map',
    '0:a',
    '-c:a',
    'aac',
    '-b:a',
    '64k',
    '-ar',
    '48000',
    '-c:v',
    'libx264',
    '-preset',
    'veryslow',
    '-tune',
    'animation',
    '-crf',
    '30',
    '-bf',
    '0',
    '-g',
    `${25 * SEGMENT_SECONDS}`,
    '-sc_threshold',
    '0',
    '-bitexact',
    '-f',
    'hls',
    '-hls_segment_type',
    'fmp4',
    '-hls_time',
    `${SEGMENT_SECONDS}`,
    '-hls_list_size',
    '0',
    '-hls_segment_options',
    'movflags=+skip_sidx',
    '-hls_segment_filename',
    join(folder, '%d.m4s'),
    join(folder, 'all.m3u8'),
  ],
  { input: Buffer.from(sound.buffer), encoding: 'utf8' },
);
if (status !== 0) throw new Error(stderr);
copyFileSync(join(folder, 'init.mp4'), join(FILM_FOLDER, 'init.mp4'));
for (let number = 0; number < SEGMENTS; number++) {
  copyFileSync(join(folder, `${SEGMENTS + number}.m4s`), join(FILM_FOLDER, `${number}.m4s`));
}
rmSync(folder, { recursive: true });
