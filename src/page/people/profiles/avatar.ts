/** A user's round picture: the initial on the colours of the name, above it the picture, around it the frame. */
import { API_BASE } from '../../core/request';
import type { QuestFrame } from '../../facades/people';
import { hueOf } from '../../ui/lists/covers';
import { html, webAddress } from '../../ui/markup/markup';

const FRAMES: readonly (string | null | undefined)[] = [
  'neon',
  'bronze',
  'silver',
  'vinyl',
  'gold',
  'eq',
  'diamond',
  'legend',
] satisfies QuestFrame[];
/** Below this size a frame is a ring. */
const SMALLEST_FRAME = 30;
const FRAME_SCALE = 1.572;

/** A picture's full address; what is none lies on the server. */
export function pictureAddress(address: string | null | undefined): string | undefined {
  if (!address) return undefined;
  return webAddress(address) ?? `${API_BASE}/${address.replace(/^\/+/, '')}`;
}

function initialOf(name: string): string {
  const [first = '?'] = name.trim();
  return first.toUpperCase();
}

export const avatar: NonNullable<typeof window.KavoronAvatar> = (
  name,
  size,
  online = null,
  address = null,
  frame = null,
) => {
  // The server may leave the name out.
  const text = name ?? '';
  const hue = hueOf(text);
  const picture = pictureAddress(address);
  const known = FRAMES.includes(frame) ? frame : null;
  const isRing = size < SMALLEST_FRAME;
  const dot = Math.max(8, Math.round(size * 0.3));
  return html`<span
    class="kf-av no-i18n ${known && isRing && `ring ${known}`}"
    aria-hidden="true"
    style="width:${size}px;height:${size}px;font-size:${Math.round(size * 0.42)}px;--from:hsl(${hue} 70% 55%);--to:hsl(${(hue + 40) % 360} 70% 42%)"
    >${initialOf(text)}${picture && html`<img class="kf-pic" src="${picture}" alt="" loading="lazy" draggable="false" />`}${
      known &&
      !isRing &&
      html`<img class="kf-frame" src="frames/frame_${known}.svg" style="width:${FRAME_SCALE * 100}%" alt="" draggable="false" />`
    }${online !== null && html`<i class="${online ? 'on' : ''}" style="width:${dot}px;height:${dot}px"></i>`}</span
  >`;
};
