/** The order that the votes give: the highest score first, of equal ones the one with more votes for it, then the older. */
interface Voted {
  score: number;
  up: number;
  added?: number;
}

export const byVotes = (one: Voted, other: Voted): number =>
  other.score - one.score || other.up - one.up || (one.added ?? 0) - (other.added ?? 0);
