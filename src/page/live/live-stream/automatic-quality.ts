/** Chooses the best picture that the line to the server and this computer can carry. */
import { assign } from '../../../shared/assign';
import { page } from '../../core/page';
import { t, tf } from '../../core/text';
import type { BroadcastDesk } from './broadcast-desk';
import { netTest } from './connection-test';
import { encOk, threads } from './encoder-choice';
import { type Boost, formatRate, type Quality, vbr } from './stream-quality';

interface QualityPick {
  quality: Quality;
  fps: '30' | '60';
  boost: Boost;
}

interface Means {
  /** What the line carries, in Mbit/s. */
  mbit: number;
  /** What the processor does at once. */
  threads: number;
  /** The graphics card encodes 60 pictures of that size a second. */
  hw1080: boolean;
  hw720: boolean;
}

const PICTURES = [
  ['1080', '60'],
  ['1080', '30'],
  ['720', '60'],
  ['720', '30'],
  ['480', '30'],
] as const;
const BOOSTS: readonly Boost[] = ['max', 'hoch', 'normal'];
const LEAST: QualityPick = { quality: '480', fps: '30', boost: 'normal' };

/** Viewers on phones get no more, in bits a second. */
const MOST_FOR_VIEWERS = 18_000_000;
/** What of the line a broadcast may take; the rest is for everything else. */
const SHARE = 0.8;
/** Assumed when the connection couldn't be tested, in Mbit/s. */
const USUAL_SPEED = 10;

function canEncode({ quality, fps }: Pick<QualityPick, 'quality' | 'fps'>, means: Means): boolean {
  const hasHardware = quality === '1080' ? means.hw1080 : means.hw720;
  if (fps === '60' && !hasHardware && means.threads < 12) return false;
  return quality !== '1080' || hasHardware || means.threads >= 6;
}

export function bestPicture(means: Means): QualityPick {
  for (const [quality, fps] of PICTURES) {
    if (!canEncode({ quality, fps }, means)) continue;
    for (const boost of BOOSTS) {
      const rate = vbr(quality, { fps, boost });
      const needed = ((rate + 192_000) * 1.3) / 1_000_000;
      if (rate <= MOST_FOR_VIEWERS && needed <= SHARE * means.mbit) return { quality, fps, boost };
    }
  }
  return LEAST;
}

async function tune(desk: BroadcastDesk): Promise<{ pick: QualityPick; info: string } | undefined> {
  desk.showAutoInfo(t('wird ermittelt …'));
  const connection = await netTest(desk, false, 2);
  const hw1080 = await encOk(1920, 1080, 60);
  const hw720 = hw1080 || (await encOk(1280, 720, 60));
  // Meanwhile the DJ may have chosen by hand, or have gone live with what was set.
  if (desk.cfg.auto === false || desk.isLive()) {
    desk.showAutoInfo('');
    return undefined;
  }
  const pick = bestPicture({ mbit: connection?.mbit ?? USUAL_SPEED, threads: threads(), hw1080, hw720 });
  assign(desk.cfg, pick);
  desk.applyQuality();
  const rate = formatRate(vbr(pick.quality, pick) / 1_000_000);
  const facts = [`${pick.quality}p`, `${pick.fps} fps`, `${rate} Mbit/s`, hw720 && t('Grafikkarte')];
  const info = facts.filter(Boolean).join(' · ');
  desk.showAutoInfo(info);
  return { pick, info };
}

let running: ReturnType<typeof tune> | undefined;

/**
 * Sets what fits best, and with `show` tells the user. Not while live; who calls while it runs gets the same result, so
 * that nobody goes live with settings that are about to change.
 */
export async function autoTune(desk: BroadcastDesk, show: boolean): Promise<QualityPick | undefined> {
  if (desk.isLive()) return undefined;
  running ??= tune(desk).finally(() => {
    running = undefined;
  });
  const tuned = await running;
  if (show && tuned) page.showToast(tf('Automatisch eingestellt: {0}', tuned.info));
  return tuned?.pick;
}
