/** What the sign-in calls of modules that are still to come; the module that brings an entry takes its line along. */
declare module '../core/page' {
  interface PageOperations {
    loadHomeRecentRadio?(): Promise<void>;
  }
}

export {};
