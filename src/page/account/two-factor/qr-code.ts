/** Draws a QR code. What computes it is loaded when the first one is needed. */
import { html, type Markup } from '../../ui/markup/markup';

export async function drawQrCode(text: string): Promise<Markup> {
  const { default: qrcode } = await import('qrcode-generator');
  const code = qrcode(0, 'M');
  code.addData(text);
  code.make();
  const size = code.getModuleCount();
  const cells = Array.from(
    { length: size ** 2 },
    (_, index) => [Math.floor(index / size), index % size] as const,
  );
  const dark = cells.filter(([row, column]) => code.isDark(row, column));
  const path = dark.map(([row, column]) => `M${column} ${row}h1v1h-1z`).join('');
  // One cell of margin; the box around it is white too.
  return html`<svg viewBox="-1 -1 ${size + 2} ${size + 2}" shape-rendering="crispEdges" role="img" aria-label="QR-Code"><path d="${path}" /></svg>`;
}
