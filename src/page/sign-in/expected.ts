/** What the sign-in calls of modules that are still to come; the module that brings an entry takes its line along. */
declare module '../core/page' {
  interface PageOperations {
    loadHomeRecommendations?(): Promise<void>;
    loadHomeRecent?(): Promise<void>;
    loadHomeRecentRadio?(): Promise<void>;
    loadHomeMore?(): Promise<void>;
    loadHomePlaylists?(): Promise<void>;
  }
}

export {};
