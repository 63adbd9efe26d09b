/** Gives a test the practice server and the running program, and leaves nothing running behind it. */
import { onTestFinished } from 'vitest';
import { type Program, type ProgramOptions, startProgram } from '../dev/program';
import { type PracticeServer, type PracticeServerOptions, startPracticeServer } from '../dev/server/server';

export { signIn } from '../dev/program';

export interface Launched extends Program {
  server: PracticeServer;
}

export interface LaunchOptions extends Omit<ProgramOptions, 'server'> {
  server?: PracticeServer | PracticeServerOptions;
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

export async function launch(
  { server: wanted = {}, ...options }: LaunchOptions = {},
  until: Until = onTestFinished,
): Promise<Launched> {
  const server = 'address' in wanted ? wanted : await launchServer(wanted, until);
  const program = await startProgram({ ...options, server: server.address });
  until(() => program.close());
  return { ...program, server };
}
