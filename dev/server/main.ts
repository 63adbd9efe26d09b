/** Starts the practice server from the command line: `npx tsx dev/server/main.ts --help`. */

import { parseArgs } from 'node:util';
import { PRACTICE_SERVER_PORT } from '../../src/shared/settings';
import { accountNames } from './accounts';
import { type Fault, readFault } from './faults';
import { renderAll } from './music/files';
import { Fields } from './routing';
import { type PracticeServerOptions, startPracticeServer } from './server';

/**
 * Turns the command line into options, starts the server with them and prints its address. Songs
 * are rendered only after that and without waiting, so the server is already up meanwhile. Signals
 * stop the server before the process ends.
 */
const { values } = parseArgs({
  options: {
    port: { type: 'string' },
    'web-root': { type: 'string' },
    accounts: { type: 'string' },
    fault: { type: 'string', multiple: true, default: [] },
    help: { type: 'boolean' },
  },
});

if (values.help) {
  console.log(`Options:
  --port 4780          where to listen; without it ${PRACTICE_SERVER_PORT}, or any free port when that is taken
  --web-root FOLDER    the built page; without it out/renderer
  --accounts a,b       which accounts exist, of ${accountNames.join(', ')}
  --fault 'GET /api/library?status=503'
                       makes a route fail; '*?delay=300' lets every answer wait
While it runs, /practice in a browser shows accounts and mails and makes routes fail.`);
  // Ends here, so that asking for help never takes a port.
  process.exit();
}

/** For instance 'GET /api/library?status=503&times=2'. */
function faultOf(text: string): [route: string, fault: Fault] {
  // Without a "?" the query is undefined, which gives empty fields.
  const [route = '', query] = text.split('?');
  return [route, readFault(new Fields(Object.fromEntries(new URLSearchParams(query)))) ?? {}];
}

/**
 * When two faults name the same route, the later one replaces the earlier.
 */
const options: PracticeServerOptions = {
  port: Number(values.port ?? PRACTICE_SERVER_PORT),
  webRoot: values['web-root'],
  accounts: values.accounts?.split(','),
  faults: Object.fromEntries(values.fault.map(faultOf)),
};

const server = await startPracticeServer(options).catch((error: NodeJS.ErrnoException) => {
  // A port asked for by name is never swapped for another: the error ends the start.
  if (error.code !== 'EADDRINUSE' || values.port !== undefined) throw error;
  // Port 0 lets the system pick a free one, so the address printed below comes from the server.
  return startPracticeServer({ ...options, port: 0 });
});

console.log(`Practice server: ${server.address}
Sign in as lena@example.org with the password musik. Accounts, mails and faults: ${server.address}/practice`);

// Each handler runs once; a second signal of the same kind ends the process at once, even if
// stopping hangs.
for (const signal of ['SIGINT', 'SIGTERM'] as const)
  process.once(signal, () => void server.stop().then(() => process.exit()));

// Each song takes seconds to make, so they are made before somebody wants to hear them.
void renderAll();
