/** A tab that shows what one of the server's routes reports. */
import { t } from '../../core/text';
import { handleActions } from '../../ui/markup/actions';
import type { Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { api } from '../administrators/admin-session';
import { type Actions, type AdminTab, failure, loading } from './admin-parts';

interface Contents<Report> {
  draw(report: Partial<Report>): Markup;
  actions?: Actions;
}

interface ReportTab<Report> extends Pick<AdminTab, 'key' | 'label' | 'isLive'> {
  path: string;
  /**
   * What the tab says where the server doesn't know the route. With it the tab tells of any failure; without it a failure
   * leaves what was there.
   */
  missing?: string;
  /** Above a failure. */
  failed?: string;
  /** Called once; `load` asks the server anew. */
  build(load: () => Promise<void>): Contents<Report>;
}

export const reportTab = <Report>({ path, missing, failed, build, ...tab }: ReportTab<Report>): AdminTab => ({
  ...tab,
  start(body) {
    let report: Partial<Report> | undefined;
    let error = '';

    async function load(): Promise<void> {
      const reply = await api<Report>(path);
      if (reply.ok) [report, error] = [reply, ''];
      else if (missing) error = reply.httpStatus === 404 ? t(missing) : reply.error || t('Fehler');
      show();
    }
    const { draw, actions } = build(load);

    function show(): void {
      if (error) redraw(body, failure(error, failed));
      else redraw(body, report ? draw(report) : loading());
    }

    show();
    if (actions) handleActions(body, actions);
    return { load };
  },
});
