/** All accounts of the server, as the administrators' area has loaded them last. */
import { outcomeOf, type ReplyRecord, type RequestOptions } from '../../core/request';
import { perUser } from '../../core/session';
import { createReading } from '../../core/turns';
import { api, isUnlocked } from '../administrators/admin-session';
import type { AdminDate } from './admin-formats';

export interface AdminUserRecord {
  id: number;
  name: string;
  email: string;
  is_admin: boolean;
  /** The rights of this account can't be given or taken here. */
  admin_fixed: boolean;
  banned: boolean;
  verified: boolean;
  created_at: AdminDate;
  last_login_at: AdminDate;
  last_ip: string;
  last_seen_at: AdminDate;
  /** The account was active, but the server got no real address. */
  last_seen_noip: boolean;
  /** Devices that are signed in. */
  sessions: number;
  download_count?: number;
  twofa: boolean;
}

export interface ListedAccount extends AdminUserRecord {
  /** What a search goes through, in small letters. */
  searched: string;
}

const accounts = perUser(() => ({ list: [] as readonly ListedAccount[] }));
export const allAccounts = () => accounts().list;
export const accountCount = () => accounts().list.length;

const listeners: (() => void)[] = [];
export function onAccountsChange(listener: () => void): void {
  listeners.push(listener);
}

/** What fails leaves the former list. */
export const loadAccounts = createReading(
  () => api<{ users: AdminUserRecord[] }>('/api/adminx/users'),
  ({ users = [] }) => {
    if (!isUnlocked()) return;
    accounts().list = users.map((user) => ({
      ...user,
      searched: `${user.name ?? ''}\n${user.email ?? ''}`.toLowerCase(),
    }));
    for (const listener of listeners) listener();
  },
);

/** Changes an account. Whether that is made, `isMade` tells by the account as it is now; one that is deleted is missing. */
export const changeAccount = (
  { id }: Pick<AdminUserRecord, 'id'>,
  path: string,
  options: RequestOptions,
  isMade: (account?: ListedAccount) => boolean | undefined,
): Promise<ReplyRecord> =>
  outcomeOf(api(path, options), async () => {
    const { ok } = await loadAccounts();
    return ok && isMade(allAccounts().find((account) => account.id === id)) === true;
  });

export function forgetAccounts(): void {
  accounts().list = [];
}

export const nameOf = ({ name, email }: Pick<AdminUserRecord, 'name' | 'email'>) => name || email;
