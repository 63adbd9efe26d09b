/** The program's sign as in assets/img/logo.svg, here in the colours of the theme. */
import { html } from '../../ui/markup/markup';

export const brandMark = html`<svg class="brand-mark" viewBox="-50 -50 100 100" role="img" aria-label="Kavoron">
  <linearGradient id="brandLight" gradientUnits="userSpaceOnUse" x1="-34" y1="-34" x2="34" y2="34">
    <stop stop-color="var(--cyan)" /><stop offset="1" stop-color="var(--violet)" />
  </linearGradient>
  <g fill="var(--panel)" stroke="url(#brandLight)" stroke-linecap="round">
    <circle r="47" stroke-width="3" />
    <path stroke-width="6.5" d="M-22-27V27M-11-5.5V5.5M0-16V-5M0 5V16M11-23.5V-12M11 12V23.5M22-27.5V-20M22 20V27.5" />
  </g>
</svg>`;
