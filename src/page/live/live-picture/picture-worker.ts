/** Composes the broadcast's picture away from the page's thread, so that neither disturbs the other. */
import latinExtended from '@fontsource-variable/inter/files/inter-latin-ext-opsz-normal.woff2?url';
import latin from '@fontsource-variable/inter/files/inter-latin-opsz-normal.woff2?url';
import { type EncoderSetup, encStart, type WorkerEncoder } from '../live-stream/worker-encoder';
import { PictureFilm } from './picture-film';
import type { PictureMessage, PictureReport } from './picture-messages';

let current: PictureFilm | undefined;
let encoder: WorkerEncoder | undefined;

const report = (message: PictureReport) => postMessage(message);

/** A worker doesn't know the fonts that the page's styles name. */
async function loadFont({ painter }: PictureFilm): Promise<void> {
  const { fonts } = globalThis as unknown as { fonts: FontFaceSet };
  const extended = { weight: '100 900', unicodeRange: 'U+100-2AF, U+1E00-1EFF, U+20A0-20AB' };
  const faces = [
    new FontFace('Inter', `url(${latin})`, { weight: '100 900' }),
    new FontFace('Inter', `url(${latinExtended})`, extended),
  ];
  for (const face of faces) fonts.add(await face.load());
  painter.useFont('Inter');
}

/** Without a setup, the broadcast is over. */
function encode(film: PictureFilm, setup?: EncoderSetup): void {
  encoder?.encStop();
  film.encoder = undefined;
  if (setup) {
    // Since the encoder was chosen, the picture may have been given another size.
    const { width: W, height: H, framerate: fps = film.format.fps } = setup.vcfg;
    film.resize({ W, H, fps });
  }
  encoder = setup && encStart(setup, film.format, report);
  film.encoder = encoder;
}

function obey(film: PictureFilm, message: PictureMessage): void {
  if (message.t === 'size') film.resize(message);
  else if (message.t === 'src') film.setSource(message.kind, message.stream);
  else if (message.t === 'cfg') film.painter.setLook(message);
  else if (message.t === 'art') film.painter.setCover(message.bmp);
  else if (message.t === 'enc') encode(film, message);
  else if (message.t === 'encstop') encode(film);
  film.render(true);
}

addEventListener('message', ({ data }: MessageEvent<PictureMessage>) => {
  if (data.t === 'init') {
    current = new PictureFilm(data.out, data, report);
    // Without it, the system's own font serves.
    loadFont(current).catch(() => {});
  } else if (current) obey(current, data);
});
