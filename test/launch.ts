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

export async function launchServer(options: PracticeServerOptions = {}): Promise<PracticeServer> {
  const server = await startPracticeServer(options);
  onTestFinished(() => server.stop());
  return server;
}

export async function launch({ server: wanted = {}, ...options }: LaunchOptions = {}): Promise<Launched> {
  const server = 'address' in wanted ? wanted : await launchServer(wanted);
  const program = await startProgram({ ...options, server: server.address });
  onTestFinished(() => program.close());
  return { ...program, server };
}
