/**
 * An account's devices: the programs that are signed in to it, as they report themselves, and phones that play by the
 * clock and obey.
 */

import type { Account } from '../accounts';
import { Fields } from '../routing';
import { keep } from '../world';
import { QueuePlayer } from './queue-player';

/** A program that doesn't report for so long is gone. */
const LASTS_MS = 12_000;
/** From a command until a phone has done it. */
const PHONE_DELAY_MS = 600;

export interface Command {
  type: string;
  data: Readonly<Record<string, unknown>>;
}

export interface Device {
  id: string;
  name: string;
  platform: string;
  /** Whether it is there. */
  isOn(): boolean;
  playback(): Record<string, unknown> & { playing: boolean };
  take(command: Command): void;
}

class Program implements Device {
  name = '';
  platform = '';
  private state: Record<string, unknown> = {};
  private reportedAt = 0;
  private commands: Command[] = [];

  constructor(readonly id: string) {}

  isOn = () => Date.now() - this.reportedAt < LASTS_MS;

  playback() {
    const position = Number(this.state['position_ms']) || 0;
    const playing = this.state['playing'] === true;
    const elapsed = playing ? Date.now() - this.reportedAt : 0;
    return { ...this.state, playing, position_now_ms: position + elapsed };
  }

  take(command: Command): void {
    this.commands.push(command);
  }

  /** Each command is handed over once. */
  report(body: Fields): Command[] {
    this.name = body.text('name');
    this.platform = body.text('platform');
    this.state = { ...(body.record['state'] as object | null) };
    this.reportedAt = Date.now();
    return this.commands.splice(0);
  }
}

class Phone implements Device {
  isThere = true;
  readonly player: QueuePlayer;
  private readonly commands: (Command & { at: number })[] = [];

  constructor(
    account: Account,
    readonly id: string,
    readonly name: string,
    readonly platform: string,
    /** An equalizer that others may set. */
    readonly presets: readonly (readonly [key: string, label: string])[] = [],
    private preset = 'normal',
  ) {
    this.player = new QueuePlayer(account);
  }

  isOn = () => this.isThere;

  playback() {
    this.obey();
    const { playback } = this.player;
    const equalizer = this.presets.length > 0 && { eq_presets: this.presets, eq: this.preset };
    return { ...playback, position_now_ms: playback.position_ms, ...equalizer };
  }

  take(command: Command): void {
    this.commands.push({ ...command, at: Date.now() + PHONE_DELAY_MS });
  }

  private obey(): void {
    while (this.commands[0] && this.commands[0].at <= Date.now()) {
      const { type, data } = this.commands.shift() as Command;
      this.carryOut(type, new Fields(data));
    }
  }

  private carryOut(type: string, data: Fields): void {
    const { player } = this;
    const effects: Readonly<Record<string, () => void>> = {
      load: () => {
        player.shuffle = data.flag('shuffle');
        player.repeat = data.text('repeat');
        const isPlaying = data.record['playing'] !== false;
        player.play(data.texts('queue'), data.number('queue_index'), data.number('position_ms'), isPlaying);
      },
      play: () => player.setPlaying(true),
      pause: () => player.setPlaying(false),
      next: () => player.skip(1),
      prev: () => player.skip(-1),
      seek: () => player.seek(data.number('position_ms')),
      volume: () => {
        player.volume = data.number('value');
      },
      repeat: () => {
        player.repeat = data.text('value');
      },
      shuffle: () => player.setShuffle(data.flag('value')),
      jump: () => player.jump(data.number('index')),
      add: () => player.add(data.text('track'), data.flag('next')),
      eq: () => {
        this.preset = data.text('preset');
      },
    };
    if (Object.hasOwn(effects, type)) effects[type]?.();
  }
}

const PRESETS = [
  ['normal', 'Normal'],
  ['bass', 'Mehr Bass'],
  ['klar', 'Klare Stimmen'],
] as const;

/** By the account's address: who has phones, and what these are called. */
const phonesOf: Readonly<Record<string, (account: Account) => Phone[]>> = {
  'lena@example.org': (account) => [
    new Phone(account, 'phone-lena', 'Lenas Handy', 'android'),
    new Phone(account, 'discord-kueche', 'Discord „Küche“', 'web', PRESETS),
  ],
  'wild@example.org': (account) => [
    new Phone(account, 'phone-wild', '<img src=x onerror=alert(1)> "Küche" \u202etfel', 'toaster'),
  ],
};

export const phones = keep((account: Account): readonly Phone[] => phonesOf[account.email]?.(account) ?? []);

const programs = keep((_: Account) => new Map<string, Program>());

/** Who began to play last, for as long as that device is there. */
const actives = keep((_: Account) => ({ id: null as string | null, playing: new Set<string>() }));

export const devicesOf = (account: Account): Device[] =>
  [...programs(account).values(), ...phones(account)].filter((device) => device.isOn());

export function activeDevice(account: Account): string | null {
  const active = actives(account);
  const devices = devicesOf(account);
  const playing = new Set(devices.filter((device) => device.playback().playing).map(({ id }) => id));
  for (const id of playing) if (!active.playing.has(id)) active.id = id;
  if (!playing.has(active.id ?? '')) active.id = [...playing].at(-1) ?? active.id;
  if (!devices.some(({ id }) => id === active.id)) active.id = null;
  active.playing = playing;
  return active.id;
}

/** What others want of the program that reports. */
export function reportProgram(account: Account, body: Fields): Command[] {
  const id = body.text('device_id');
  const program = programs(account).get(id) ?? new Program(id);
  programs(account).set(id, program);
  return program.report(body);
}
