/** The update server's part: offers the desktop program a next version once someone wants to see that. */

import { Readable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { version } from '../../../../package.json';
import { redirect } from '../../content';
import { openRoutes } from '../../routing';
import { keep, type World } from '../../world';

const PIECES = 40;
/** Begins like a Windows program, and is none: the desktop program refuses it for its missing signature. */
const installer = Buffer.alloc(PIECES * 2 ** 16);
installer.write('MZ');

/** Takes a moment, so that the progress can be watched. */
async function* slowly(bytes: Buffer): AsyncGenerator<Buffer> {
  const length = Math.ceil(bytes.length / PIECES);
  for (let start = 0; start < bytes.length; start += length) {
    await wait(50);
    yield bytes.subarray(start, start + length);
  }
}

const nextVersion = `${Number.parseInt(version, 10) + 1}.0.0`;
const offers = keep((_: World) => ({ isOpen: false }));

export const updateRoutes = openRoutes({
  'GET /download/update.php': ({ world, origin }) =>
    offers(world).isOpen
      ? {
          version_name: nextVersion,
          url: `${origin}/download/latest.exe`,
          size: installer.length,
          changelog:
            '- Übergänge hören jetzt auf den Takt\n- Neue Designs für den Player\n- Startet schneller',
        }
      : { version_name: '' },

  'GET /download/latest.exe': () => redirect('/download/Kavoron-Setup.exe'),

  'GET /download/Kavoron-Setup.exe': () => ({
    type: 'application/octet-stream',
    size: installer.length,
    read: (start, end) => Readable.from(slowly(installer.subarray(start, end)), { objectMode: false }),
  }),

  /** A button on the practice page. */
  'POST /updates/offer': ({ world }) => {
    offers(world).isOpen = true;
    return redirect('/practice');
  },
});
