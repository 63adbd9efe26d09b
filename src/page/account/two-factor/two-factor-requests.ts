/** How the second factor's pages ask the server: whatever goes wrong, the answer says it to the user. */
import { page } from '../../core/page';
import { type Reply, RequestFailed } from '../../core/request';
import { t, tf } from '../../core/text';

export type Method = 'totp' | 'whatsapp' | 'email';

function reasonOf(status: number): string {
  if (status >= 502 && status <= 504) return 'Kavoron-Server läuft nicht oder startet gerade';
  return status >= 500 ? 'Fehler im Kavoron-Server' : 'unerwartete Antwort';
}

const problemOf = (status: number) =>
  status
    ? tf('Server nicht erreichbar (HTTP {0}: {1})', status, t(reasonOf(status)))
    : t('Keine Verbindung zum Server – Internet oder Server prüfen');

/** `signedIn` says whether the sign-in token goes along. */
export async function post<Fields>(path: string, body: object, signedIn: boolean): Promise<Reply<Fields>> {
  try {
    const reply = await page.request<Fields>(path, { json: body, ...(!signedIn && { token: null }) });
    const { ok, error, httpStatus = 0 } = reply;
    return ok || error || httpStatus < 500 ? reply : { ...reply, error: problemOf(httpStatus) };
  } catch (failure) {
    const status = failure instanceof RequestFailed ? failure.status : 0;
    return { ok: false, httpStatus: status, unanswered: true, error: problemOf(status) } as Reply<Fields>;
  }
}
