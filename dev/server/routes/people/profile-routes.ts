/** Users' profiles, with their pictures. */
import type { ProfileResponse } from '../../../../src/page/facades/people';
import { assign } from '../../../../src/shared/assign';
import { stripExt } from '../../../../src/shared/track-name';
import type { Account } from '../../accounts';
import { bytesContent, textContent } from '../../content';
import { coverFor } from '../../music/covers';
import { achievementsOf, badgesOf, playsOf, rankOf, shortName } from '../../people/achievements';
import { personaOf } from '../../people/persona';
import { portraitOf } from '../../people/portraits';
import { presenceOf } from '../../people/presence';
import { type Fields, openRoutes, Refusal, routes } from '../../routing';
import { keep } from '../../world';

type About = Pick<ProfileResponse, 'status' | 'bio' | 'banner' | 'c1' | 'c2'>;

const beginnings: Partial<Record<string, Partial<About>>> = {
  lena: {
    status: '🎧 Abends gern etwas Ruhiges',
    bio: 'Sammelt Platten, seit es wieder welche gibt.\nImmer für ein Konzert zu haben.',
    c1: '#ff8a5c',
    c2: '#b5378c',
  },
  jonas: {
    status: 'Küchenradio läuft',
    bio: 'Legt auf, wenn man ihn lässt – und auch, wenn nicht.',
    banner: '/api/banner/2/0',
  },
  mira: { status: '', bio: 'Früh wach, früh laut.', c1: '#22d3ee', c2: '#6d28d9' },
  wild: {
    status: '<img src=x onerror=alert(1)> & "Status"',
    bio: `${'Ein Wort ohne Ende'.replaceAll(' ', '')}${'!'.repeat(120)}\n</p><script>alert(1)</script>\nשלום עולם`,
    c1: 'red;position:fixed',
    c2: "url('javascript:1')",
  },
};

const aboutOf = keep(
  (account: Account): About => ({
    status: '',
    bio: '',
    banner: null,
    c1: null,
    c2: null,
    ...beginnings[shortName(account)],
  }),
);

interface Picture {
  bytes: Buffer;
  type: string;
}
const pictures = keep((_: Account) => ({
  avatar: undefined as Picture | undefined,
  banner: undefined as Picture | undefined,
  version: 0,
}));

const LARGEST = 16 * 2 ** 20;

function takePicture(account: Account, kind: 'avatar' | 'banner', body: Fields): string {
  const [, type = '', data = ''] =
    /^data:(image\/(?:png|jpeg|gif|webp));base64,(.+)$/s.exec(body.text('image')) ?? [];
  const bytes = Buffer.from(data, 'base64');
  if (bytes.length === 0) throw new Refusal('Dieses Bild kann der Server nicht lesen');
  if (bytes.length > LARGEST) throw new Refusal('Bild zu groß (max. 12 MB)', 413);
  const kept = pictures(account);
  kept[kind] = { bytes, type };
  kept.version++;
  return `/api/${kind}/${account.id}/${kept.version}`;
}

function profileOf(account: Account, viewer: Account): ProfileResponse {
  const { record, chosen, showcase } = achievementsOf(account);
  const { avatar, flair } = personaOf(account);
  const { isPlaying, track } = presenceOf(account);
  return {
    ...aboutOf(account),
    name: account.name,
    avatar,
    created_at: record.since,
    plays: playsOf(account),
    now: isPlaying && track ? stripExt(track) : '',
    mine: account === viewer,
    rank: rankOf(account),
    quest: { level: record.level, streak: record.streak, frame: flair.frame },
    badges: badgesOf(account),
    showcase,
    showcase_auto: chosen === null,
    playlists: [...account.music.playlists]
      .filter(([, { isPublic }]) => isPublic)
      .map(([name, { tracks }]) => ({ name, count: tracks.length, first: tracks[0] ?? '' })),
  };
}

/** At most so many badges stand behind a name. */
const SHOWN = 3;
const COLOR = /^#[\da-f]{6}$/i;

export const profileRoutes = [
  ...routes({
    'GET /api/profile/:id': ({ world, account, params }) => {
      const owner = world.account(params.id);
      if (!owner) throw new Refusal('Dieses Profil gibt es nicht', 404);
      return { ...profileOf(owner, account) };
    },

    'POST /api/me/profile': ({ account, body }) => {
      const [c1, c2] = [body.text('c1'), body.text('c2')];
      if (![c1, c2].every((color) => COLOR.test(color))) throw new Refusal('Das sind keine Farben');
      const [status, bio] = [body.text('status').slice(0, 80), body.text('bio').slice(0, 300)];
      assign(aboutOf(account), { status, bio, c1, c2 });
      return {};
    },

    'POST /api/me/showcase': ({ account, body }) => {
      const achievements = achievementsOf(account);
      const wanted = body.record['badges'] === null ? null : body.texts('badges');
      const earned = badgesOf(account).flatMap((badge) => (badge.earned ? badge.id : []));
      if (wanted && (wanted.length > SHOWN || wanted.some((id) => !earned.includes(id))))
        throw new Refusal('Diese Abzeichen gehen nicht');
      achievements.chosen = wanted;
      return {};
    },

    'POST /api/me/avatar': ({ account, body }) => {
      const avatar = takePicture(account, 'avatar', body);
      personaOf(account).avatar = avatar;
      return { avatar };
    },
    'DELETE /api/me/avatar': ({ account }) => {
      personaOf(account).avatar = null;
      return {};
    },

    'POST /api/me/banner': ({ account, body }) => {
      const banner = takePicture(account, 'banner', body);
      aboutOf(account).banner = banner;
      return { banner };
    },
    'DELETE /api/me/banner': ({ account }) => {
      aboutOf(account).banner = null;
      return {};
    },
  }),

  // Elements load these, without a token.
  ...openRoutes({
    'GET /api/avatar/:id/:version': ({ world, params }) => {
      const owner = world.account(params.id);
      const picture = owner && pictures(owner).avatar;
      if (picture) return bytesContent(picture.bytes, picture.type);
      const portrait = owner && portraitOf(shortName(owner));
      if (!portrait) throw new Refusal('Dieses Bild gibt es nicht', 404);
      return textContent(portrait, 'image/svg+xml');
    },
    'GET /api/banner/:id/:version': ({ world, params }) => {
      const owner = world.account(params.id);
      const picture = owner && pictures(owner).banner;
      if (!owner) throw new Refusal('Dieses Bild gibt es nicht', 404);
      return picture
        ? bytesContent(picture.bytes, picture.type)
        : bytesContent(coverFor(`banner of ${owner.id}`, 320, undefined, 960), 'image/png');
    },
  }),
];
