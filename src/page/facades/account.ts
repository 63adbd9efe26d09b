/** What the account's pages offer the rest of the page. */
declare global {
  interface Window {
    /** Takes playlists and likes over from other services; `text` is a link or a list of titles. */
    KavoronImport?: { open(options?: { text?: string }): void };
  }
}

export {};
