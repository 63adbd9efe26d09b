/**
 * Other sound than the player's, for DJs who play with another program or a mixer: that of the whole PC, or of an audio
 * input. It is only measured, never played.
 */
import { assign } from '../../../shared/assign';
import { messageOf } from '../../../shared/message-of';
import { t } from '../../core/text';
import type { LightSettings, LightShow } from '../../facades/lights';
import { openAudioContext } from '../../player/sound/lasting-context';
import { emit } from './light-events';
import { rig, save } from './show-rig';

interface Capture {
  stream: MediaStream;
  context: AudioContext;
  analyser: AnalyserNode;
}

/** What the browser's refusals mean to the user. */
const REFUSALS: Readonly<Record<string, string>> = {
  NotAllowedError: 'Zugriff auf den Ton wurde verweigert.',
  SecurityError: 'Zugriff auf den Ton wurde verweigert.',
  NotFoundError: 'Kein Audio-Eingang gefunden.',
  OverconstrainedError: 'Kein Audio-Eingang gefunden.',
};

let capture: Capture | undefined;
/** Counts the starts: one that has been overtaken ends what it still gets. */
let starts = 0;

/** Sound from outside the player that the show may follow: a microphone, or what the PC plays. */
export const ext = {
  on: false,
  err: '',
  level: 0,
  /** Null while nothing is captured. */
  get analyser(): AnalyserNode | null {
    return capture?.analyser ?? null;
  },
};

const endStream = (stream: MediaStream) => stream.getTracks().forEach((track) => void track.stop());

function stop(): void {
  if (capture) {
    endStream(capture.stream);
    void capture.context.close();
  }
  capture = undefined;
  assign(ext, { on: false, level: 0 });
}

async function openSystemSound(): Promise<MediaStream> {
  const arm = window.DesktopBridge?.lichtLoopbackArm;
  if (!arm) throw new Error(t('Geht nur in der Windows-App'));
  await arm();
  // There is no sound without a picture, which nobody needs.
  const stream = await navigator.mediaDevices.getDisplayMedia({ video: true, audio: true });
  for (const track of stream.getVideoTracks()) {
    track.stop();
    stream.removeTrack(track);
  }
  if (stream.getAudioTracks().length === 0) throw new Error(t('Windows hat keinen Ton geliefert.'));
  return stream;
}

const openInput = (device: string): Promise<MediaStream> =>
  navigator.mediaDevices.getUserMedia({
    audio: {
      ...(device && { deviceId: { exact: device } }),
      // The levels are to be the real ones.
      echoCancellation: false,
      noiseSuppression: false,
      autoGainControl: false,
    },
  });

function listen(stream: MediaStream): Capture {
  const context = openAudioContext(() => true);
  context.resume().catch(() => {});
  const analyser = new AnalyserNode(context, { fftSize: 1024, smoothingTimeConstant: 0.6 });
  context.createMediaStreamSource(stream).connect(analyser);
  return { stream, context, analyser };
}

/** Starts what the settings choose; says whether the light now hears what it is to hear. */
export async function startExt(): Promise<boolean> {
  const start = ++starts;
  stop();
  ext.err = '';
  const { audioSrc, audioDev } = rig.settings;
  if (audioSrc === 'kavoron') {
    emit('ext');
    return true;
  }
  try {
    const stream = await (audioSrc === 'system' ? openSystemSound() : openInput(audioDev));
    if (start !== starts) {
      endStream(stream);
      return false;
    }
    capture = listen(stream);
    ext.on = true;
    stream.getAudioTracks()[0]?.addEventListener('ended', () => {
      if (capture?.stream !== stream) return;
      stop();
      ext.err = t('Die Tonquelle wurde beendet.');
      emit('ext');
    });
  } catch (failure) {
    if (start !== starts) return false;
    stop();
    const refusal = failure instanceof DOMException ? REFUSALS[failure.name] : undefined;
    ext.err = refusal ? t(refusal) : messageOf(failure);
  }
  emit('ext');
  return ext.on;
}

export function setAudioSource(source: LightSettings['audioSrc'] | '', device?: string): Promise<boolean> {
  rig.settings.audioSrc = source || 'kavoron';
  if (device !== undefined) rig.settings.audioDev = device;
  save();
  return startExt();
}

export const audioInputs: LightShow['audioInputs'] = async () => {
  try {
    const devices = await navigator.mediaDevices.enumerateDevices();
    return devices
      .filter(({ kind }) => kind === 'audioinput')
      .map(({ deviceId, label }) => ({ id: deviceId, name: label || t('Audio-Eingang') }));
  } catch {
    return [];
  }
};
