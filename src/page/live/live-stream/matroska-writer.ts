/**
 * Makes one Matroska stream of a broadcast's encoded pictures and sound, while it grows. Nothing in it depends on what
 * comes later, so that it can be sent in pieces, and it may stop anywhere.
 */
import { withParameterSets } from './h264-parameters';
import { box, cat, el, f64, id, str, sz, UNKNOWN, uint } from './matroska-elements';

export interface MkvOptions {
  /** Matroska's name of the pictures' codec, such as "V_MPEG4/ISO/AVC". */
  vcodec: string;
  /** The picture's size in pixels. */
  W: number;
  H: number;
  /** Pictures a second, where that is known. */
  fps?: number;
  /** Samples a second of the sound before it was encoded; 0 for a stream without sound. */
  rate: number;
  /** The sound's channels. */
  ch: number;
  /** Takes whole elements: cut between two calls, the stream stays readable. */
  out(bytes: Uint8Array<ArrayBuffer>): void;
}

const VIDEO = 1;
const AUDIO = 2;
const H264 = 'V_MPEG4/ISO/AVC';

/** In milliseconds. Blocks give their time within a cluster in 16 bits. */
const LONGEST_CLUSTER = 30_000;
const FURTHEST_SOUND = 32_000;

/** What Opus puts before the first sample, in samples of 48 kHz. */
const PRE_SKIP = 312;
const OPUS_RATE = 48_000;
const NANOSECONDS = 1e9;

export class MkvLive {
  /** The header is written. */
  private hdr = false;
  /** When the cluster began, in milliseconds of the stream. */
  private cl: number | undefined;
  /** When the first picture was made, in microseconds. */
  private t0 = 0;
  /** The codec's private data, as the header has it. */
  private vpriv: Uint8Array | undefined;
  /** The encoder that the header describes has been replaced. */
  private outgrewHeader = false;

  /** `rate` and `ch` may change until the header is written. */
  constructor(readonly options: MkvOptions) {}

  get isOpen(): boolean {
    return this.hdr;
  }

  /** Says whether the picture was written: the stream begins with the first that needs no other. */
  video(data: Uint8Array, key: boolean, tsUs: number, vpriv?: Uint8Array): boolean {
    if (!this.hdr) {
      if (!key) return false;
      this.header(vpriv);
      this.t0 = tsUs;
    }
    const ms = Math.max(0, this.timeOf(tsUs));
    if (key || this.cl === undefined || ms - this.cl > LONGEST_CLUSTER) this.cluster(ms);
    this.block(VIDEO, ms, key, key ? this.decodable(data, vpriv) : data);
    return true;
  }

  /** Says whether the sound was written: it begins with the first picture. */
  audio(data: Uint8Array, tsUs: number): boolean {
    if (!this.hdr || this.cl === undefined) return false;
    const ms = this.timeOf(tsUs);
    if (ms < 0 || ms - this.cl < -FURTHEST_SOUND) return false;
    if (ms - this.cl > FURTHEST_SOUND) this.cluster(ms);
    this.block(AUDIO, ms, true, data);
    return true;
  }

  private timeOf(tsUs: number): number {
    return Math.round((tsUs - this.t0) / 1000);
  }

  /** An encoder that took over from a failed one has parameters of its own, which the header can't name any more. */
  private decodable(data: Uint8Array, vpriv: Uint8Array | undefined): Uint8Array {
    if (this.options.vcodec !== H264 || !vpriv || !this.vpriv) return data;
    this.outgrewHeader ||= !isSame(vpriv, this.vpriv);
    return this.outgrewHeader ? withParameterSets(data, vpriv) : data;
  }

  private header(vpriv: Uint8Array | undefined): void {
    const { vcodec, W, H, fps, rate, ch, out } = this.options;
    this.hdr = true;
    this.vpriv = vpriv;
    const ebml = box(
      0x1a45dfa3,
      el(0x4286, uint(1)), // EBMLVersion
      el(0x42f7, uint(1)), // EBMLReadVersion
      el(0x42f2, uint(4)), // EBMLMaxIDLength
      el(0x42f3, uint(8)), // EBMLMaxSizeLength
      el(0x4282, str('matroska')), // DocType
      el(0x4287, uint(4)), // DocTypeVersion
      el(0x4285, uint(2)), // DocTypeReadVersion
    );
    const info = box(
      0x1549a966,
      el(0x2ad7b1, uint(1_000_000)), // TimestampScale: milliseconds
      el(0x4d80, str('Kavoron')), // MuxingApp
      el(0x5741, str('Kavoron On Air')), // WritingApp
    );
    const video = box(
      0xae,
      ...trackStart(VIDEO, vcodec),
      vpriv ? el(0x63a2, vpriv) : cat(), // CodecPrivate
      fps ? el(0x23e383, uint(Math.round(NANOSECONDS / fps))) : cat(), // DefaultDuration
      box(0xe0, el(0xb0, uint(W)), el(0xba, uint(H))), // Video: PixelWidth, PixelHeight
    );
    const audio = () =>
      box(
        0xae,
        ...trackStart(AUDIO, 'A_OPUS'),
        el(0x63a2, this.opusHead()), // CodecPrivate
        el(0x56aa, uint((PRE_SKIP * NANOSECONDS) / OPUS_RATE)), // CodecDelay
        el(0x56bb, uint(80_000_000)), // SeekPreRoll
        box(0xe1, el(0xb5, f64(OPUS_RATE)), el(0x9f, uint(ch))), // Audio: SamplingFrequency, Channels
      );
    const tracks = box(0x1654ae6b, video, rate ? audio() : cat());
    out(cat(ebml, id(0x18538067), UNKNOWN, info, tracks));
  }

  private opusHead(): Uint8Array {
    const { rate, ch } = this.options;
    const head = cat(str('OpusHead'), new Uint8Array(11));
    const view = new DataView(head.buffer);
    view.setUint8(8, 1);
    view.setUint8(9, ch);
    view.setUint16(10, PRE_SKIP, true);
    view.setUint32(12, rate, true);
    return head;
  }

  private cluster(ms: number): void {
    this.cl = ms;
    this.options.out(cat(id(0x1f43b675), UNKNOWN, el(0xe7, uint(ms))));
  }

  private block(track: number, ms: number, key: boolean, data: Uint8Array): void {
    const start = new DataView(new ArrayBuffer(4));
    start.setUint8(0, 0x80 | track);
    start.setInt16(1, ms - (this.cl ?? 0));
    start.setUint8(3, key ? 0x80 : 0);
    // Put together in one step, since pictures are large.
    this.options.out(cat(id(0xa3), sz(4 + data.length), new Uint8Array(start.buffer), data));
  }
}

/** What both tracks' entries begin with. */
const trackStart = (number: number, codec: string): Uint8Array[] => [
  el(0xd7, uint(number)), // TrackNumber
  el(0x73c5, uint(number)), // TrackUID
  el(0x83, uint(number)), // TrackType: 1 is video, 2 is audio
  el(0x9c, uint(0)), // FlagLacing
  el(0x86, str(codec)), // CodecID
];

const isSame = (one: Uint8Array, other: Uint8Array): boolean =>
  one.length === other.length && one.every((byte, index) => byte === other[index]);
