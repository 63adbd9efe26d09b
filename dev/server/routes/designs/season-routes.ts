/** The season that administrators chose for everybody. */
import { openRoutes } from '../../routing';
import { keep, type World } from '../../world';

/** "auto" follows the calendar; `until` is in Unix seconds. */
export const seasonPreset = keep((_: World) => ({ mode: 'auto', until: null as number | null }));

export const seasonRoutes = openRoutes({
  'GET /api/season': ({ world }) => ({ ...seasonPreset(world) }),
});
