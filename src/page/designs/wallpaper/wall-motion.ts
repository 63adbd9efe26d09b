/** How the wallpaper moves with the music: from the settings and what is heard to the styles of the next frame. */
import { clamp } from '../../../shared/clamp';
import type { WallpaperSettings } from '../../facades/designs';
import type { BeatReading } from '../../facades/dj';

export interface WallFrame {
  transform: string;
  filter: string;
  /** The darkness in front of the picture, from 0 to 1. */
  dim: number;
  isGlitching: boolean;
}

const SILENT: BeatReading = { ok: false, level: 0, punch: 0, beat: false, beatId: 0, strength: 0 };
/** In seconds: a longer gap, as after a rest, would make everything jump. */
const LONGEST_STEP = 0.1;
const { random } = Math;

interface Size {
  width: number;
  height: number;
}

/** How much larger than the window a picture has to be to cover it while it is turned and pushed about. */
function coveringScale({ width, height }: Size, degrees: number, push: number): number {
  const angle = (degrees * Math.PI) / 180;
  const short = Math.min(width, height);
  return short && Math.cos(angle) + (Math.sin(angle) * Math.max(width, height) + 2 * push) / short;
}

export class WallMotion {
  private bassHue = 0;
  private hueJump = 0;
  /** Raised by each beat to its strength. */
  private beat = 0;
  private blur = 0;
  private push = { x: 0, y: 0 };
  private glitchUntil = 0;
  private beatId = 0;
  private silence = 0;
  private movedAt = 0;

  /** `size` is the window's, and may change. */
  constructor(private readonly size: Readonly<Size>) {}

  /** `dim` is the darkness in per cent; `now` in milliseconds. */
  step(settings: Readonly<WallpaperSettings>, dim: number, now: number, heard: BeatReading): WallFrame {
    const seconds = Math.min(LONGEST_STEP, (now - this.movedAt) / 1000) || 0.016;
    this.movedAt = now;
    const { level, punch } = heard.ok ? heard : SILENT;
    if (heard.ok && heard.beatId !== this.beatId) {
      this.beatId = heard.beatId;
      this.strike(settings, heard.strength || 0.6, now);
    }
    this.fade(seconds * 60);
    const pulse = Math.max(this.beat, 0.7 * punch);
    const isGlitching = this.glitches(settings, now, seconds);
    return {
      transform: this.transform(settings, now / 1000, pulse, punch),
      filter: this.filter(settings, now / 1000, pulse, this.wander(settings, level, seconds)),
      dim: clamp(dim / 100 - 0.08 * pulse, 0, 0.85),
      isGlitching,
    };
  }

  private strike({ hueBeat, glitch, glitchBass }: WallpaperSettings, strength: number, now: number): void {
    const angle = 2 * Math.PI * random();
    this.beat = Math.max(this.beat, strength);
    this.blur = Math.max(this.blur, strength);
    this.push = { x: Math.cos(angle) * strength, y: Math.sin(angle) * strength };
    if (hueBeat) this.hueJump = 70 * strength;
    if (glitch && random() < glitchBass / 200) this.glitchUntil = now + 70 + 110 * random();
  }

  /** `frames` is the time in sixtieths of a second, so that it fades equally fast at every frame rate. */
  private fade(frames: number): void {
    const slow = 0.82 ** frames;
    this.beat *= slow;
    this.push.x *= slow;
    this.push.y *= slow;
    this.blur *= 0.78 ** frames;
    this.hueJump *= 0.9 ** frames;
  }

  /** The hue that the bass has turned so far. */
  private wander(
    { hueBass, hueBassStr, resetSilent }: WallpaperSettings,
    level: number,
    seconds: number,
  ): number {
    this.silence = level < 0.05 ? this.silence + seconds : 0;
    if (!hueBass) this.bassHue = 0;
    else this.bassHue += level ** 2 * (hueBassStr / 100) * 140 * seconds;
    if (resetSilent && this.silence > 1.5) this.bassHue *= 0.95 ** (60 * seconds);
    return this.bassHue;
  }

  private transform(settings: WallpaperSettings, time: number, pulse: number, punch: number): string {
    const { bounce, bounceStr, shake, shakeStr, wobble, wobbleStr, wobbleSpeed } = settings;
    const swing = wobble ? 0.3 * wobbleStr : 0;
    const sway = Math.sin(2 * Math.PI * time * (wobbleSpeed / 200) * 1.2) * swing;
    const reach = shake ? (shakeStr / 200) * 34 : 0;
    const shift = (push: number) => (push * reach + (random() - 0.5) * punch * reach * 0.35).toFixed(1);
    const turn = sway + this.push.x * reach * 0.04;
    // Larger than the window, so that the picture's edge never shows.
    const usual = 1.04 + reach / 900 + Math.abs(swing) / 60;
    const scale = Math.max(usual, coveringScale(this.size, Math.abs(swing) + 0.04 * reach, 1.25 * reach));
    const zoom = bounce ? pulse * (bounceStr / 100) * 0.07 : 0;
    return `translate3d(${shift(this.push.x)}px,${shift(this.push.y)}px,0) rotate(${turn.toFixed(2)}deg) scale(${(scale + zoom).toFixed(4)})`;
  }

  private filter(settings: WallpaperSettings, time: number, pulse: number, wandered: number): string {
    const { hue, hueRotate, hueDur, hilight, hilightStr, blurBeat, blurStr } = settings;
    const rotation = hueRotate && hueDur > 0 ? (time * 360) / Math.max(1, hueDur) : 0;
    const turned = (hue + rotation + wandered + this.hueJump) % 360;
    const light = 1 + (hilight ? (pulse * hilightStr) / 100 : 0);
    const blur = blurBeat ? this.blur * blurStr * 0.5 : 0;
    return [
      turned > 0.5 && `hue-rotate(${turned.toFixed(1)}deg)`,
      `brightness(${light.toFixed(3)})`,
      blur > 0.3 && `blur(${blur.toFixed(1)}px)`,
    ]
      .filter(Boolean)
      .join(' ');
  }

  private glitches({ glitch, glitchFreq }: WallpaperSettings, now: number, seconds: number): boolean {
    if (!glitch) return false;
    if (random() < (glitchFreq / 100) * 0.06 * seconds * 60) this.glitchUntil = now + 60 + 120 * random();
    return now < this.glitchUntil;
  }
}
