/**
 * The songs of an album as they have been put in order. The form can't offer those that are still being converted or have
 * failed; they keep their places, or they would fall out of the album.
 */
export function albumOrder(
  chosen: readonly string[],
  before: readonly string[],
  offered: readonly string[],
): string[] {
  const order = [...chosen];
  for (const [place, id] of before.entries()) if (!offered.includes(id)) order.splice(place, 0, id);
  return order;
}
