/** The account's Echo speakers, which the server steers once it is linked with the Amazon account. */
import type { Account } from '../../accounts';
import { amazonSignIn, connections, finishAmazon, signInAddress } from '../../outside/sign-in';
import { QueuePlayer } from '../../people/queue-player';
import { Fields, Refusal, routes } from '../../routing';
import { keep } from '../../world';

/** From an action until the speaker has done it. */
const DELAY = 2500;

interface Echo {
  id: string;
  name: string;
  player: QueuePlayer;
  /** Until when it is starting to play. */
  pendingUntil: number;
  /** Unix seconds. */
  updatedAt: number;
}

export const echosOf = keep((account: Account): readonly Echo[] =>
  ['Küche', 'Bad'].map((name, index) => {
    const player = new QueuePlayer(account);
    player.volume = 0.4;
    return { id: `G09${index}`, name, player, pendingUntil: 0, updatedAt: 0 };
  }),
);

/** The speaker called "Bad" is unplugged. */
const isOnline = ({ name }: Echo) => name !== 'Bad';

const isLinked = (account: Account) => connections(account).has('amazon');

function statusOf(echo: Echo) {
  const { playback } = echo.player;
  return {
    id: echo.id,
    name: echo.name,
    online: isOnline(echo),
    pending: Date.now() < echo.pendingUntil,
    playing: playback.playing,
    track: playback.track_name,
    position_ms: playback.position_ms,
    duration_ms: playback.duration_ms,
    queue: playback.queue,
    index: playback.queue_index,
    shuffle: playback.shuffle,
    repeat: playback.repeat,
    volume: Math.round(playback.volume * 100),
    updated_at: echo.updatedAt,
  };
}

function carryOut({ player }: Echo, action: string, data: Fields): void {
  const effects: Readonly<Record<string, () => void>> = {
    play() {
      player.shuffle = data.flag('shuffle');
      player.play(data.texts('queue'), data.number('index'), data.number('position_ms'), true);
    },
    pause: () => player.setPlaying(false),
    stop: () => player.setPlaying(false),
    resume: () => player.setPlaying(true),
    next: () => player.skip(1),
    prev: () => player.skip(-1),
    seek: () => player.seek(data.number('position_ms')),
    queue() {
      const { position_ms, playing } = player.playback;
      player.play(data.texts('queue'), data.number('index'), position_ms, playing);
    },
    repeat() {
      player.repeat = data.text('value');
    },
    volume() {
      player.volume = data.number('value') / 100;
    },
  };
  if (!Object.hasOwn(effects, action)) throw new Refusal('Das kann der Echo nicht');
  effects[action]?.();
}

export const echoRoutes = routes({
  'GET /api/alexa/status': ({ account }) => ({
    amazon_linked: isLinked(account),
    echos: isLinked(account) ? echosOf(account).map(statusOf) : [],
  }),

  'POST /api/alexa/remote': ({ account, body }) => {
    const echo = echosOf(account).find(({ id }) => id === body.text('echo'));
    if (!echo || !isLinked(account)) throw new Refusal('Diesen Echo gibt es nicht', 404);
    if (!isOnline(echo)) throw new Refusal(`${echo.name} ist offline`);
    const data = new Fields({ ...body.record });
    const action = body.text('action');
    if (action === 'play') echo.pendingUntil = Date.now() + DELAY;
    setTimeout(() => {
      carryOut(echo, action, data);
      echo.updatedAt = Date.now() / 1000;
    }, DELAY);
    const known = new Set(account.music.library.keys());
    return { skipped: body.texts('queue').filter((name) => !known.has(name)).length };
  },

  'POST /api/alexa/amazon/link': (call) => {
    const { address, nonce } = amazonSignIn(call);
    return { login_url: address, nonce, url: signInAddress(call, 'amazon') };
  },

  'POST /api/alexa/amazon/finish': (call) => {
    finishAmazon(call, call.body.text('nonce'), call.body.text('url'));
    return { echos: echosOf(call.account).map(({ id }) => id) };
  },

  'POST /api/alexa/amazon/unlink': ({ account }) => {
    connections(account).delete('amazon');
    return {};
  },
});
