/** Draws what the equalizer does to the sound: its gain over the frequencies, each band above its slider. */
import { EQ_FREQS, EQ_Q } from '../sound/audio-chain';
import type { Levels } from './equalizer-panel-presets';

const LOWEST = EQ_FREQS[0];
const RATIO = (EQ_FREQS.at(-1) ?? 1) / LOWEST;
/** Decibels from which on the curve bends towards the edge, which it never reaches. */
const SOFTNESS = 9;
const STEP = 2;

/** The response of the chain's filters at a frequency, in dB. */
export function responseAt(frequency: number, [preamp = 0, ...bands]: Levels): number {
  return bands.reduce((sum, level, band) => {
    const ratio = frequency / (EQ_FREQS[band] ?? 1);
    const gain = 10 ** (level / 40);
    const off = (1 - ratio ** 2) ** 2;
    const share = (off + ((ratio * gain) / EQ_Q) ** 2) / (off + (ratio / gain / EQ_Q) ** 2);
    return sum + 10 * Math.log10(share);
  }, preamp);
}

export interface CurveLook {
  enabled: boolean;
  /** Where the lowest and the highest band stand, in pixels from the canvas's left edge. */
  from: number;
  to: number;
}

export function drawCurve(canvas: HTMLCanvasElement, levels: Levels, { enabled, from, to }: CurveLook): void {
  const { clientWidth: width, clientHeight: height } = canvas;
  const context = canvas.getContext('2d');
  if (!context || width === 0 || to <= from) return;
  const scale = devicePixelRatio || 1;
  canvas.width = Math.round(width * scale);
  canvas.height = Math.round(height * scale);
  context.scale(scale, scale);

  const middle = height / 2;
  const yAt = (x: number) => {
    const frequency = LOWEST * RATIO ** ((x - from) / (to - from));
    return middle - Math.tanh(responseAt(frequency, levels) / SOFTNESS) * (middle - 4);
  };
  const style = getComputedStyle(canvas);
  const color = (name: string) => style.getPropertyValue(name);
  const [line, accent, second] = enabled
    ? [color('--text'), color('--cyan'), color('--violet')]
    : [color('--text'), color('--muted'), color('--muted')];

  context.lineWidth = 1;
  context.strokeStyle = line;
  const bandX = EQ_FREQS.map((_, band) => from + ((to - from) * band) / (EQ_FREQS.length - 1));
  context.globalAlpha = 0.06;
  for (const x of bandX) strokeLine(context, x, 0, x, height);
  context.globalAlpha = 0.16;
  strokeLine(context, 0, middle, width, middle);

  const curve = new Path2D();
  curve.moveTo(0, yAt(0));
  for (let x = STEP; x < width + STEP; x += STEP) curve.lineTo(x, yAt(x));
  const area = new Path2D(curve);
  area.lineTo(width, middle);
  area.lineTo(0, middle);

  const across = context.createLinearGradient(0, 0, width, 0);
  across.addColorStop(0, accent);
  across.addColorStop(1, second);
  context.fillStyle = context.strokeStyle = across;
  context.globalAlpha = enabled ? 0.2 : 0.08;
  context.fill(area);
  context.globalAlpha = enabled ? 1 : 0.5;
  context.lineWidth = 2.25;
  context.lineJoin = 'round';
  context.stroke(curve);
  for (const x of bandX) {
    context.beginPath();
    context.arc(x, yAt(x), 3, 0, 2 * Math.PI);
    context.fill();
  }
}

function strokeLine(
  context: CanvasRenderingContext2D,
  ...[x1, y1, x2, y2]: [number, number, number, number]
) {
  context.beginPath();
  context.moveTo(x1, y1);
  context.lineTo(x2, y2);
  context.stroke();
}
