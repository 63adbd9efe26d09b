/** What the translator offers the rest of the page. */
declare global {
  interface Window {
    KavoronI18n?: { t(german: string): string };
  }
}

export {};
