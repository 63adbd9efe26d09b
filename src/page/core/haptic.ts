/** A short vibration, on devices that can. */
export function haptic(milliseconds = 10): void {
  if ('vibrate' in navigator) navigator.vibrate(milliseconds || 10);
}
