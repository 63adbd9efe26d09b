/** Shows in the user's Discord profile what plays, as the pages report it. */
import { app } from 'electron';
import { settings } from '../main-settings';
import { hear } from '../page-bridge';
import { DiscordPresence } from './discord-activity';

const PLACEHOLDER_ID = 'DEINE_DISCORD_APPLICATION_ID';

let presence: DiscordPresence | undefined;

export function startDiscordPresence(): void {
  hear('updateDiscordActivity', ([payload]) => presence?.show(payload));
  hear('clearDiscordActivity', () => presence?.clear());

  const { discordApplicationId: id, serverAddress } = settings;
  if (!id || id === PLACEHOLDER_ID) {
    console.log('[Kavoron] Discord Rich Presence deaktiviert (keine Application ID eingetragen).');
    return;
  }
  // Discord opens a game by this scheme.
  app.setAsDefaultProtocolClient(`discord-${id}`);
  presence = new DiscordPresence(serverAddress);
  presence.connect(id);
}

export function stopDiscordPresence(): void {
  presence?.close();
}
