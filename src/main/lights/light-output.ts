/** The light show's way to stage lights: no output is built in yet, so searches find nothing. */
import { answer } from '../page-bridge';

export function startLightOutput(): void {
  answer('lichtArtnetFind', () => []);
}
