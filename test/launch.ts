/** Gives a test the practice server and the running program, and leaves nothing running behind it. */
import type { WebError } from 'playwright-core';
import { it, onTestFinished } from 'vitest';
import {
  electronBinary,
  type Program,
  type ProgramOptions,
  signIn,
  standIn,
  startProgram,
} from '../dev/program';
import { type PracticeServer, type PracticeServerOptions, startPracticeServer } from '../dev/server/server';
import type {} from './runner';

export { playFirstSong, signIn } from '../dev/program';

/** A test that needs `kavoronStandIn`; it is left out where the program runs on a binary of Electron's own. */
export const itOnStandIn = it.runIf(electronBinary() === standIn);

export interface Launched extends Program {
  server: PracticeServer;
}

export interface LaunchOptions extends Omit<ProgramOptions, 'server'> {
  /** Hand over that of another program, and both speak to the same one. */
  server?: PracticeServer | PracticeServerOptions;
  /** Signs this account in, for instance 'lena'. */
  as?: string;
}

/** When all ends: after the test, or with `afterAll` after the tests of the file, which then share it. */
type Until = (end: () => Promise<void>) => void;

export async function launchServer(
  options: PracticeServerOptions = {},
  until: Until = onTestFinished,
): Promise<PracticeServer> {
  const server = await startPracticeServer(options);
  until(() => server.stop());
  return server;
}

/** The page folds these into one friendly notice; tests that cut the server off bring them about. */
const LOST_CONNECTION = /Failed to fetch|is not valid JSON|Unexpected (token|end of JSON)/;

/** What fails in a page and is caught by nobody ends the test. */
function endTestWith(event: WebError): void {
  const failure = event.error();
  const { message, stack = message } = failure;
  if (LOST_CONNECTION.test(message)) return;
  endTest(Object.assign(failure, { message: `A page of the program failed: ${stack}` }));
}

export async function launch(
  { server: wanted = {}, as: account, ...options }: LaunchOptions = {},
  until: Until = onTestFinished,
): Promise<Launched> {
  const server = 'address' in wanted ? wanted : await launchServer(wanted, until);
  const switches = [...server.switches, ...(options.switches ?? [])];
  const program = await startProgram({ ...options, server: server.address, switches });
  until(() => program.close());
  program.app.context().on('weberror', endTestWith);
  if (account) await signIn(await program.page('main'), account);
  return { ...program, server };
}
