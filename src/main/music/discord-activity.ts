/** Builds the activity that Discord shows, and hands it to the Discord app on this computer. */
import type { Client } from '@xhayper/discord-rpc';
import type { DiscordActivityPayload } from '../../shared/records';

/** The program's logo among the pictures that its application has at Discord. */
const LOGO = 'kavoron_logo';
const LISTENING = 2;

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
  #client: Client | undefined;

  constructor(private readonly serverAddress: string) {}

  /** Tried once: a Discord that starts later is found at the program's next start. */
  async connect(applicationId: string): Promise<void> {
    try {
      // Loaded only by those who use it.
      const { Client, IPC } = await import('@xhayper/discord-rpc');
      const client = new Client({ clientId: applicationId });
      await client.login();
      this.#client = client;
      // The package doesn't notice when Discord ends, and leaves the socket's failure to the whole process.
      const socket = client.transport instanceof IPC.IPCTransport ? client.transport['socket'] : undefined;
      socket
        ?.on('error', () => {})
        .on('close', () => {
          this.#client = undefined;
        });
      console.log('[Kavoron] Discord Rich Presence verbunden.');
    } catch {
      console.log('[Kavoron] Discord nicht gefunden - Rich Presence bleibt aus.');
    }
  }

  async show(payload: DiscordActivityPayload): Promise<void> {
    try {
      await this.#setActivity(buildActivity(payload, this.serverAddress));
    } catch (failure) {
      console.warn('[Kavoron] Discord-Presence-Update fehlgeschlagen:', failure);
    }
  }

  async clear(): Promise<void> {
    await this.#setActivity().catch(() => {});
  }

  async close(): Promise<void> {
    await this.#client?.destroy().catch(() => {});
  }

  /** Without an activity, Discord clears the one it shows. */
  async #setActivity(activity?: object): Promise<void> {
    await this.#client?.request('SET_ACTIVITY', { pid: process.pid, activity });
  }
}
