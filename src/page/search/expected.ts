/** What the search asks of modules that are still to come; the module that brings an entry takes its line along. */
declare module '../core/page' {
  interface PageOperations {
    openAlbumPanel?(id: string | number): void;
    openArtistPage?(name: string, id: string | number): void;
  }
}

export {};
