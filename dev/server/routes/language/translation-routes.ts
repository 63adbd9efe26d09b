/** Languages that the server translates into, which takes it some seconds. */
import { openRoutes, Refusal } from '../../routing';
import { keep, type World } from '../../world';
import { swedish } from './swedish';

const TRANSLATING = 6000;
const DICTIONARIES: Readonly<Record<string, Readonly<Record<string, string>>>> = { sv: swedish };

/** When each language was asked for first. */
const begun = keep((_: World) => new Map<string, number>());

export const translationRoutes = openRoutes({
  'GET /api/i18n/languages': () => ({ auto: [{ code: 'sv', name: 'Svenska' }] }),

  'GET /api/i18n/dict/:code': ({ world, params: { code } }) => {
    // Object.hasOwn keeps out names that every object inherits: a code of 'constructor' would
    // otherwise find a function instead of a dictionary.
    const dictionary = Object.hasOwn(DICTIONARIES, code) && DICTIONARIES[code];
    if (!dictionary) throw new Refusal('Diese Sprache gibt es nicht', 404);
    // The first request starts the clock, and later ones write the same time back. No work runs in
    // between; progress is worked out from the clock alone.
    const since = begun(world).get(code) ?? Date.now();
    begun(world).set(code, since);
    // After 1500 ms this is 0.25. The cap makes it exactly 1 from 6000 ms on, which the test for
    // 'ready' needs.
    const share = Math.min(1, (Date.now() - since) / TRANSLATING);
    const entries = Object.entries(dictionary);
    return {
      dict: Object.fromEntries(entries.slice(0, Math.round(share * entries.length))),
      status: share === 1 ? 'ready' : 'working',
      progress: Math.round(100 * share),
    };
  },
});
