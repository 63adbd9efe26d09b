/** Builds the activity that Discord shows, and hands it to the Discord app on this computer. */
import { setTimeout as wait } from 'node:timers/promises';
import type { DiscordActivityPayload } from '../../shared/records';
import { type DiscordConnection, logIn } from './discord-connection';

/** The program's logo among the pictures that its application has at Discord. */
const LOGO = 'kavoron_logo';
const LISTENING = 2;
/** A Discord that has just ended may be starting anew. */
const LOGIN_AGAIN_AFTER_MS = 3000;

export function buildActivity(payload: DiscordActivityPayload, serverAddress: string): object {
  const { state, startTimestamp, endTimestamp, artUrl } = payload;
  const details = payload.details || 'Kavoron';
  const button = buildButton(payload, serverAddress);
  return {
    type: LISTENING,
    details,
    ...(state && { state }),
    timestamps: {
      ...(startTimestamp && { start: startTimestamp }),
      ...(endTimestamp && { end: endTimestamp }),
    },
    assets: {
      large_image: isPublic(artUrl) ? artUrl : LOGO,
      large_text: details,
      small_image: LOGO,
      small_text: 'Kavoron',
    },
    instance: false,
    ...(button && { buttons: [button] }),
  };
}

function buildButton(
  { jamCode, listenUrl }: DiscordActivityPayload,
  serverAddress: string,
): object | undefined {
  // Discord drops a button with the program's own scheme; this page forwards to it.
  if (jamCode) return { label: 'Gemeinsam hören', url: `${serverAddress}/jam/${jamCode}` };
  return isPublic(listenUrl) ? { label: 'Auf Kavoron anhören', url: listenUrl } : undefined;
}

const isPublic = (address: string | undefined): address is string => address?.startsWith('https://') ?? false;

/** Whatever comes before Discord has accepted the login is dropped. */
export class DiscordPresence {
  /** Stays while a broken one is opened anew. */
  private connection: DiscordConnection | undefined;
  /** What Discord shows; without one, it clears what it has shown. */
  private activity: object | undefined;

  constructor(private readonly serverAddress: string) {}

  /**
   * Tried once, and once more whenever a connection that stood has broken: a Discord that starts later is found at the
   * program's next start.
   */
  async connect(applicationId: string): Promise<void> {
    try {
      const connection = await logIn(applicationId, (reason) => this.tellRefusal(reason));
      this.connection = connection;
      console.log('[Kavoron] Discord Rich Presence verbunden.');
      if (this.activity) this.sendActivity();
      void connection.closed.then(async () => {
        await wait(LOGIN_AGAIN_AFTER_MS);
        if (this.connection === connection) await this.connect(applicationId);
      });
    } catch {
      this.connection = undefined;
      console.log('[Kavoron] Discord nicht gefunden - Rich Presence bleibt aus.');
    }
  }

  show(payload: DiscordActivityPayload): void {
    if (!this.connection) return;
    this.activity = buildActivity(payload, this.serverAddress);
    this.sendActivity();
  }

  clear(): void {
    if (!this.activity) return;
    this.activity = undefined;
    this.sendActivity();
  }

  close(): void {
    this.connection?.close();
    this.connection = undefined;
  }

  private sendActivity(): void {
    this.connection?.send('SET_ACTIVITY', { pid: process.pid, activity: this.activity });
  }

  /** Nobody misses an activity that can't be cleared. */
  private tellRefusal(reason: unknown): void {
    if (this.activity) console.warn('[Kavoron] Discord-Presence-Update fehlgeschlagen:', reason);
  }
}
