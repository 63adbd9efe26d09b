/**
 * Installs what a fresh clone lacks: the packages of the lock file, and a Chromium, on which the program runs where
 * Electron's own binary can't be had. Plain JavaScript, since nothing is installed yet.
 */
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';

const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`Kavoron needs Node.js 20.19 or newer; this is ${process.versions.node}.`);
  process.exit(1);
}

const run = (command, ...args) =>
  spawnSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32' });
const answers = (command, ...args) => spawnSync(command, args, { stdio: 'ignore' }).status === 0;

const stamp = 'node_modules/.installed';
const wanted = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex');
if (!existsSync(stamp) || readFileSync(stamp, 'utf8') !== wanted) {
  // `npm ci` would take away the packages under a program that is running.
  const { status } = run('npm', existsSync('node_modules') ? 'install' : 'ci', '--loglevel=error');
  if (status !== 0) process.exit(status ?? 1);
  writeFileSync(stamp, wanted);
}

const browsers = ['chromium', 'chromium-browser', 'google-chrome'];
if (
  process.platform === 'linux' &&
  !process.env.KAVORON_CHROMIUM &&
  !browsers.some((name) => answers('which', name))
) {
  if (process.getuid?.() === 0 && answers('which', 'apt-get')) {
    console.log('Installing Chromium …');
    // Nobody may be there to answer a package's questions.
    process.env.DEBIAN_FRONTEND = 'noninteractive';
    run('apt-get', 'update', '-qq');
    run('apt-get', 'install', '-y', '-qq', 'chromium', 'fonts-noto-color-emoji');
  } else {
    console.log('Install Chromium to see the program in windows and to test it.');
  }
}
