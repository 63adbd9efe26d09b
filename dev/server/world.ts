/** Everything that a running practice server remembers. It lives in memory and is gone with the server. */

import { randomBytes } from 'node:crypto';
import { Account, startingAccounts } from './accounts';

export interface Mail {
  to: string;
  subject: string;
  /** Where the mail's button leads, on this server. */
  path: string;
}

export class World {
  readonly accounts: Account[];
  /** What the server would have sent; the practice page shows it. */
  readonly mails: Mail[] = [];
  private readonly sessions = new Map<string, Account>();

  constructor(accountNames?: readonly string[]) {
    this.accounts = startingAccounts(accountNames);
  }

  /** Finds an account by id, by address, or by the part of the address before the @. */
  account(key: number | string): Account | undefined {
    const wanted = String(key).toLowerCase();
    return this.accounts.find(
      ({ id, email }) => String(id) === wanted || email === wanted || email === `${wanted}@example.org`,
    );
  }

  addAccount(name: string, email: string, password: string): Account {
    const id = Math.max(100, ...this.accounts.map((account) => account.id)) + 1;
    const account = new Account(id, name, email.toLowerCase(), password);
    this.accounts.push(account);
    return account;
  }

  /** Signs the account in and gives the new token. */
  signIn(account: Account): string {
    const token = randomBytes(24).toString('base64url');
    this.sessions.set(token, account);
    return token;
  }

  /** Whose token it is; who asks with it is there. */
  signedIn(token: string): Account | undefined {
    const account = this.sessions.get(token);
    if (account) account.seenAt = Date.now();
    return account;
  }

  /** The tokens by which programs are signed in to the account. */
  sessionsOf(account: Account): string[] {
    return [...this.sessions].filter(([, owner]) => owner === account).map(([token]) => token);
  }

  signOut(token: string): void {
    this.sessions.delete(token);
  }
}

/**
 * Data that one subsystem's routes keep for each account, or for the whole world: made when first asked for.
 * `const favourites = keep((account: Account) => new Set<string>())`, then `favourites(account)`.
 */
export function keep<Owner extends object, Data>(make: (owner: Owner) => Data): (owner: Owner) => Data {
  const kept = new WeakMap<Owner, { data: Data }>();
  return (owner) => {
    const found = kept.get(owner) ?? { data: make(owner) };
    kept.set(owner, found);
    return found.data;
  };
}
