/** The server connection and the account. */
import { page } from '../core/page';
import type { Reply } from '../core/request';
import { type AuthUser, authToken, storeToken } from '../core/session';
import { answer } from './replies';

export interface DownloadServerRecord {
  id: string;
  name: string;
  online: boolean;
  avg_seconds_per_song: number;
  speed_mbps: number;
}

export const signInOperations = {
  serverInfo: () => answer({ connected: true }),
  /** Only phone apps choose their server. */
  setServer: (_ip: string, _port: string | number) => answer({}),
  getServerConfig: () => answer({ ip: '', port: '7432' }),
  getSubservers: () => page.request<{ servers: DownloadServerRecord[] }>('/api/subservers'),

  authRegister: (name: string, email: string, password: string) =>
    page.request('/api/auth/register', { json: { name, email, password }, token: null }),

  async authLogin(email: string, password: string): Promise<Reply<{ user: AuthUser }>> {
    const reply = await page.request<{ user: AuthUser; token: string }>('/api/auth/login', {
      json: { email, password },
      token: null,
    });
    if (reply.ok) storeToken(reply.token ?? null);
    return reply;
  },

  async authLogout() {
    const token = authToken();
    storeToken(null);
    // Signed out is signed out, whenever the server hears of it, and whether it does at all.
    page.request('/api/auth/logout', { method: 'POST', token }).catch(() => undefined);
    return answer({});
  },

  async authMe(): Promise<Reply<{ user: AuthUser }>> {
    if (!authToken()) return { ok: false, error: 'Nicht angemeldet' };
    return page.request('/api/auth/me', { timeLimit: 15_000 });
  },

  authForgotPassword: (email: string) =>
    page.request('/api/auth/forgot-password', { json: { email }, token: null }),
};
