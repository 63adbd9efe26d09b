/** What the server allows the user to upload. */
import { perUser } from '../../../core/session';
import { askUploads } from '../upload-requests';

export interface UploadInfo {
  /** The user may not upload. */
  blocked: boolean;
  /** The largest file in bytes. */
  max_file: number;
  /** In German, as songs have them. */
  genres: string[];
  /** Bytes of all the user's songs together. */
  used: number;
  quota: number;
}

const USUAL_GENRES =
  'Pop,Hip-Hop,Rap,Elektro,House,Techno,Rock,Indie,R&B,Schlager,Akustik,Lo-Fi,Instrumental,Remix,DJ-Set,Sonstiges';

const held = perUser(() => ({ genres: USUAL_GENRES.split(',') }));

/** The usual ones, until the server has told its own. */
export const genresOnOffer = (): readonly string[] => held().genres;

export async function askUploadInfo() {
  const mine = held();
  const reply = await askUploads<UploadInfo>('/api/uploads/info');
  if (reply.genres) mine.genres = reply.genres;
  return reply;
}
