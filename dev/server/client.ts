/** Asks a practice server as a signed-in client would; for tests. */

import type { PracticeServer } from './server';

export class Client {
  private headers: Record<string, string> = {};

  constructor(private readonly server: PracticeServer) {}

  /** Signs in without the sign-in route, so that its faults don't matter. */
  static as(server: PracticeServer, name: string): Client {
    const account = server.world.account(name);
    if (!account) throw new Error(`No account ${name}`);
    const client = new Client(server);
    client.headers = { Authorization: `Bearer ${server.world.signIn(account)}` };
    return client;
  }

  request(path: string, options: RequestInit = {}): Promise<Response> {
    return fetch(this.server.address + path, {
      ...options,
      headers: { ...this.headers, ...options.headers },
    });
  }

  async get(path: string) {
    return (await this.request(path)).json();
  }

  async post(path: string, body: object = {}) {
    const headers = { 'Content-Type': 'application/json' };
    return (await this.request(path, { method: 'POST', headers, body: JSON.stringify(body) })).json();
  }
}
