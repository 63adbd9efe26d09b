/** Plays pasted links of the well-known music services. */
import { streamName } from '../../../shared/track-name';
import { page } from '../../core/page';
import { lacksRoute, route, serverModule } from '../../core/request';
import { whenOffered } from '../../core/started';
import { t } from '../../core/text';
import type { InstantPlay, LinkInfo } from '../../facades/music';
import { awaitMusic } from '../../player/playback/transport';
import { like } from './instant-likes';
import { listen } from './instant-play';

/** The id of the video that a link leads to. */
export const VIDEO_ID = /(?:v=|youtu\.be\/|shorts\/|live\/)([\w-]{11})(?![\w-])/i;

const ask = serverModule('kavoron_import');
const readLinks = new Map<string, LinkInfo>();

export const infoForLink: InstantPlay['infoForLink'] = async (text) => {
  const link = text.trim();
  const known = readLinks.get(link);
  if (known) return known;
  const info = await ask<LinkInfo>(route`/api/play/link?url=${link}`);
  if (info.ok) readLinks.set(link, info);
  // An older server reads no links, but it plays any video.
  const vid = lacksRoute(info) && VIDEO_ID.exec(link)?.[1];
  if (!vid) return info;
  const title = 'YouTube';
  return { ok: true, kind: 'track', artist: '', title, vid, name: streamName('', title, vid) };
};

export const playLink: InstantPlay['playLink'] = async (link, options = {}) => {
  const isWanted = options.like || options.next ? () => true : awaitMusic();
  const info = await infoForLink(link);
  const { ok, error, kind, artist = '', title = '', vid = '', name } = info;
  if (!ok) page.showToast(t(error || 'Diesen Link kann Kavoron nicht abspielen'));
  else if (kind === 'playlist') whenOffered('KavoronImport', (dialog) => dialog.open({ text: link }));
  else if (options.like) await like(name ?? streamName(artist, title, vid), true);
  // Until the song sounds, seconds may pass: who has shown the link needn't show it any longer.
  else if (isWanted()) void listen(artist, title, { vid, next: options.next ?? false });
  return info;
};
