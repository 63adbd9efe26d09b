/** A tab that shows what one of the server's routes reports. */
import type { ReplyRecord } from '../../core/request';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import { handleActions } from '../../ui/markup/actions';
import type { Markup } from '../../ui/markup/markup';
import { redrawParts } from '../../ui/markup/redraw';
import { api } from '../administrators/admin-session';
import { type Actions, type AdminTab, failure, loading } from './admin-parts';

interface Contents<Report> {
  /** One element each, so that what hasn't changed stays as it is. */
  draw(report: Partial<Report>): readonly (Markup | false)[];
  actions?: Actions;
}

interface ReportTab<Report> extends Pick<AdminTab, 'key' | 'label' | 'isLive'> {
  path: string;
  /**
   * What the tab says where the server doesn't know the route. With it the tab tells of any refusal; without it a refusal
   * leaves what was there, as a missing answer always does.
   */
  missing?: string;
  /** Above a refusal. */
  failed?: string;
  /** Until the first answer. */
  waiting?: string;
  /** Called once; `load` asks the server anew. */
  build(load: () => Promise<unknown>): Contents<Report>;
}

export const reportTab = <Report>({
  path,
  missing,
  failed,
  waiting,
  build,
  ...tab
}: ReportTab<Report>): AdminTab => ({
  ...tab,
  start(body) {
    let report: Partial<Report> | undefined;
    let refusal: Markup | undefined;
    const takesTurns = createTurns();

    async function load(): Promise<ReplyRecord> {
      const isCurrent = takesTurns();
      const reply = await api<Report>(path);
      if (!isCurrent()) return reply;
      const { ok, httpStatus, unanswered, error = t('Fehler') } = reply;
      if (ok) [report, refusal] = [reply, undefined];
      else if (missing && !unanswered) refusal = failure(httpStatus === 404 ? t(missing) : error, failed);
      else if (!report) refusal = failure(error);
      show();
      return reply;
    }
    const { draw, actions } = build(load);

    function show(): void {
      redrawParts(body, () => (refusal ? [refusal] : report ? draw(report) : [loading(waiting)]));
    }

    show();
    if (actions) handleActions(body, actions);
    return { load };
  },
});
