/**
 * Puts an element into a box to which several features add theirs: behind those of lower places, whichever came first.
 * The box's own markup names places as `data-place="50"`; what has none stays in front.
 */
export function putInPlace(box: HTMLElement, element: HTMLElement, place: number): void {
  element.dataset['place'] = String(place);
  const placeOf = (other: Element) => Number(other.getAttribute('data-place') ?? Number.NEGATIVE_INFINITY);
  const next = [...box.children].find((other) => placeOf(other) > place);
  box.insertBefore(element, next ?? null);
}
