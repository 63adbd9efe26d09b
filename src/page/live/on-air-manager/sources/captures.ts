/** How each source is asked for. What fails does so with the browser's own error, by whose name the user is told. */
import { t } from '../../../core/text';
import { fpsSel, sizeOf } from '../../live-stream/stream-quality';
import { cfg } from '../manager-settings';
import type { CapturedKind } from '../manager-state';
import { pickScreen } from './screen-picker';

const isDesktop = () => window.DesktopBridge?.desktop === true;

/** Sound as it comes: music would suffer from what helps a voice. */
const UNTOUCHED = { echoCancellation: false, noiseSuppression: false, autoGainControl: false };

/** The system's own choice without an id. */
const device = (id: string) => (id ? { deviceId: { exact: id } } : {});

export function stopStream(stream: MediaStream | null | undefined): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}

function dropTracks(stream: MediaStream, tracks: MediaStreamTrack[]): void {
  for (const track of tracks) {
    track.stop();
    stream.removeTrack(track);
  }
}

/** What a shared screen is asked to deliver: no more than the broadcast's picture holds. */
export function screenConstraints(): MediaTrackConstraints {
  const { w, h } = sizeOf(cfg.quality);
  const fps = fpsSel(cfg);
  return { frameRate: { ideal: fps, max: fps }, width: { max: w }, height: { max: h } };
}

let lastRequest: Promise<unknown> = Promise.resolve();

/**
 * The main process grants what was picked last, so a pick and its request go together: of two at once, one would get
 * what the other wants.
 */
function captureDisplay(
  pick: { id: string | null; audio: boolean },
  options: DisplayMediaStreamOptions,
): Promise<MediaStream> {
  const request = lastRequest.then(async () => {
    await window.DesktopBridge?.onairPick(pick.id, pick.audio);
    return navigator.mediaDevices.getDisplayMedia(options);
  });
  lastRequest = request.catch(() => {});
  return request;
}

async function captureScreen(): Promise<MediaStream | null> {
  // Elsewhere the browser itself asks which screen, and whether its sound goes along.
  const pick = isDesktop() ? await pickScreen() : { id: null, audio: true };
  if (!pick) return null;
  const video = screenConstraints();
  const stream = await captureDisplay(pick, { video, audio: pick.audio && UNTOUCHED });
  for (const track of stream.getVideoTracks()) {
    track.applyConstraints(video).catch(() => {});
    // Sharp text matters more than smooth motion.
    track.contentHint = 'detail';
  }
  if (!pick.audio) dropTracks(stream, stream.getAudioTracks());
  return stream;
}

/** The system gives its sound only along with a picture, which is dropped at once. */
async function capturePcSound(): Promise<MediaStream> {
  const video = { frameRate: 1, width: 320, height: 180 };
  const stream = await captureDisplay({ id: null, audio: true }, { video, audio: UNTOUCHED });
  dropTracks(stream, stream.getVideoTracks());
  if (stream.getAudioTracks().length > 0) return stream;
  throw new Error(
    t(
      isDesktop()
        ? 'Windows liefert keinen PC-Ton.'
        : 'Kein Ton dabei – bitte „Gesamten Bildschirm“ wählen und „Systemaudio teilen“ anhaken.',
    ),
  );
}

/** Null when the user has thought better of it. */
export const captures: Record<CapturedKind, () => Promise<MediaStream | null>> = {
  screen: captureScreen,
  pc: capturePcSound,
  cam: () =>
    navigator.mediaDevices.getUserMedia({
      video: {
        ...device(cfg.camId),
        width: { ideal: 1280 },
        height: { ideal: 720 },
        frameRate: { ideal: fpsSel(cfg) },
      },
    }),
  mic: () =>
    navigator.mediaDevices.getUserMedia({
      audio: {
        ...device(cfg.micId),
        echoCancellation: cfg.echo,
        noiseSuppression: cfg.echo,
        autoGainControl: false,
        channelCount: 2,
      },
    }),
  line: () =>
    navigator.mediaDevices.getUserMedia({
      audio: { ...device(cfg.lineId), ...UNTOUCHED, channelCount: 2, sampleRate: 48_000 },
    }),
};

const FAILURES: Readonly<Record<string, string>> = {
  NotAllowedError:
    'Zugriff verweigert – bitte in Windows bzw. im Browser Kamera/Mikrofon/Bildschirm für Kavoron erlauben.',
  NotFoundError: 'Kein passendes Gerät gefunden.',
  // The chosen device isn't there any more.
  OverconstrainedError: 'Kein passendes Gerät gefunden.',
  NotReadableError: 'Das Gerät wird gerade von einem anderen Programm benutzt.',
};

/** Says to the user why a source doesn't start. */
export function captureFailure(failure: unknown): string {
  const { name, message } = failure instanceof Error ? failure : new Error(String(failure));
  const known = FAILURES[name];
  return known ? t(known) : t('Konnte nicht gestartet werden: ') + message;
}
