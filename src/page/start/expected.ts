/** What start, frame and hosts call of modules that are still to come; the module that brings an entry takes its line along. */
declare module '../core/page' {
  interface PageOperations {
    /** Shows how far the running download is, and stops `pollTimer` when it has ended. */
    pollDownloadState?(): Promise<void>;
  }
}

export {};
