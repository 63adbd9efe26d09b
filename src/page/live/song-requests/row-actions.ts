/** What the streamer decides about a single request. */
import { page } from '../../core/page';
import { route } from '../../core/request';
import { t } from '../../core/text';
import { loadRequests } from './request-loading';
import { askStream, songRequests, tellRequestsChange } from './request-state';

export type RowAction = 'next' | 'end' | 'reject' | 'retry';

async function ask(id: number, action: RowAction): Promise<void> {
  if (action === 'retry') {
    await askStream(route`/api/stream/requests/${id}/retry`, { json: {} });
  } else if (action === 'reject') {
    const { ok, error } = await askStream(route`/api/stream/requests/${id}/reject`, {
      json: { notify: true },
    });
    if (!ok) page.showToast(error ?? t('Ablehnen fehlgeschlagen'));
  } else {
    songRequests().places.set(id, action);
    const { ok, error, ready } = await askStream<{ ready: boolean }>(
      route`/api/stream/requests/${id}/accept`,
      { json: { mode: action } },
    );
    if (!ok) page.showToast(error ?? t('Annehmen fehlgeschlagen'));
    else if (!ready) page.showToast(t('Angenommen – kommt automatisch, sobald der Song geladen ist'));
  }
}

export async function act(id: number, action: RowAction): Promise<void> {
  const { busy, found } = songRequests();
  if (busy.has(id) || !found?.requests.some((request) => request.id === id)) return;
  busy.add(id);
  tellRequestsChange();
  await ask(id, action);
  busy.delete(id);
  await loadRequests();
}
