/** A single recording: to watch it, and for its DJ to share, keep and delete it. */

import type { Account } from '../../accounts';
import { textContent } from '../../content';
import { filmContent } from '../../live/film';
import {
  listedRecording,
  MOST_KEPT,
  type Recording,
  recordedPlaylist,
  recordings,
  tracksOf,
} from '../../live/recordings';
import { type Call, openRoutes, Refusal, routes } from '../../routing';

/**
 * Every route here that needs the recording finds it through this, so a deleted one gives a 404 in
 * each. It takes just two fields of the call, which lets open routes use it too.
 */
function findRecording({ world, params }: Pick<Call<'id', unknown>, 'world' | 'params'>): Recording {
  const recording = recordings(world).find(({ id }) => id === Number(params.id));
  if (!recording) throw new Refusal('Diese Aufzeichnung gibt es nicht', 404);
  return recording;
}

/**
 * The address for sharing is there only while the recording is shared; mine tells the page whether
 * the account is its DJ.
 */
const wholeRecording = (recording: Recording, account: Account, origin: string): object => ({
  ...listedRecording(recording),
  hls: `/api/onair/recording/${recording.id}/all.m3u8`,
  tracks: tracksOf(recording),
  mine: recording.dj.id === account.id,
  ...(recording.shared && { share_url: `${origin}/set/${recording.id}` }),
});

export const recordingRoutes = [
  ...routes({
    'GET /api/onair/vod/:id': (call) => ({
      vod: wholeRecording(findRecording(call), call.account, call.origin),
    }),

    'POST /api/onair/vod/:id': (call) => {
      const { world, account, body, origin } = call;
      const recording = findRecording(call);
      // Stands before every change, deletion included.
      if (recording.dj.id !== account.id) throw new Refusal('Das darf nur der DJ', 403);
      const all = recordings(world);
      if (body.flag('delete')) {
        // Removes it in place, which relies on recordings handing out the kept list itself and not
        // a copy.
        all.splice(all.indexOf(recording), 1);
        return {};
      }
      const kept = all.filter(({ dj, keep }) => keep && dj.id === account.id).length;
      // Only a recording that isn't kept yet can meet the limit, so sending keep again for a kept
      // one passes even when the limit is reached. The refusal comes before the assignments, so
      // share isn't changed halfway.
      if (body.flag('keep') && !recording.keep && kept >= MOST_KEPT) {
        throw new Refusal(`Du kannst höchstens ${MOST_KEPT} Aufzeichnungen dauerhaft behalten`);
      }
      // A field that wasn't sent leaves its value alone, while one sent as false turns it off.
      // Reading the flag alone couldn't tell these apart.
      if ('share' in body.record) recording.shared = body.flag('share');
      if ('keep' in body.record) recording.keep = body.flag('keep');
      return { vod: wholeRecording(recording, account, origin) };
    },

    'POST /api/onair/vod/:id/ping': (call) => {
      // Only the ping marked first counts as a view. Later ones don't look the recording up, so
      // they are answered even after it has been deleted.
      if (call.body.flag('first')) findRecording(call).views++;
      return {};
    },
  }),

  // Players ask without a sign-in.
  ...openRoutes({
    'GET /api/onair/recording/:id/:file': (call) => {
      const recording = findRecording(call);
      const { file } = call.params;
      if (file === 'all.m3u8') {
        return textContent(recordedPlaylist(recording), 'application/vnd.apple.mpegurl');
      }
      // The start is kept in seconds, and filmContent is given milliseconds.
      return filmContent(recording.started * 1000, file);
    },
  }),
];
