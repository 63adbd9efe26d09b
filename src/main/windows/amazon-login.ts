/** The sign-in window for Echo devices: refused until it is there, as if the user had closed it. */
import { answer } from '../page-bridge';

export function startAmazonLogin(): void {
  answer('amazonLogin', () => null);
}
