/**
 * Installs what a fresh clone lacks: the packages of the lock file, and a Chromium, on which the program runs where
 * Electron's own binary can't be had. Plain JavaScript, since nothing is installed yet.
 */
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';

/** Below 22.12 Electron's package can't fetch its binary, and the stand-in for it runs on Linux only. */
const oldest = process.platform === 'linux' ? '20.19' : '22.12';
if (process.versions.node.localeCompare(oldest, 'en', { numeric: true }) < 0) {
  console.error(`Kavoron needs Node.js ${oldest} or newer; this is ${process.versions.node}.`);
  process.exit(1);
}

/** Answers whether it worked. What the tool itself says shows only when it failed. */
function install(what, [command, ...args]) {
  console.log(`Installing ${what} …`);
  const { status, stdout, stderr } = spawnSync(command, args, {
    encoding: 'utf8',
    maxBuffer: 2 ** 28,
    shell: process.platform === 'win32',
  });
  if (status !== 0) console.error(`${stdout}${stderr}\n${command} ${args.join(' ')} failed.`);
  return status === 0;
}
const answers = (command, ...args) => spawnSync(command, args, { stdio: 'ignore' }).status === 0;

const stamp = 'node_modules/.installed';
const wanted = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex');
if (!existsSync(stamp) || readFileSync(stamp, 'utf8') !== wanted) {
  // `npm ci` would take away the packages under a program that is running.
  const command = existsSync('node_modules') ? 'install' : 'ci';
  if (!install('the packages', ['npm', command, '--loglevel=error'])) process.exit(1);
  writeFileSync(stamp, wanted);
}

const browsers = ['chromium', 'chromium-browser', 'google-chrome'];
if (
  process.platform === 'linux' &&
  !process.env.KAVORON_CHROMIUM &&
  !browsers.some((name) => answers('which', name))
) {
  if (process.getuid?.() === 0 && answers('which', 'apt-get')) {
    // Nobody may be there to answer a package's questions.
    process.env.DEBIAN_FRONTEND = 'noninteractive';
    const packages = ['chromium', 'fonts-noto-color-emoji'];
    spawnSync('apt-get', ['update', '-qq'], { stdio: 'ignore' });
    install('Chromium', ['apt-get', 'install', '-y', '-qq', ...packages]);
  } else {
    console.log('Install Chromium to see the program in windows and to test it.');
  }
}
