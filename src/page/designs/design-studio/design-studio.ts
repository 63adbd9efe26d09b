/** Edits designs while the page shows them. It is loaded when it is opened for the first time. */
import { page, state } from '../../core/page';
import { onUserChange } from '../../core/session';
import { t, tf } from '../../core/text';
import type { DesignStudioTab, ThemeDraft } from '../../facades/designs';
import { chosenIn } from '../../frame/preview-tiles/tiles';
import { type ActionCall, handleActions, isSecondClick, once } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { openLayer } from '../../ui/overlays/layers';
import { commitDesign, committedDesign, showCommitted } from '../design-record/committed-design';
import { PRESETS } from '../design-record/presets';
import { classicTheme } from '../design-record/stored-design';
import { DEFAULT_DESIGN, readColor } from '../design-record/theme-draft';
import { chooseCategory } from './colors-tab';
import { isNumberField } from './design-sliders';
import { chooseLayout, chooseTab, drawDesignStudio, panel, showDraft } from './design-studio-panel';
import { chooseSection, shownSection, showSaveForm } from './designs-tab';
import {
  beginDraft,
  changeDraft,
  currentDraft,
  dragDraft,
  endDraft,
  isChanged,
  originOfDraft,
  setDraft,
} from './edited-design';
import {
  countUse,
  likeDesign,
  loadCommunity,
  loadMine,
  onSharedDesigns,
  removeDesign,
  type SharedDesign,
  saveDesign,
  setPublic,
  sharedDesigns,
  wish,
} from './shared-designs';

export { currentDraft } from './edited-design';

let leaveLayer = () => {};
/** What the fullscreen player showed before, for a classic theme that comes back. */
let formerStyle = '';

/**
 * With a draft at hand this just changes the tab and redraws; the draft and `formerStyle` stay.
 * Setting up belongs to the start of a draft, or a second call would take a previewed style for
 * the former one.
 */
export function openDesignStudio(tab?: DesignStudioTab): void {
  chooseTab(tab);
  if (!currentDraft()) {
    beginDraft();
    formerStyle = state.fsTheme;
    showSaveForm(false);
    // Closing takes away the class alone, so the panel stays in the document and is appended once.
    if (!panel.isConnected) document.body.append(panel);
    // The panel comes in from the side, so it has to be laid out there first.
    panel.getBoundingClientRect();
    panel.classList.add('open');
    leaveLayer = openLayer(() => void closeDesignStudio(), { level: 'panel', element: panel });
    if (sharedDesigns().mine.length === 0) void loadMine();
  }
  drawDesignStudio();
}

/**
 * The draft is gone after this, so callers that still need it read it first. Ending it also makes
 * `isOpen` false, which lets a fullscreen style set afterwards count as a choice and not as a
 * preview.
 */
function leave(): void {
  endDraft();
  panel.classList.remove('open');
  leaveLayer();
}

/** One that was chosen outside the studio meanwhile stays. */
function endPreviewOfStyle({ fs_visualizer_theme: style }: ThemeDraft): void {
  // With 'cover' in the draft and another style before, the former one returns only while 'cover'
  // still shows. If the player shows a third style by now, nothing is touched.
  if (state.fsTheme === style && style !== formerStyle) page.setFsTheme(formerStyle);
}

/** Puts back what is in force; a change that nobody has taken over is asked for, unless the caller knows better. */
export async function closeDesignStudio(knows = false): Promise<void> {
  const question = t('Änderungen verwerfen? Dein Entwurf wurde noch nicht übernommen.');
  // `knows` skips the question, as it must when the window goes away and nobody can answer.
  if (!knows && isChanged() && !(await page.showConfirm(question))) return;
  // Read after the question, because the draft may have ended while it stood open. The check below
  // also lets the calls at "pagehide" and at a change of user pass when the studio is closed.
  const draft = currentDraft();
  if (!draft) return;
  leave();
  showCommitted();
  // A committed design has a fullscreen style of its own; just under a classic theme does the
  // former one have to be put back.
  if (!committedDesign()) endPreviewOfStyle(draft);
}

function takeOver(): void {
  // Both are read before `leave` ends the draft. The origin is the shared design it came from,
  // whose use is counted unless it is the user's own.
  const [draft, origin] = [currentDraft(), originOfDraft()];
  if (!draft) return;
  leave();
  commitDesign(draft);
  if (origin && !origin.mine) countUse(origin);
  page.showToast(t('Design übernommen'));
}

/**
 * Drops the draft without a question. `applyTheme` is wrapped by the design record, which commits
 * null before the theme is laid, so the design is off by the time the fullscreen style is put
 * back.
 */
function goClassic(): void {
  const draft = currentDraft();
  leave();
  page.applyTheme(classicTheme());
  if (draft) endPreviewOfStyle(draft);
}

function edit(fields: Partial<ThemeDraft>): void {
  changeDraft(fields);
  drawDesignStudio();
}

/**
 * Without a design, as for a preset index out of range, the draft stays as it is.
 */
function pick(design: object | undefined, from?: SharedDesign): void {
  if (!design) return;
  setDraft(design, from);
  drawDesignStudio();
}

/**
 * One handler for all groups of buttons, told apart by field: section and category belong to the
 * studio, `chooseLayout` claims the layout's two, and the rest goes into the draft. A click on
 * 'cover' under viz_color_mode ends as `{ viz_color_mode: 'cover' }`.
 */
function choose({ event, argument: field }: ActionCall): void {
  const value = chosenIn(event);
  if (value === undefined) return;
  if (field === 'section') openSection(value);
  else if (field === 'category') chooseCategory(value);
  else if (!chooseLayout(field, value)) changeDraft({ [field]: value });
  drawDesignStudio();
}

