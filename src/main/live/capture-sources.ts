/**
 * What the page may capture of screens, windows and the system's sound. The page says first what it wants, then makes
 * the browser's own request, which is granted what was picked and nothing else.
 */
import {
  BrowserWindow,
  type DesktopCapturerSource,
  type DisplayMediaRequestHandlerHandlerRequest,
  desktopCapturer,
  type Streams,
  session,
} from 'electron';
import type { CaptureSource } from '../../shared/records';
import { answer } from '../page-bridge';
import { isMainPage } from '../pages';

/** Without an id the system's sound was picked, which comes with the first screen's picture. */
let onairPick: { id: string | null; audio: boolean } = { id: null, audio: false };

/** When the light show asked for the system's sound, in Unix milliseconds; 0 once that is dealt with. */
let lichtLoopback = 0;
/** By then the light show has made its request, or never will. */
const ARM_TIME = 10_000;

const THUMBNAIL = { width: 320, height: 180 };

const isScreen = ({ id }: { id: string }) => id.startsWith('screen:');

/** Of the id's parts, the second is the window's handle; the third can tell apart what shows in it. */
const handleOf = (id: string) => id.split(':')[1];

/** Showing the program's windows in their own picture would only confuse. Their titles may begin with a number. */
function isOwnWindow({ id, name }: DesktopCapturerSource): boolean {
  const windows = BrowserWindow.getAllWindows();
  return name === 'Kavoron' || windows.some((window) => handleOf(window.getMediaSourceId()) === handleOf(id));
}

async function listCaptureSources(): Promise<CaptureSource[]> {
  const found = await desktopCapturer.getSources({ types: ['screen', 'window'], thumbnailSize: THUMBNAIL });
  return found
    .filter((source) => isScreen(source) || !isOwnWindow(source))
    .map((source) => ({
      id: source.id,
      name: source.name,
      screen: isScreen(source),
      thumb: source.thumbnail.isEmpty() ? null : source.thumbnail.toDataURL(),
    }));
}

/** What was picked; undefined when it is gone by now, so that nothing else goes live in its place. */
function chosenOf(sources: DesktopCapturerSource[], id: string | null): DesktopCapturerSource | undefined {
  return id === null ? (sources.find(isScreen) ?? sources[0]) : sources.find((source) => source.id === id);
}

async function streamsFor({ frame }: DisplayMediaRequestHandlerHandlerRequest): Promise<Streams | null> {
  // A frame of somebody else's within the page gets nothing, and takes nothing away from the page.
  if (frame?.parent !== null || !isMainPage(frame.url)) return null;
  const isForLights = Date.now() - lichtLoopback < ARM_TIME;
  lichtLoopback = 0;
  const { id, audio } = isForLights ? { id: null, audio: true } : onairPick;
  const sources = await desktopCapturer.getSources({
    types: ['screen', 'window'],
    thumbnailSize: { width: 0, height: 0 },
  });
  const video = chosenOf(sources, id);
  if (!video) return null;
  // Only Windows lets a program hear what the system plays.
  return { video, ...(audio && process.platform === 'win32' && { audio: 'loopback' as const }) };
}

async function grantScreenCapture(
  request: DisplayMediaRequestHandlerHandlerRequest,
  callback: (streams: Streams) => void,
): Promise<void> {
  const streams = await streamsFor(request).catch(() => null);
  // Null refuses, although the types don't say so; an empty record would fail in the main process.
  callback(streams as Streams);
}

export function startCaptureSources(): void {
  answer('onairSources', listCaptureSources);
  answer('onairPick', ([id, audio]) => {
    onairPick = { id: typeof id === 'string' ? id : null, audio: audio === true };
    lichtLoopback = 0;
    return true;
  });
  answer('lichtLoopbackArm', () => {
    lichtLoopback = Date.now();
    return process.platform === 'win32';
  });
  try {
    session.defaultSession.setDisplayMediaRequestHandler(grantScreenCapture);
  } catch (failure) {
    console.warn('On Air: Bildschirm teilen nicht verfügbar', failure);
  }
}
