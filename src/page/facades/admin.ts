/** What the administrators' area offers the rest of the page, and everybody's announcements. */

/** A message to all users. */
export interface Announcement {
  id: number;
  level: 'info' | 'success' | 'warn' | 'maint';
  text: string;
  /** Unix seconds, or a date as text. */
  created: number | string;
  /** Null for one that stays until it is removed. */
  expires: number | string | null;
  created_by: string;
  active: boolean;
}

declare global {
  interface Window {
    KavoronAdmin?: {
      readonly isAdmin: boolean;
      refresh(): Promise<void>;
      /** Opens the settings on the administrators' page. */
      open(): void;
    };
    KavoronAnnounce?: { reload(): Promise<void> };
  }
}
