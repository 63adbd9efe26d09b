/** Composes the broadcast's picture away from the page's thread, so that neither disturbs the other. */
import latinExtended from '@fontsource-variable/inter/files/inter-latin-ext-opsz-normal.woff2?url';
import latin from '@fontsource-variable/inter/files/inter-latin-opsz-normal.woff2?url';
import { type EncoderSetup, encStart, type WorkerEncoder } from '../live-stream/worker-encoder';
import { StudioFilm } from './picture-film';
import type { StudioMessage, StudioReport } from './picture-messages';

let film: StudioFilm | undefined;
let encoder: WorkerEncoder | undefined;

const report = (message: StudioReport) => postMessage(message);

/** A worker doesn't know the fonts that the page's styles name. */
async function loadFont({ painter }: StudioFilm): Promise<void> {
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
function encode(studio: StudioFilm, setup?: EncoderSetup): void {
  encoder?.encStop();
  studio.encoder = undefined;
  if (setup) {
    // Since the encoder was chosen, the picture may have been given another size.
    const { width: W, height: H, framerate: fps = studio.format.fps } = setup.vcfg;
    studio.resize({ W, H, fps });
  }
  encoder = setup && encStart(setup, studio.format, report);
  studio.encoder = encoder;
}

function obey(studio: StudioFilm, message: StudioMessage): void {
  if (message.t === 'size') studio.resize(message);
  else if (message.t === 'src') studio.setSource(message.kind, message.stream);
  else if (message.t === 'cfg') studio.painter.setLook(message);
  else if (message.t === 'art') studio.painter.setCover(message.bmp);
  else if (message.t === 'enc') encode(studio, message);
  else if (message.t === 'encstop') encode(studio);
  studio.render(true);
}

addEventListener('message', ({ data }: MessageEvent<StudioMessage>) => {
  if (data.t === 'init') {
    film = new StudioFilm(data.out, data, report);
    // Without it, the system's own font serves.
    loadFont(film).catch(() => {});
  } else if (film) obey(film, data);
});
