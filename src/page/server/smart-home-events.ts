/** Tells the user's smart home, if there is one, what happens in the program. */
import { requestQuietly } from '../core/request';

interface HomeEvents {
  /** `minuten` is 0 when the music ends with the song. */
  schlaf_start: { minuten: number };
  schlaf_ende: object;
}

export function homeEvent<Name extends keyof HomeEvents>(event: Name, data: HomeEvents[Name]): void {
  void requestQuietly('/api/home/event', { json: { event, data } });
}
