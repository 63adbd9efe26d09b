/** The menu of an uploaded song, which opens from the shelf and from an album. */
import { page } from '../../core/page';
import { grouped, isolated, joinFacts, t, tf } from '../../core/text';
import type { UploadRecord } from '../../facades/music';
import { openSettings } from '../../frame/settings/shown-section';
import { copy } from '../../ui/controls/clipboard';
import { handleActions } from '../../ui/markup/actions';
import {
  albumIcon,
  copyIcon,
  downloadIcon,
  editIcon,
  heartFilledIcon,
  heartIcon,
  pauseIcon,
  playIcon,
  trashIcon,
  userIcon,
  warningIcon,
} from '../../ui/markup/icons';
import { create, html, type Markup, render } from '../../ui/markup/markup';
import { openMenu } from '../../ui/overlays/menu';
import { uploadDialogs } from './upload-dialogs';
import { saveUpload, toggleUploadLike } from './upload-marks';
import { isUploadSounding, playUploads } from './upload-playback';

interface Entry {
  icon: Markup;
  text: string;
  run(): unknown;
  isDangerous?: boolean;
}

/** The uploader's profile card beside the element, or the user's own account. */
export function showUploader({ mine, uploader }: UploadRecord, anchor: HTMLElement): void {
  if (mine) openSettings('account');
  else window.KavoronProfileUI?.openCard(uploader.id, anchor);
}

async function copyTitle({ artist, title }: UploadRecord): Promise<void> {
  const isCopied = await copy([artist, title].filter(Boolean).join(' - '));
  page.showToast(t(isCopied ? 'Kopiert' : 'Fehler'));
}

/** What the menu offers, in groups with a line between them. */
function entriesFor(list: readonly UploadRecord[], index: number, song: UploadRecord, anchor: HTMLElement) {
  const { mine, liked, album, uploader } = song;
  const isSounding = isUploadSounding(song);
  const play: Entry = {
    icon: isSounding ? pauseIcon : playIcon,
    text: t(isSounding ? 'Pause' : 'Abspielen'),
    run: () => playUploads(list, index),
  };
  const save: Entry = {
    icon: downloadIcon,
    text: t(song.in_library ? 'Schon in deiner Bibliothek' : 'In meine Bibliothek'),
    run: () => saveUpload(song),
  };
  const like: Entry = {
    icon: liked ? heartFilledIcon : heartIcon,
    text: t(liked ? 'Gefällt mir nicht mehr' : 'Gefällt mir'),
    run: () => toggleUploadLike(song),
  };
  const profile: Entry = {
    icon: userIcon,
    text: `${t('Profil von')} ${isolated(uploader.name)}`,
    run: () => showUploader(song, anchor),
  };
  const copy: Entry = { icon: copyIcon, text: t('Titel kopieren'), run: () => copyTitle(song) };
  const toAlbum: Entry[] = album
    ? [
        {
          icon: albumIcon,
          text: tf('Zum Album „{0}“', album.title),
          run: () => uploadDialogs.showAlbum(album.id),
        },
      ]
    : [];
  const own: Entry[] = [
    { icon: editIcon, text: t('Bearbeiten'), run: () => uploadDialogs.editSong(song) },
    { icon: trashIcon, text: t('Löschen'), run: () => uploadDialogs.deleteSong(song), isDangerous: true },
  ];
  const report: Entry = {
    icon: warningIcon,
    text: t('Melden'),
    run: () => uploadDialogs.reportSong(song),
    isDangerous: true,
  };
  return mine
    ? [[play, like, ...toAlbum, copy], own]
    : [[play, save, like, profile, ...toAlbum, copy], [report]];
}

const menu = create(html`<div class="main-only menu no-i18n" id="ucMenu"></div>`);
let entries: readonly Entry[] = [];

const entryMarkup = ({ icon, text, isDangerous }: Entry, index: number) =>
  html`<button type="button" class="menu-item ${isDangerous && 'danger'}" data-click="run ${index}">${icon}<span>${text}</span></button>`;

const GAP = 6;
const MARGIN = 8;

/** Below the anchor, or above it where there is no room. */
export function openUploadMenu(list: readonly UploadRecord[], index: number, anchor: HTMLElement): void {
  const song = list[index];
  if (!song) return;
  const groups = entriesFor(list, index, song, anchor);
  entries = groups.flat();
  const lines = groups.map((group) => group.map((entry) => entryMarkup(entry, entries.indexOf(entry))));
  const heard = song.plays > 0 && `${grouped(song.plays)} × ${t('gehört')}`;
  render(
    menu,
    html`<div class="upload-menu-head"><b>${song.title}</b><small>${joinFacts(song.artist, heard)}</small></div>
      ${lines.map((line, place) => html`${place > 0 && html`<div class="menu-line"></div>`}${line}`)}`,
  );
  const { right, top, bottom } = anchor.getBoundingClientRect();
  const { offsetWidth: width, offsetHeight: height } = menu;
  const isRoomBelow = bottom + height + MARGIN <= window.innerHeight;
  openMenu(menu, right - width, isRoomBelow ? bottom + GAP : top - GAP - height);
}

export function startUploadMenu(): void {
  document.body.append(menu);
  handleActions(menu, { run: ({ index }) => void entries[index]?.run() });
}
