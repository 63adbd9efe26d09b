/** Has the studio's picture and the mixer's sound encoded, and hands them to the uploader in pieces of a second. */
import { type EncoderChoice, pickMime, recorderOptions } from '../../live-stream/encoder-choice';
import { AUDIO_RATE, fpsSel, vbr } from '../../live-stream/stream-quality';
import type { Uploader } from '../../live-stream/uploader';
import { cfg } from '../manager-settings';
import { manager } from '../manager-state';
import { post } from '../picture/broadcast-picture';
import type { Mixer } from '../sources/broadcast-mixer';

/** Ends the encoding. */
type Stop = () => void;

/** In milliseconds. */
const PIECE = 1000;
/** Pieces of sound, a hundredth of a second each: they wait while the worker is busy, and none may be lost. */
const KEPT_SOUND = 1000;

/** The picture worker encodes what it composes, and the stream never passes the page. */
export function startPro({ vcfg, vcodec }: EncoderChoice, mix: Mixer, uploader: Uploader): Stop {
  const [track] = mix.dest.stream.getAudioTracks();
  const { port1, port2: port } = new MessageChannel();
  uploader.takeFrom(port1);
  const audio = track ? new MediaStreamTrackProcessor({ track, maxBufferSize: KEPT_SOUND }).readable : null;
  const setup = { vcfg, vcodec, audio, rate: mix.ctx.sampleRate, abr: AUDIO_RATE, port };
  post({ t: 'enc', ...setup }, port, ...(audio ? [audio] : []));
  return () => post({ t: 'encstop' });
}

/** The picture as a track, and what ends that. */
function pictureTrack(): [MediaStreamTrack | undefined, Stop] {
  if (manager.comp) return [manager.comp.gen, () => {}];
  const [track] = manager.canvas?.captureStream(fpsSel(cfg)).getVideoTracks() ?? [];
  return [track, () => track?.stop()];
}

/** The browser's recorder does it; `fail` hears when it breaks off. */
export function startRecorder(mix: Mixer, uploader: Uploader, fail: () => void): Stop {
  const [picture, stopPicture] = pictureTrack();
  if (picture) picture.contentHint = fpsSel(cfg) === 60 ? 'motion' : 'detail';
  const stream = new MediaStream([...(picture ? [picture] : []), ...mix.dest.stream.getAudioTracks()]);
  const recorder = new MediaRecorder(stream, recorderOptions(pickMime(), vbr(cfg.quality, cfg)));
  let seq = 0;
  recorder.ondataavailable = ({ data: blob }) => {
    if (blob.size > 0) uploader.take({ t: 'chunk', seq: seq++, blob, at: Date.now() });
  };
  recorder.onerror = fail;
  recorder.start(PIECE);
  return () => {
    recorder.onerror = null;
    if (recorder.state !== 'inactive') recorder.stop();
    stopPicture();
  };
}
