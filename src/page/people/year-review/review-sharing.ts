/** The link by which others see the user's year, and its end. */
import { page } from '../../core/page';
import { API_BASE, serverModule } from '../../core/request';
import { t } from '../../core/text';
import { copy } from '../../ui/controls/clipboard';
import { complain } from '../shared-lists/list-requests';
import type { YearReview } from './review-record';

const timeLimit = 15_000;
const request = serverModule('kavoron_gemeinsam', { unreadable: 'Serverfehler' });

export const askForReview = (year: number) =>
  request<{ wrapped: Partial<YearReview> }>(`/api/wrapped?year=${year}`, { timeLimit });

async function handOver(link: string): Promise<void> {
  if (await copy(link)) page.showToast(t('Link kopiert – einfach einfügen und teilen'));
  else await page.showPromptText(t('Dein Link:'), link);
}

/** Copies the link; a second time it is known. */
export async function share(review: Partial<YearReview>): Promise<void> {
  if (!review.share_url) {
    const json = { year: review.year };
    const reply = await request<{ path: string }>('/api/wrapped/share', { json, timeLimit });
    if (!reply.ok || !reply.path) return complain(reply);
    review.share_url = reply.path;
  }
  await handOver(`${API_BASE}/${review.share_url.replace(/^\/+/, '')}`);
}

/** Says whether nobody can see it any more. */
export async function endSharing(review: Partial<YearReview>): Promise<boolean> {
  const reply = await request('/api/wrapped/unshare', { json: {}, timeLimit });
  if (!reply.ok) {
    complain(reply);
    return false;
  }
  review.share_url = null;
  page.showToast(t('Teilen beendet'));
  return true;
}
