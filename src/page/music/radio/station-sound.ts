/** The element on which stations sound. What breaks off is asked for again, for as long as anybody would wait for it. */
import { provide, state } from '../../core/page';
import { createTurns } from '../../core/turns';
import { findTrouble, type Trouble } from '../../player/playback/find-trouble';
import { ATTEMPTS, isLoading, waitBefore } from '../../player/playback/recovery';
import { tellPlayingChange } from '../../player/playback/what-plays';
import { joinChain } from '../../player/sound/audio-chain';

const radioAudioEl = new Audio();
radioAudioEl.crossOrigin = 'anonymous';
provide(state, { radioAudioEl });

/** A quarter of an hour for what has been heard already. Many a station in a directory is long gone. */
const STATION_ATTEMPTS = { heard: 90, unheard: 2, silent: 0 };
/**
 * Without a byte or a sound for so many milliseconds, a connection is dead, though nobody says so. A station on the air
 * is never silent for long, but a server may take its time to begin.
 */
const LONGEST_SILENCE = { onAir: 8000, other: 30_000 };
/** What has sounded so long had recovered from the break before. */
const STEADY_AFTER = 20_000;

/** What is found out about a break no longer matters once the sound goes on, pauses or ends. */
const turn = createTurns();

interface SoundWishes {
  /** Only ever http or https. */
  address: string;
  /** It runs without a beginning and an end. */
  isLive: boolean;
  /** It broke off, or its server is away, and it is tried again. Only of tracks is known what their trouble is. */
  onBreak(trouble?: Trouble): void;
  /** It stays away, and pauses. */
  onLost(trouble?: Trouble): void;
  onEnd(): void;
}

export interface StationSound {
  isOn(): boolean;
  isLoading(): boolean;
  /** In seconds. */
  position(): number;
  duration(): number;
  start(): void;
  pause(): void;
  seek(seconds: number): void;
  /** From 0 to 1. */
  setVolume(volume: number): void;
  /** For good. */
  close(): void;
}

export function openSound({ address, isLive, onBreak, onLost, onEnd }: SoundWishes): StationSound {
  const closing = new AbortController();
  const { signal } = closing;
  let audio = radioAudioEl;
  let isOn = false;
  let isHeard = false;
  let attempts = 0;
  let lastTrouble: Trouble | undefined;
  /** Since when it sounds, after the last break. */
  let soundsSince = Number.POSITIVE_INFINITY;
  /** From where a track goes on. */
  let position = 0;
  let attempt: ReturnType<typeof setTimeout> | undefined;
  let silence: ReturnType<typeof setTimeout> | undefined;

  function rest(): void {
    turn();
    clearTimeout(attempt);
    clearTimeout(silence);
    attempt = undefined;
  }

  function connect(): void {
    rest();
    soundsSince = Number.POSITIVE_INFINITY;
    audio.src = address;
    // Also at the beginning: what broke off leaves its position to whatever loads next.
    audio.currentTime = position;
    play();
  }

  function play(): void {
    // What fails ends in `recover`.
    audio.play().catch(() => {});
    // Building the chain takes its time, in which the station can answer already.
    joinChain(radioAudioEl);
    listenForSound();
  }

  function disconnect(): void {
    audio.pause();
    audio.removeAttribute('src');
    audio.load();
  }

  function pause(): void {
    isOn = false;
    rest();
    // A station goes on without us, and its sound would only pile up.
    if (isLive) disconnect();
    else audio.pause();
    tellPlayingChange();
  }

  async function recover(): Promise<void> {
    rest();
    if (!isOn) return;
    if (refusesReaders()) {
      audio = new Audio();
      audio.volume = radioAudioEl.volume;
      listenTo(audio);
      connect();
      return;
    }
    if (isLive) tryAgain();
    else {
      const isCurrent = turn();
      const trouble = await findTrouble(audio);
      if (isCurrent()) tryAgain(trouble);
    }
  }

  function tryAgain(trouble?: Trouble): void {
    if (trouble !== lastTrouble || performance.now() - soundsSince > STEADY_AFTER) attempts = 0;
    lastTrouble = trouble;
    attempts++;
    if (attempts > (trouble ? ATTEMPTS[trouble] : stationAttempts())) {
      pause();
      onLost(trouble);
      return;
    }
    if (attempts === 1 && (isHeard || trouble === 'away')) onBreak(trouble);
    attempt = setTimeout(connect, waitBefore(attempts));
    tellPlayingChange();
  }

  function stationAttempts(): number {
    if (isHeard) return STATION_ATTEMPTS.heard;
    return STATION_ATTEMPTS[audio.error ? 'unheard' : 'silent'];
  }

  /**
   * Whether the station may be the kind that lets no page read its sound. It can't go through the equalizer, but it can
   * be heard.
   */
  const refusesReaders = () =>
    isLive &&
    !isHeard &&
    audio === radioAudioEl &&
    audio.error?.code === MediaError.MEDIA_ERR_SRC_NOT_SUPPORTED;

  function listenForSound(): void {
    clearTimeout(silence);
    if (!isOn || attempt) return;
    silence = setTimeout(() => void recover(), LONGEST_SILENCE[isLive && isHeard ? 'onAir' : 'other']);
  }

  function listenTo(element: HTMLAudioElement): void {
    const on = (type: string, listener: () => void) => element.addEventListener(type, listener, { signal });
    on('error', () => element.error && void recover());
    on('playing', () => {
      isHeard = true;
      soundsSince = Math.min(soundsSince, performance.now());
      tellPlayingChange();
    });
    on('waiting', tellPlayingChange);
    on('progress', listenForSound);
    on('timeupdate', () => {
      if (!isLive && !element.error) position = element.currentTime;
      listenForSound();
    });
    on('pause', () => {
      // The system has paused it. At its end a stream pauses too.
      if (isOn && element.paused && !element.ended && !attempt) pause();
    });
    on('ended', () => {
      if (!element.ended) return;
      if (isLive) {
        void recover();
        return;
      }
      isOn = false;
      position = 0;
      rest();
      tellPlayingChange();
      onEnd();
    });
  }

  listenTo(audio);
  window.addEventListener('online', () => attempt && connect(), { signal });
  signal.addEventListener('abort', () => {
    isOn = false;
    rest();
    disconnect();
  });

  return {
    isOn: () => isOn,
    isLoading: () => isOn && (attempt !== undefined || isLoading(audio)),
    position: () => audio.currentTime,
    duration: () => (Number.isFinite(audio.duration) ? audio.duration : 0),
    start() {
      if (isOn) return;
      isOn = true;
      attempts = 0;
      if (audio.src && !audio.error) play();
      else connect();
    },
    pause,
    seek(seconds) {
      position = seconds;
      audio.currentTime = seconds;
    },
    setVolume(volume) {
      audio.volume = volume;
    },
    close: () => closing.abort(),
  };
}
