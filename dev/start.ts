/** `npm start`: builds the program, starts the practice server with sample music, and opens the program. */
import { spawn } from 'node:child_process';
import { build } from 'electron-vite';
import { PRACTICE_SERVER_PORT } from '../src/shared/settings';
import { electronArguments, electronBinary } from './program';
import { renderAll } from './server/music/files';
import { startPracticeServer } from './server/server';

console.log('Building the program …');
await build({ logLevel: 'warn' });
const server = await startPracticeServer({ port: PRACTICE_SERVER_PORT }).catch(() => startPracticeServer());
console.log(`
Sign in as lena@example.org with the password musik.
Web player:        ${server.address}
Practice server:   ${server.address}/practice
`);

// The songs are made in the background; the first one that is played comes first.
void renderAll();

const hasDisplay =
  process.platform !== 'linux' || Boolean(process.env['DISPLAY'] || process.env['WAYLAND_DISPLAY']);
if (hasDisplay) {
  const program = spawn(
    electronBinary(true),
    [...server.switches, ...electronArguments(), ...process.argv.slice(2)],
    {
      stdio: 'inherit',
      env: {
        KAVORON_PREVIEWS: `${server.address}/api/public`,
        ...process.env,
        KAVORON_SERVER: server.address,
      },
    },
  );
  program.once('exit', () => process.exit());
} else {
  console.log(
    'There is no display here for the desktop program: open the web player in a browser. Ctrl+C ends it.',
  );
}
