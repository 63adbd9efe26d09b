/** What the overlay for streaming software looks like, and what it is told while music plays. */
import type { NowPlayingRecord } from './records';

/** Colours are "#" and six hexadecimal digits; strengths go from 0 for off to 1. */
export interface OverlayDesign {
  layout: 'card' | 'bar' | 'pill' | 'big' | 'vinyl' | 'viz';
  /** Top, middle or bottom, then left, centre or right. */
  anchor: `${'t' | 'm' | 'b'}${'l' | 'c' | 'r'}`;
  /** In pixels, from the picture's edges. */
  margin: number;
  scale: number;
  theme: {
    bg: 'glass' | 'solid' | 'gradient' | 'none';
    bgColor: string;
    bgColor2: string;
    bgOpacity: number;
    /** In pixels. */
    radius: number;
    accent: string;
    accent2: string;
    colorMode: 'custom' | 'cover' | 'rainbow';
    font: 'segoe' | 'bahn' | 'montserrat' | 'poppins' | 'orbitron' | 'bebas' | 'mono';
    textColor: string;
    upper: boolean;
    shadow: boolean;
    border: boolean;
  };
  /** The last three belong to the song requests: who wished for the song, the next wishes, and how to wish. */
  show: Record<
    | ('cover' | 'title' | 'artist' | 'progress' | 'times' | 'label' | 'next' | 'bpm' | 'eq')
    | ('wish' | 'wishes' | 'srhint'),
    boolean
  >;
  labelText: string;
  viz: {
    style: 'off' | 'bars' | 'mirror' | 'led' | 'wave' | 'line' | 'circle';
    place: 'inside' | 'below' | 'behind' | 'screen';
    bars: number;
    height: number;
    opacity: number;
    glow: boolean;
  };
  fx: {
    pulse: number;
    glow: number;
    shake: number;
    particles: number;
    chroma: number;
    beatFlash: number;
    rainbowSpeed: number;
    borderRun: boolean;
    spin: boolean;
  };
  anim: {
    change: 'slide' | 'fade' | 'flip' | 'zoom' | 'drop' | 'glitch';
    autoHide: boolean;
    /** Seconds for which a new song shows; 0 for always. */
    popup: number;
  };
  marquee: boolean;
  /** The text file with the current song, from a template with {title} and {artist}. */
  writeTxt: boolean;
  txtTemplate: string;
  txtWhenPaused: string;
}

/** The music at one moment, from 0 to 100. */
export interface OverlayAudioFrame {
  /** 32 bands from 40 Hz to 16 kHz. */
  f: number[];
  b: number;
  /** The strength of a beat since the last frame; 0 without one. */
  k: number;
}

/** How the song requests stand. */
export interface OverlayEvent {
  t: 'sr';
  connected: boolean;
  open: boolean;
  /** What viewers write to wish for a song. */
  cmd: string;
  now_by: string | null;
  now_title: string | null;
  next: { title: string; artist: string; viewer: string }[];
}

/** What plays, as anybody may know it: the cover's address holds no sign-in token. What is optional comes with a song. */
export interface PublicNowPlaying
  extends Pick<NowPlayingRecord, 'title' | 'artist' | 'art_url' | 'playing' | 'position_ms' | 'duration_ms'>,
    Partial<Pick<NowPlayingRecord, 'next_title' | 'next_artist' | 'bpm' | 'loading' | 'live'>> {
  /** In milliseconds since 1970. */
  sent_at: number;
}
