/** What the server knows of the songs that viewers wish for. */
import type { TrackName } from '../../../shared/records';

export interface SongRequest {
  id: number;
  /** Open ones come from `searching` over `loading` to `ready`, and then `accepted`; the others are done. */
  status:
    | ('searching' | 'loading' | 'ready' | 'accepted' | 'failed')
    | ('queued' | 'played' | 'rejected' | 'removed');
  platform: 'kick' | 'twitch' | 'test';
  viewer: string;
  /** Channel points that the viewer has paid. */
  points?: number;
  title?: string;
  artist?: string;
  /** What the viewer wrote. */
  query?: string;
  /** What the song is called where it was found. */
  source_title?: string;
  from_library?: boolean;
  /** Missing until the song is prepared. */
  filename?: TrackName;
  /** Seconds. */
  duration?: number;
  /** Unix seconds. */
  created: number;
  updated?: number;
  error?: string;
}

/** The rules of the bot that listens in the chats. */
export interface SongRequestSettings {
  open: boolean;
  kick_on: boolean;
  who: 'all' | 'subs' | 'vip' | 'mods';
  twitch_on: boolean;
  who_twitch: 'all' | 'followers' | 'subs' | 'vip' | 'mods';
  /** Requests by channel points. */
  points: boolean;
  points_title: string;
  points_cost: number;
  points_prompt: string;
  points_only: boolean;
  points_bypass: boolean;
  points_refund: boolean;
  max_per_user: number;
  cooldown_s: number;
  max_minutes: number;
  max_open: number;
  /** Begins every command in the chat. */
  prefix: string;
  allow_links: boolean;
  replies: boolean;
  announce: boolean;
  announce_where: 'origin' | 'all';
  reply_as: 'bot' | 'user';
  delete_rejected: boolean;
  blocklist: string[];
}

interface Channel {
  connected: boolean;
  name?: string;
  /** Hears the chat. */
  listening?: boolean;
  error?: string;
}

interface KickChannel extends Channel {
  slug?: string;
}

export interface TwitchChannel extends Channel {
  login?: string;
  /** The reward for channel points. */
  points?: { active?: boolean; error?: string };
}

export interface SongRequestState {
  /** Kick is set up on the server. */
  configured?: boolean;
  twitch_configured?: boolean;
  is_admin?: boolean;
  kick?: KickChannel | null;
  twitch?: TwitchChannel | null;
  /** The account with which the server itself answers in chats. */
  twitch_bot?: { name?: string } | null;
  settings: SongRequestSettings;
  requests: SongRequest[];
  history?: readonly SongRequest[];
  /** The overlay that the server hosts for the web player. Whoever knows the address can see it. */
  overlay_url?: string;
}
