/** The neutral notice: one banner for the whole page, whose text each new notice replaces. */

import { page, provide } from '../../core/page';
import { onSignInChange } from '../../core/session';
import { cutShort } from '../../core/text';
import { byId } from '../markup/elements';
import { append, html } from '../markup/markup';

declare module '../../core/page' {
  interface PageOperations {
    showToast(text: string): void;
  }
}

const SHOWN_FOR = 2600;

let banner: HTMLElement | undefined;
let hiding: ReturnType<typeof setTimeout> | undefined;

function createBanner(): HTMLElement {
  append(document.body, html`<div class="toast" id="toastBanner" role="status"></div>`);
  return byId('toastBanner');
}

function showToast(text: string): void {
  banner ??= createBanner();
  banner.textContent = cutShort(text);
  banner.classList.add('show');
  clearTimeout(hiding);
  hiding = setTimeout(() => banner?.classList.remove('show'), SHOWN_FOR);
}

provide(page, { showToast });

// What it says is nobody else's business.
onSignInChange(() => banner?.classList.remove('show'));
