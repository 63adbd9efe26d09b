/** Finds a model among the user's own, the general templates and the database. */
import { t } from '../../core/text';
import type { FixtureProfile } from '../../facades/lights';
import { lights } from './studio-state';

/** More would take longer to draw than to type on. */
const MOST_FROM_DATABASE = 80;

export const modelName = ({ m, n }: FixtureProfile): string => (m ? `${m} ${n}` : t(n));

export type ModelGroup = 'own' | 'general' | 'fromDatabase';

interface FoundModels extends Readonly<Record<ModelGroup, readonly FixtureProfile[]>> {
  isSearch: boolean;
}

/** Models that hold every word somewhere. The database is only searched, never listed. */
export function findModels(search: string, database: readonly FixtureProfile[]): FoundModels {
  const words = search.toLowerCase().split(/\s+/).filter(Boolean);
  const { cfg, GEN, KINDS } = lights();
  const fits = ({ m = '', n, k }: FixtureProfile): boolean => {
    const text = `${m} ${n} ${t(n)} ${t(KINDS[k] ?? '')}`.toLowerCase();
    return words.every((word) => text.includes(word));
  };
  return {
    isSearch: words.length > 0,
    own: cfg.imported.filter(fits),
    general: GEN.filter(fits),
    fromDatabase: words.length > 0 ? database.filter(fits).slice(0, MOST_FROM_DATABASE) : [],
  };
}
