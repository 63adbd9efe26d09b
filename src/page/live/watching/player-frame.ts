/**
 * What the players of broadcasts and of recordings have in common. One is open at a time: it fills the window, or goes on
 * in a small one of its own inside the page, with the picture, with sound alone, or with the picture outside the program.
 */
import './player-frame.css';
import { page } from '../../core/page';
import { onSignInChange } from '../../core/session';
import { readText, writeText } from '../../core/storage';
import { t } from '../../core/text';
import { setPressed } from '../../ui/controls/pressed';
import { type Action, handleActions } from '../../ui/markup/actions';
import { create, html, type Markup, render } from '../../ui/markup/markup';
import { redraw, redrawText } from '../../ui/markup/redraw';
import { openOverlay } from '../../ui/overlays/overlays';
import { dragMiniPlayer } from '../on-air/mini-place';
import {
  audioOnlyIcon,
  closeIcon,
  expandIcon,
  pictureInPictureIcon,
  pictureLayer,
  playIcon,
  shrinkIcon,
  videoIcon,
} from '../on-air/on-air-parts';

const AUDIO_ONLY_KEY = 'kavoron_onair_aonly';

interface FrameParts {
  id: string;
  /** Its own class, beside "oa-player". */
  kind: string;
  label: string;
  /** Beside the video, which lies beneath it, and the messages above it. */
  stage?: Markup;
  /** Around the stage. */
  parts: Markup;
  /** The first button of the small window, and what the one says that makes it large again. */
  miniButton: Markup;
  expandTip: string;
  actions: Readonly<Record<string, Action>>;
  /** The mode has changed: small or large, with or without the picture. */
  onMode?(): void;
}

interface MiniText {
  title: string;
  line: string;
  /** The address of what stands in the picture's place while there is none. */
  cover: string | null | undefined;
}

export interface PlayerFrame {
  readonly element: HTMLElement;
  readonly video: HTMLVideoElement;
  /** Aborts when the player closes: everything that runs for it ends by this. */
  readonly closed: AbortSignal;
  isMini(): boolean;
  isAudioOnly(): boolean;
  expand(): void;
  /** Shows a message above the picture, or none. */
  say(message?: Markup): void;
  drawMini(text: MiniText): void;
  close(): void;
}

/** The usual messages: what the user waits for, what went wrong, and that a press starts the picture. */
export const waitingFor = (text: string) => html`<i class="spinner"></i><p>${t(text)}</p>`;
export const failed = (text: string) =>
  html`<p>${text}</p><button type="button" class="btn secondary" data-click="retry">${t('Nochmal versuchen')}</button>`;
export const pressToPlay = (): Markup =>
  html`<button type="button" class="btn large" data-click="start">${playIcon}${t('Abspielen')}</button>`;

export const audioOnlyButton = (): Markup =>
  html`<button type="button" class="icon-btn" data-click="audio-only"></button>`;
export const shrinkButton = (): Markup =>
  html`<button type="button" class="icon-btn" data-click="shrink" title="${t('Minimieren – weiter schauen, während du Kavoron benutzt')}">${shrinkIcon}</button>`;

const frameMarkup = ({ id, kind, label, stage, parts, miniButton, expandTip }: FrameParts) =>
  html`<section class="oa-player main-only ${kind}" id="${id}" aria-label="${t(label)}">
    <div class="oa-stage">
      <video playsinline crossorigin="anonymous"></video>
      ${stage}
      <div class="oa-message" role="status"></div>
    </div>
    ${parts}
    <div class="oa-mini-bar">
      <span class="cover oa-mini-cover"></span>
      <span class="row-text no-i18n"><b class="row-title"></b><span class="row-sub"></span></span>
      ${miniButton}${audioOnlyButton()}
      <button type="button" class="icon-btn oa-pip" data-click="pip" title="${t('Bild-in-Bild')}">${pictureInPictureIcon}</button>
      <button type="button" class="icon-btn" data-click="expand" title="${t(expandTip)}">${expandIcon}</button>
      <button type="button" class="icon-btn" data-click="close" title="${t('Schließen')}">${closeIcon}</button>
    </div>
  </section>`;

let current: PlayerFrame | undefined;

const closePlayer = (): void => current?.close();

export function startPlayerFrames(): void {
  onSignInChange(closePlayer);
}

function leaveFullscreen(): void {
  if (document.fullscreenElement) void document.exitFullscreen();
}

