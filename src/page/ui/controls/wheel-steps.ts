/** Where a wheel's notch is one turn, a touchpad sends many small ones: pixels, and milliseconds between two swipes. */
const NOTCH = 50;
const PAUSE = 150;

/** Answers whether a turn of the mouse wheel completes a step up or down. */
export function createWheelSteps(): (event: WheelEvent) => boolean {
  let turned = 0;
  let turnedAt = Number.NEGATIVE_INFINITY;
  return ({ deltaY, timeStamp }) => {
    if (deltaY === 0) return false;
    const begins = timeStamp - turnedAt > PAUSE;
    turnedAt = timeStamp;
    turned += deltaY;
    if (!begins && Math.abs(turned) < NOTCH) return false;
    turned = 0;
    return true;
  };
}
