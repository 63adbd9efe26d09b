/** How an account shows itself to others. */

import type { Flair } from '../../../src/page/facades/people';
import type { Account } from '../accounts';
import { keep } from '../world';

interface Persona {
  /** The path of the picture on the server. */
  avatar: string | null;
  /** What stands behind the name. */
  flair: Flair | null;
}

export const personaOf = keep((_: Account): Persona => ({ avatar: null, flair: null }));
