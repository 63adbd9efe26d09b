/** Where everything lies in the picture that viewers see. Lengths are for a height of 720 and grow with the picture. */

/** What a DJ can choose of it. */
export interface LayoutChoice {
  /** The camera's box beside a shared screen: top or bottom, then left or right. */
  camPos: 'tl' | 'tr' | 'bl' | 'br';
  camSize: 's' | 'm' | 'l';
  camShape: 'rect' | 'round' | 'circle';
  camMirror: boolean;
  /** The song shows at the lower edge. */
  npBar: boolean;
  liveBadge: boolean;
}

export const USUAL_LAYOUT: LayoutChoice = {
  camPos: 'br',
  camSize: 'm',
  camShape: 'round',
  camMirror: true,
  npBar: true,
  liveBadge: true,
};

interface Size {
  width: number;
  height: number;
}

export interface Box extends Size {
  x: number;
  y: number;
  /** Of its corners. */
  radius: number;
}

export const unitOf = ({ height }: Size): number => height / 720;

/** As large as possible inside the target, or as small as possible around it, and centred there. */
export function fitTo({ width, height }: Size, target: Omit<Box, 'radius'>, how: 'contain' | 'cover') {
  // Before its first frame, a source has no size.
  const source = width > 0 && height > 0 ? { width, height } : { width: 16, height: 9 };
  const scales = [target.width / source.width, target.height / source.height];
  const scale = how === 'cover' ? Math.max(...scales) : Math.min(...scales);
  const [w, h] = [source.width * scale, source.height * scale];
  return { x: target.x + (target.width - w) / 2, y: target.y + (target.height - h) / 2, width: w, height: h };
}

const CAMERA_WIDTHS: Readonly<Record<string, number>> = { s: 0.2, m: 0.28, l: 0.38 };

/** The camera beside a shared screen makes room for the badge and the song where they share its corner. */
export function cameraBox(picture: Size, choice: LayoutChoice, showsSong: boolean): Box {
  const { camPos, camSize, camShape, npBar, liveBadge } = choice;
  const u = unitOf(picture);
  const width = picture.width * (CAMERA_WIDTHS[camSize] ?? 0.28);
  const height = camShape === 'circle' ? width : (width * 9) / 16;
  const margin = picture.width * 0.025;
  const badge = camPos === 'tl' && liveBadge ? 50 * u : 0;
  const song = camPos === 'bl' && npBar && showsSong ? 70 * u : 0;
  return {
    x: camPos.endsWith('l') ? margin : picture.width - width - margin,
    y: camPos.startsWith('t') ? margin + badge : picture.height - height - margin - song,
    width,
    height,
    radius: camShape === 'circle' ? width / 2 : camShape === 'round' ? 18 * u : 2,
  };
}

/** The longest beginning of the text that fits, with "…" for the rest. */
export function clipText(text: string, limit: number, widthOf: (text: string) => number): string {
  if (widthOf(text) <= limit) return text;
  const letters = [...text];
  const cut = (count: number) => `${letters.slice(0, count).join('')}…`;
  let [fits, tooMany] = [1, letters.length + 1];
  while (tooMany - fits > 1) {
    const middle = (fits + tooMany) >> 1;
    if (widthOf(cut(middle)) <= limit) fits = middle;
    else tooMany = middle;
  }
  return cut(fits);
}
