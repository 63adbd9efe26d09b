/** The season that administrators chose for everybody. */
import { openRoutes } from '../../routing';
import { keep, type World } from '../../world';

interface SeasonPreset {
  /** A season, or "auto" for the one of the calendar. */
  mode: string;
  /** In Unix seconds; null for a look that stays. */
  until: number | null;
  /** The administrator who has chosen it. */
  by?: string;
  at?: number;
}

export const seasonPreset = keep((_: World): SeasonPreset => ({ mode: 'auto', until: null }));

export const seasonRoutes = openRoutes({
  'GET /api/season': ({ world }) => ({ ...seasonPreset(world) }),
});
