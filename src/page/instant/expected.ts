/** What instant play replaces of modules that are still to come; the module that brings an entry takes its line along. */
declare module '../core/page' {
  interface PageOperations {
    downloadWholeAlbum?(): Promise<void>;
    downloadAlbumTrack?(index: number): Promise<void>;
  }
}

export {};
