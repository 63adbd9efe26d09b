/** How well a broadcast gets through to the server, and what its DJ is told of that. */
import { t, tf, withDecimalMark } from '../../../core/text';
import type { IngestReply } from '../../live-stream/piece-upload';
import { formatRate } from '../../live-stream/stream-quality';

const TOO_SLOW = 'Dein Upload ist zu langsam – stell eine kleinere Qualität ein.';
const GAP = 'Verbindung wackelt – ein paar Sekunden fehlen.';
const SERVER_TOO_SLOW =
  'Der Kavoron-Server schafft das Umrechnen nicht in Echtzeit – stell 720p oder 480p ein.';

/** In milliseconds; a warning shall be read. */
const WARNING_STAYS = 4000;
/** In milliseconds: the rate is an average over so long, or up to twice that. */
const WINDOW = 10_000;
/** In seconds, for the oldest piece that waits. */
const NOTICEABLE_LAG = 1.5;
const LONGEST_LAG = 5;
/** Milliseconds that the page spends on a tick of its clock. */
const BUSY = 25;

const smooth = (former: number | undefined, value: number, share: number) =>
  former === undefined ? value : (1 - share) * former + share * value;

/** How the pictures are made: by what, so many a second, and how many had to be left out. */
interface PictureHealth {
  label: string;
  fps: number;
  drops: number;
  /** Milliseconds that the page spends on a tick of its clock. */
  busy: number;
}

export class BroadcastHealth {
  warning = '';
  private warnedAt = Number.NEGATIVE_INFINITY;
  private bytes = 0;
  private countedSince = performance.now();
  /** Milliseconds that a request takes, and that the server takes to read it. */
  private ms: number | undefined;
  private read: number | undefined;
  private speed: number | undefined;
  private copy = false;
  private lag = 0;
  private slowChecks = 0;

  arrived(bytes: number, ms: number, { speed, copy, read_ms: read }: Partial<IngestReply>): void {
    this.bytes += bytes;
    this.ms = smooth(this.ms, ms, 0.2);
    if (typeof speed === 'number') this.speed = speed;
    this.copy = copy === true;
    if (typeof read === 'number') this.read = smooth(this.read, read, 0.3);
  }

  lost(): void {
    this.warn(GAP);
  }

  waits(lag: number): void {
    this.lag = lag;
    const warning = lag > LONGEST_LAG ? TOO_SLOW : '';
    if (warning === this.warning || performance.now() - this.warnedAt < WARNING_STAYS) return;
    this.warn(warning);
  }

  private warn(text: string): void {
    this.warning = text;
    this.warnedAt = text ? performance.now() : Number.NEGATIVE_INFINITY;
  }

  /** Twice a second: looks whether the server keeps up, and says how things stand. */
  check({ label, fps, drops, busy }: PictureHealth): string {
    const now = performance.now();
    const { ms = 0, read, speed, copy, lag } = this;
    if (speed && speed < 0.92 && lag < 2 && !copy && ++this.slowChecks === 6) this.warn(SERVER_TOO_SLOW);

    const passed = Math.max(1000, now - this.countedSince);
    const net = read === undefined ? '' : ` (${t('davon Netz')} ${Math.round(read)} ms)`;
    const facts = [
      tf('↑ {0} Mbit/s', formatRate((this.bytes * 8) / 1000 / passed)),
      `${Math.round(ms)} ms${net}`,
      speed && tf('Server {0}×{1}', withDecimalMark(speed.toFixed(2)), copy ? '' : ` ${t('(rechnet um)')}`),
      lag > NOTICEABLE_LAG && `${t('Rückstand')} ${Math.round(lag)} s`,
      `${t(label)} ${Math.round(fps)} fps${drops > 0 ? ` (${drops} ${t('ausgelassen')})` : ''}`,
      busy > BUSY && `${t('App ausgelastet')} ${Math.round(busy)} ms`,
    ];
    if (passed > 2 * WINDOW) {
      this.bytes *= WINDOW / passed;
      this.countedSince = now - WINDOW;
    }
    return facts.filter(Boolean).join(' · ');
  }
}
