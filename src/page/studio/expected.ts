/** What the studio asks of modules that are still to come; the module that brings an entry takes its line along. */

declare global {
  interface Window {
    /** Playlists that friends share, with a player of their own. */
    KavoronGemeinsam?: { pause(): void };
  }
}

export {};