/**
 * The user's own designs are loaded at each visit, the community's just while there are none yet.
 */
function openSection(section: string): void {
  chooseSection(section);
  if (shownSection() === 'mine') void loadMine();
  if (shownSection() === 'community' && sharedDesigns().community.length === 0) void loadCommunity();
}

const inputOf = ({ element }: ActionCall) => element as HTMLInputElement;

/**
 * Inputs give text, so "90" becomes 90 for a slider, and a picker's "#ff8a3d" becomes "#FF8A3D",
 * the form that swatches are compared with. Only values are shown here; a redraw for every
 * movement is left to "settle".
 */
function drag(call: ActionCall): void {
  const { argument: field } = call;
  const { value } = inputOf(call);
  dragDraft({ [field]: isNumberField(field) ? Number(value) : value.toUpperCase() });
  showDraft();
}

function leaveSaveForm(): void {
  // Asked before the redraw takes the form away. Focus then moves to the button that opens it, or
  // keyboard users would lose their place.
  const hadFocus = document.activeElement?.closest('.ds-save');
  showSaveForm(false);
  drawDesignStudio();
  if (hadFocus) panel.querySelector<HTMLElement>('[data-click="openSave"]')?.focus();
}

/**
 * Name, text and draft are read before the wait, so the request holds what was there at the press.
 * Without a name nothing is sent. On failure the form stays open with its entries: the message
 * tells a server that did not answer from one that gave its own error.
 */
async function save(): Promise<void> {
  const [name, description] = ['dsName', 'dsDesc'].map((id) => byId(id, HTMLInputElement).value.trim());
  const message = byId('dsSaveMsg');
  const draft = currentDraft();
  if (!draft) return;
  if (!name) {
    message.textContent = t('Bitte einen Namen eingeben.');
    return;
  }
  message.textContent = t('Speichere …');
  const reply = await saveDesign(name, description ?? '', byId('dsPublic', HTMLInputElement).checked, draft);
  if (reply.ok) {
    leaveSaveForm();
    page.showToast(tf('Design „{0}“ gespeichert', name));
  } else {
    message.textContent = reply.unanswered
      ? t('Speichern fehlgeschlagen – Server erreichbar?')
      : (reply.error ?? t('Speichern fehlgeschlagen'));
  }
}

async function remove(design: SharedDesign | undefined): Promise<void> {
  if (design && (await page.showConfirm(tf('„{0}“ wirklich löschen?', design.name))))
    await removeDesign(design);
}

const mineAt = (index: number) => sharedDesigns().mine[index];
const communityAt = (index: number) => sharedDesigns().community[index];

/**
 * Turns 'new' into 'popular' and anything else into 'new', then loads the list again in that
 * order.
 */
function sort(): void {
  wish.sort = wish.sort === 'new' ? 'popular' : 'new';
  void loadCommunity();
}

// Lists arrive some time after they are asked for; this brings them on screen, and does nothing
// while the studio is closed.
onSharedDesigns(drawDesignStudio);
// A preview ends with the window, or the next start would take it for a choice.
window.addEventListener('pagehide', () => void closeDesignStudio(true));
// Nor is a draft for who signs in next.
onUserChange(() => void closeDesignStudio(true));
// The names are those in the markup's "data-click", "data-input" and "data-change"; what follows
// the name there is the argument. "slide lyrics_scale" calls `slide` with 'lyrics_scale'.
handleActions(panel, {
  close: () => void closeDesignStudio(),
  apply: takeOver,
  classic: goClassic,
  // Fills the draft alone; the design in force changes when the draft is taken over.
  reset: () => pick(DEFAULT_DESIGN),
  tab({ event }) {
    chooseTab(chosenIn(event));
    drawDesignStudio();
  },

  choose,
  category({ argument }) {
    chooseCategory(argument);
    drawDesignStudio();
  },
  switch: (call) => edit({ [call.argument]: inputOf(call).checked }),
  slide: drag,
  drag,
  settle: drawDesignStudio,
  // "ff8a3d" is taken as "#FF8A3D". For "red" `readColor` gives undefined, and `showDraft` puts
  // the draft's colour back into the field.
  type(call) {
    const color = readColor(inputOf(call).value);
    if (color) edit({ [call.argument]: color });
    else showDraft();
  },

  preset: ({ index }) => pick(PRESETS[index]?.data),
  mine: ({ index }) => pickShared(mineAt(index)),
  community: ({ index }) => pickShared(communityAt(index)),
  publish({ index }) {
    const design = mineAt(index);
    if (design) void setPublic(design, !design.is_public);
  },
  remove(call) {
    if (!isSecondClick(call)) void remove(mineAt(call.index));
  },
  like({ index }) {
    const design = communityAt(index);
    if (design) void likeDesign(design);
  },
  sort,
  // Just remembers the text; the search starts with Enter.
  query: (call) => (wish.query = inputOf(call).value),
  search({ event }) {
    if (event instanceof KeyboardEvent && event.key === 'Enter') void loadCommunity();
  },

  openSave() {
    showSaveForm(true);
    // The name field exists only once the form is drawn, so focus comes last.
    drawDesignStudio();
    byId('dsName').focus();
  },
  cancelSave: leaveSaveForm,
  save({ event, element }) {
    // Keeps the browser from sending the form itself, which would load the page anew.
    event.preventDefault();
    void once({ element: element.querySelector('[type="submit"]') as HTMLElement }, save);
  },
});

/**
 * Data that is no object is replaced by an empty one. The shared design goes along as the origin,
 * by which `takeOver` later counts its use.
 */
function pickShared(design: SharedDesign | undefined): void {
  pick(design?.data instanceof Object ? design.data : {}, design);
}
