/** The user's year in music, as the server sums it up; an older one may leave out any of it. */
export interface YearReview {
  year: number;
  /** The year isn't over yet. */
  partial: boolean;
  name: string;
  /** 0 when nothing was heard. */
  plays: number;
  minutes: number;
  hours: number;
  /** The same in days without a break. */
  days_equiv: number;
  unique_artists: number;
  /** Most heard first. */
  top_artists: readonly { artist: string; plays: number; minutes: number }[];
  top_tracks: readonly { title: string; artist: string; plays: number }[];
  /** What kind of listener the user is; German texts. */
  persona: { icon: string; title: string; text: string };
  /** Minutes, from January on. */
  months: readonly number[];
  top_month: string;
  top_month_minutes: number;
  streak_days: number;
  active_days: number;
  top_day?: { date: string; minutes: number };
  first_track?: { title: string };
  level: number;
  quests: number;
  downloads: number;
  onair_minutes: number;
  friends: number;
  chat_messages: number;
  uploads: number;
  /** The place among the server's listeners, in per cent; 0 for none. */
  rank_pct: number;
  /** The path of the link by which others see it, while it is shared. */
  share_url: string | null;
}
