/** How large and how good the picture of a broadcast is, and what connection it needs. */
import { withDecimalMark } from '../../core/text';

export type Quality = '480' | '720' | '1080';
export type Boost = 'normal' | 'hoch' | 'max';

/** What a DJ has chosen of it. */
export interface QualitySettings {
  quality: Quality;
  /** Pictures a second; 30 when absent. */
  fps?: '30' | '60';
  /** "normal" when absent. */
  boost?: Boost;
  /** Quality, pictures a second and boost follow the connection and the computer, unless this is false. */
  auto?: boolean;
  /** The low-level encoder in the picture worker, or the browser's recorder; "pro" when absent. */
  enc?: 'pro' | 'rec';
}

/** The picture's size in pixels, and the bits a second that it takes as a rule. */
const QUAL: Readonly<Record<Quality, { w: number; h: number; vbr: number }>> = {
  '480': { w: 854, h: 480, vbr: 2_500_000 },
  '720': { w: 1280, h: 720, vbr: 5_000_000 },
  '1080': { w: 1920, h: 1080, vbr: 8_000_000 },
};

const BOOST: Readonly<Record<Boost, number>> = { normal: 1, hoch: 1.5, max: 2.2 };

/** In bits a second. */
export const AUDIO_RATE = 320_000;

/** Settings come from storage, where an older or a newer version may have left anything. */
const rowOf = <Row>(table: Readonly<Record<string, Row>>, name: string | undefined): Row | undefined =>
  name !== undefined && Object.hasOwn(table, name) ? table[name] : undefined;

export const sizeOf = (quality: string) => rowOf(QUAL, quality) ?? QUAL['720'];

export const fpsSel = ({ fps }: Pick<QualitySettings, 'fps'>): 30 | 60 => (fps === '60' ? 60 : 30);

/** The bits a second of a quality's picture, with the other settings as they are. */
export function vbr(quality: string, settings: Pick<QualitySettings, 'fps' | 'boost'>): number {
  const factor = rowOf(BOOST, settings.boost) ?? 1;
  return Math.round(sizeOf(quality).vbr * factor * (fpsSel(settings) === 60 ? 1.5 : 1));
}

/** What the line to the server has to carry for it, in Mbit/s. */
export function need(quality: string, settings: Pick<QualitySettings, 'fps' | 'boost'>): number {
  return Math.round(((vbr(quality, settings) + 192_000) * 1.25) / 100_000) / 10;
}

/** A number of Mbit/s, such as "6,5". */
export const formatRate = (mbit: number): string => withDecimalMark(mbit.toFixed(1));
