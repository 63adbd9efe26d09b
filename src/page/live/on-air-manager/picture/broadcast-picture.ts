/**
 * The picture that viewers see. A worker composes it, and the stage shows what it gives out; where no worker can do that,
 * the page paints on the stage itself.
 */
import { assign } from '../../../../shared/assign';
import { coverAddress, friendsCover } from '../../../core/addresses';
import { readText } from '../../../core/storage';
import { t } from '../../../core/text';
import type { PictureMessage, PictureReport, SourceKind } from '../../live-picture/picture-messages';
import type { PictureLook } from '../../live-picture/picture-painter';
import { fpsSel, sizeOf } from '../../live-stream/stream-quality';
import { accentColor, splitSongName } from '../../on-air/on-air-parts';
import { onManager, tellManager } from '../manager-events';
import { cfg } from '../manager-settings';
import { manager } from '../manager-state';
import { shownTrack } from '../shown-track';
import { pagePainter, perf } from './page-picture';
import { playSource } from './source-videos';

/** The picture worker, and the track of the pictures that it makes. */
interface PictureWorker {
  w: Worker;
  gen: MediaStreamTrackGenerator<VideoFrame>;
}

declare module '../manager-state' {
  interface ManagerState {
    /** Missing until the manager has been opened; null where the page has to paint by itself. */
    comp?: PictureWorker | null;
  }
}

const COVER_SIZE = 512;

/** What the picture was last told: its look, and whose cover it shows. */
let sig = '';
let art: string | null | undefined;

const compOk = (): boolean =>
  'MediaStreamTrackProcessor' in window &&
  'MediaStreamTrackGenerator' in window &&
  'OffscreenCanvas' in window &&
  'VideoFrame' in window &&
  readText('kavoron_onair_comp') !== '0';

/** Tells the picture worker, where there is one. */
export const post = (message: PictureMessage, ...transferred: Transferable[]): void =>
  manager.comp?.w.postMessage(message, transferred);

function pictureFormat() {
  const { w: W, h: H } = sizeOf(cfg.quality);
  return { W, H, fps: fpsSel(cfg) };
}

/** Starts the picture worker once. The result is null where there is none. */
export function compStart(): PictureWorker | null {
  const { comp, canvas } = manager;
  if (comp !== undefined || !canvas) return comp ?? null;
  try {
    manager.comp = compOk() ? startWorker(canvas) : null;
  } catch (failure) {
    console.warn('On Air: Studio-Thread nicht verfügbar', failure);
    manager.comp = null;
  }
  showAll();
  return manager.comp;
}

/** Tells a picture that has just begun everything. */
function showAll(): void {
  art = undefined;
  compSize();
  compSrc('screen');
  compSrc('cam');
  compCfg(true);
}

function startWorker(canvas: HTMLCanvasElement): PictureWorker {
  const gen = new MediaStreamTrackGenerator({ kind: 'video' });
  const w = new Worker(new URL('../../live-picture/picture-worker.ts', import.meta.url), { type: 'module' });
  w.postMessage({ t: 'init', out: gen.writable, ...pictureFormat() } satisfies PictureMessage, [
    gen.writable,
  ]);
  const preview = assign(document.createElement('video'), {
    className: 'oam-pv',
    muted: true,
    autoplay: true,
    playsInline: true,
    srcObject: new MediaStream([gen]),
  });
  canvas.before(preview);
  canvas.hidden = true;
  w.addEventListener('message', ({ data }: MessageEvent<PictureReport>) => {
    if (data.t === 'stat') perf.fps = data.fps;
    else tellManager('encoder', data);
  });
  w.addEventListener('error', (event) => {
    console.warn('On Air: Studio-Thread nicht verfügbar', event.message);
    w.terminate();
    preview.remove();
    canvas.hidden = false;
    manager.comp = null;
    tellManager('encoder', { t: 'encerr', msg: event.message });
    showAll();
  });
  return { w, gen };
}

/** Has the picture follow a source that has begun or ended. */
function compSrc(kind: SourceKind): void {
  if (!manager.comp) {
    playSource(kind);
    return;
  }
  const [track] = manager[kind]?.getVideoTracks() ?? [];
  const stream = track ? new MediaStreamTrackProcessor({ track }).readable : null;
  post({ t: 'src', kind, stream }, ...(stream ? [stream] : []));
}

function currentLook(): PictureLook {
  const { camPos, camSize, camShape, camMirror, npBar, liveBadge, title } = cfg;
  const { me } = manager;
  const { name } = shownTrack();
  return {
    cfg: { camPos, camSize, camShape, camMirror, npBar, liveBadge },
    accent: accentColor(),
    dj: (me?.ok && (me.profile?.dj_name || me.user_name)) || 'Kavoron',
    title,
    idleTitle: t('Live-Set'),
    info: name ? splitSongName(name) : null,
  };
}

async function loadCover(name: string): Promise<ImageBitmap | null> {
  try {
    const reply = await fetch(friendsCover(name) ?? coverAddress(name, COVER_SIZE));
    return reply.ok ? await createImageBitmap(await reply.blob()) : null;
  } catch {
    return null;
  }
}

async function showCover(name: string | null): Promise<void> {
  art = name;
  const bmp = name === null ? null : await loadCover(name);
  // Another song plays by now.
  if (name !== art) bmp?.close();
  else if (manager.comp) post({ t: 'art', bmp }, ...(bmp ? [bmp] : []));
  else pagePainter.setCover(bmp);
}

/** Has the picture show what was chosen and what plays; `force` also when nothing has changed. */
export function compCfg(force = false): void {
  const look = currentLook();
  const text = JSON.stringify(look);
  if (force || text !== sig) {
    sig = text;
    if (manager.comp) post({ t: 'cfg', ...look });
    else pagePainter.setLook(look);
  }
  const { name } = shownTrack();
  if (name !== art) void showCover(name);
}

/** Gives the picture the size and the rate that were chosen. */
export function compSize(): void {
  const format = pictureFormat();
  const { comp, canvas } = manager;
  if (comp) post({ t: 'size', ...format });
  // A canvas that is given a size is empty afterwards.
  else if (canvas && canvas.width !== format.W) assign(canvas, { width: format.W, height: format.H });
}

export function startBroadcastPicture(): void {
  compStart();
  onManager('source', (kind) => (kind === 'screen' || kind === 'cam') && compSrc(kind));
  onManager('layout', compCfg);
  onManager('size', compSize);
}
