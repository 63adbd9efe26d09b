/** `npm run bench`: what the program does, in relation to a baseline measured in the same run. */
import { build } from 'electron-vite';
import { benchAdmin } from './bench/admin';
import { benchBroadcast } from './bench/broadcast';
import { benchChat } from './bench/chat';
import { benchConnect } from './bench/connect';
import { benchDesign } from './bench/design';
import { benchHome } from './bench/home';
import { benchInstantPlay } from './bench/instant-play';
import { benchLanguage } from './bench/language';
import { benchLibrary } from './bench/library';
import { benchLightStudio } from './bench/light-studio';
import { benchLights } from './bench/lights';
import { benchListening } from './bench/listening';
import { benchMediaScheme } from './bench/media-scheme';
import { benchMix } from './bench/mix';
import { benchOverlay } from './bench/overlay';
import { benchOverlaySound } from './bench/overlay-sound';
import { benchPcLights } from './bench/pc-lights';
import { benchPlayback } from './bench/playback';
import { benchPolls } from './bench/polls';
import { benchQueuePanel } from './bench/queue-panel';
import { benchRadio } from './bench/radio';
import { benchSearch } from './bench/search';
import { benchSettings } from './bench/settings';
import { benchStart } from './bench/start';
import { benchStems } from './bench/stems';
import { benchTempo } from './bench/tempo';
import { benchUploads } from './bench/uploads';
import { benchWallpaper } from './bench/wallpaper';

const benchmarks = {
  start: benchStart,
  media: benchMediaScheme,
  playback: benchPlayback,
  listening: benchListening,
  mix: benchMix,
  queue: benchQueuePanel,
  library: benchLibrary,
  home: benchHome,
  instant: benchInstantPlay,
  radio: benchRadio,
  uploads: benchUploads,
  search: benchSearch,
  settings: benchSettings,
  design: benchDesign,
  chat: benchChat,
  stems: benchStems,
  tempo: benchTempo,
  wallpaper: benchWallpaper,
  polls: benchPolls,
  connect: benchConnect,
  broadcast: benchBroadcast,
  overlay: benchOverlay,
  lights: benchLights,
  lightStudio: benchLightStudio,
  overlaySound: benchOverlaySound,
  lamps: benchPcLights,
  admin: benchAdmin,
  language: benchLanguage,
};

const wanted = process.argv.slice(2);
const unknown = wanted.filter((name) => !Object.hasOwn(benchmarks, name));
if (unknown.length > 0) {
  console.error(`There is no "${unknown.join('", "')}", only: ${Object.keys(benchmarks).join(', ')}.`);
  process.exit(1);
}
await build({ logLevel: 'warn' });
for (const [name, run] of Object.entries(benchmarks)) {
  if (wanted.length && !wanted.includes(name)) continue;
  for (const { name, ratio, limit } of await run()) {
    const verdict = ratio >= limit ? 'good' : 'TOO SLOW';
    console.log(`${ratio.toFixed(2).padStart(7)}  of ${limit.toFixed(2)} wanted  ${verdict}  ${name}`);
    if (ratio < limit) process.exitCode = 1;
  }
}