/** Phones show the picture alone, by their own player where they have one. */
export function toggleFullscreen(picture?: HTMLVideoElement & { webkitEnterFullscreen?(): void }): void {
  if (document.fullscreenElement) leaveFullscreen();
  else if (picture?.webkitEnterFullscreen) picture.webkitEnterFullscreen();
  // Elsewhere it is all of the page, since dialogs and notices have to show too. Where it is refused, nothing changes.
  else (picture ?? document.documentElement).requestFullscreen().catch(() => {});
}

/** Starts the video, or shows a button when the browser wants a press first. */
export async function startVideo({ video, say }: Pick<PlayerFrame, 'video' | 'say'>): Promise<void> {
  try {
    await video.play();
  } catch (failure) {
    if (failure instanceof DOMException && failure.name === 'NotAllowedError') say(pressToPlay());
  }
}

/** Opens a player that fills the window, in the place of the one that is open. */
export function openPlayer(parts: FrameParts): PlayerFrame {
  closePlayer();
  const element = create(frameMarkup(parts));
  const part = <E extends Element>(selector: string) => element.querySelector(selector) as E;
  const video = part<HTMLVideoElement>('video');
  const message = part<HTMLElement>('.oa-message');
  const closing = new AbortController();
  const canLeavePage = document.pictureInPictureEnabled === true;
  let leaveOverlay: (() => void) | undefined;
  let isAudioOnly = readText(AUDIO_ONLY_KEY) === '1';

  function leavePictureInPicture(): void {
    if (document.pictureInPictureElement === video) void document.exitPictureInPicture();
  }

  function showLarge(): void {
    if (leaveOverlay) return;
    element.classList.remove('mini');
    leaveOverlay = openOverlay(element, stepBack, { fillsWindow: true });
  }

  function leaveLarge(): void {
    leaveOverlay?.();
    leaveOverlay = undefined;
  }

  function showSmall(): void {
    if (!leaveOverlay) return;
    leaveFullscreen();
    element.classList.add('mini');
    leaveLarge();
    // It is part of the page from now on, and holds nobody's keyboard.
    element.role = 'region';
    element.ariaModal = null;
    element.style.zIndex = '';
    parts.onMode?.();
  }

  function stepBack(): void {
    if (document.fullscreenElement) leaveFullscreen();
    else showSmall();
  }

  function drawAudioOnly(): void {
    element.classList.toggle('aonly', isAudioOnly);
    for (const button of element.querySelectorAll<HTMLElement>('[data-click="audio-only"]')) {
      render(button, isAudioOnly ? videoIcon : audioOnlyIcon);
      button.title = t(isAudioOnly ? 'Mit Video' : 'Nur Ton');
      setPressed(button, isAudioOnly);
    }
  }

  async function togglePictureInPicture(): Promise<void> {
    if (document.pictureInPictureElement === video) return leavePictureInPicture();
    try {
      await video.requestPictureInPicture();
    } catch {
      page.showToast(t('Bild-in-Bild geht hier nicht'));
    }
  }

  const frame: PlayerFrame = {
    element,
    video,
    closed: closing.signal,
    isMini: () => !leaveOverlay,
    isAudioOnly: () => isAudioOnly,
    expand() {
      leavePictureInPicture();
      showLarge();
      parts.onMode?.();
    },
    say: (markup = html``) => redraw(message, markup),
    drawMini({ title, line, cover }) {
      redrawText(part('.oa-mini-bar .row-title'), title);
      redrawText(part('.oa-mini-bar .row-sub'), line);
      redraw(part('.oa-mini-cover'), html`${pictureLayer(cover)}`);
    },
    close() {
      if (current !== frame) return;
      current = undefined;
      closing.abort();
      leavePictureInPicture();
      if (!frame.isMini()) leaveFullscreen();
      leaveLarge();
      // Ends the download.
      video.pause();
      video.removeAttribute('src');
      video.load();
      element.remove();
    },
  };

  handleActions(element, {
    close: frame.close,
    shrink: showSmall,
    expand: frame.expand,
    pip: () => void togglePictureInPicture(),
    start() {
      frame.say();
      void startVideo(frame);
    },
    'audio-only'() {
      isAudioOnly = !isAudioOnly;
      writeText(AUDIO_ONLY_KEY, isAudioOnly ? '1' : '0');
      if (isAudioOnly) leavePictureInPicture();
      drawAudioOnly();
      parts.onMode?.();
    },
    ...parts.actions,
  });
  part('.oa-stage').addEventListener('click', ({ target }) => {
    if (frame.isMini() && target instanceof Element && !target.closest('button')) frame.expand();
  });

  current = frame;
  element.classList.toggle('pipok', canLeavePage);
  drawAudioOnly();
  dragMiniPlayer(element, part('.oa-mini-bar'));
  document.body.append(element);
  showLarge();
  return frame;
}
