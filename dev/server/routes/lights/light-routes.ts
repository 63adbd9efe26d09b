/** Commands to the light show: from the phone, and from viewers in the chat of the account's stream. */
import type { Account } from '../../accounts';
import { routes } from '../../routing';
import { keep } from '../../world';

interface LightCommand {
  type: string;
  on?: boolean;
  ms?: number;
  value?: string;
  src?: 'chat';
  who?: string;
}

const lights = keep((_: Account) => ({
  commands: [] as (LightCommand & { seq: number; at: number })[],
  /** When a viewer last had a wish, in milliseconds since 1970. */
  wishedAt: Date.now(),
}));

/** For so many milliseconds a command is worth telling a program that has just come. */
const FRESH = 5000;
/** How often a viewer has a wish, where they may. */
const WISH_PACE = 40_000;
const WISHES: readonly LightCommand[] = [
  { type: 'color', value: '#8a2cff', who: 'Nachtfalter' },
  { type: 'next', who: 'Bassbiene' },
  { type: 'flash', on: true, ms: 400, who: 'kellerkind_23' },
  { type: 'color', value: '#00b4d8', who: 'Mondkalb' },
  { type: 'fog', who: 'Nachtfalter' },
];

/** As if the account's phone, or a viewer, had sent it. */
export function sendLight(account: Account, command: LightCommand): void {
  const { commands } = lights(account);
  commands.push({ seq: commands.length + 1, at: Date.now(), ...command });
}

function wish(account: Account): void {
  const known = lights(account);
  if (Date.now() - known.wishedAt < WISH_PACE) return;
  known.wishedAt = Date.now();
  const next = WISHES[known.commands.length % WISHES.length];
  if (next) sendLight(account, { ...next, src: 'chat' });
}

export const lightRoutes = routes({
  'GET /api/light/poll': ({ account, query }) => {
    const mayWish = query.get('chat') === '1';
    if (mayWish) wish(account);
    const { commands } = lights(account);
    const since = Number(query.get('since') ?? -1);
    // Who asks for the first time isn't told of what was long ago.
    const isNew = ({ seq, at }: { seq: number; at: number }) =>
      since < 0 ? Date.now() - at < FRESH : seq > since;
    const cmds = commands.filter((command) => isNew(command) && (mayWish || command.src !== 'chat'));
    return { seq: commands.length, cmds };
  },
});
