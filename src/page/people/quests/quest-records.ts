/** What the server tells of the quests. */
import type { QuestFrame } from '../../facades/people';

export interface QuestStanding {
  level: number;
  /** Within the level: from 0 to 1, and in XP of those that it needs. */
  progress: number;
  into: number;
  need: number;
  /** All there ever were. */
  xp: number;
  /** Days in a row. */
  streak: number;
  quests_done: number;
  /** The frame that shows now, and whether the server picks the best one. */
  frame: QuestFrame | null;
  frame_auto: boolean;
  frames: readonly FrameEntry[];
}

export interface FrameEntry {
  id: QuestFrame;
  name: string;
  /** From which it is to be had. */
  level: number;
  unlocked: boolean;
}

export interface QuestCompletion {
  /** Tells one from another. */
  key: string;
  /** An emoji. */
  icon: string;
  name: string;
  xp: number;
}

export interface QuestEntry {
  /** An emoji. */
  icon: string;
  name: string;
  desc: string;
  /** The description with "{g}" in the goal's place. */
  tpl?: string;
  /** In the quest's own unit, perhaps with fractions. */
  goal: number;
  have: number;
  /** From 0 to 1. */
  progress: number;
  xp: number;
  /** Whether it is done, and its XP are counted. */
  claimed: boolean;
}

export interface QuestPeriod {
  /** Unix seconds. */
  ends_at: number;
  quests: readonly QuestEntry[];
  /** For all quests of the period. */
  bonus: { claimed: boolean; xp: number };
}

export interface QuestsResponse {
  me: QuestStanding;
  recent: readonly QuestCompletion[];
  daily: QuestPeriod;
  weekly: QuestPeriod;
  /** Older servers have none. */
  monthly?: QuestPeriod;
}
