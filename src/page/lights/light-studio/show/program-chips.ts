/** The programs that run, and those that the user fixes or keeps out. */
import { t } from '../../../core/text';
import { setPressed } from '../../../ui/controls/pressed';
import type { Action } from '../../../ui/markup/actions';
import { html, type Markup } from '../../../ui/markup/markup';
import { redraw, redrawText } from '../../../ui/markup/redraw';
import { nextProgram as leaveProgram, PROGS, setProgram } from '../../light-core/programs';
import { rig, save } from '../../light-show/show-rig';
import { MN, PN } from '../light-studio-tables';
import { part, root } from '../light-studio-window';

const GROUPS = [
  { kind: 'par', fixed: 'parProg', label: 'Scheinwerfer', names: PN },
  { kind: 'mh', fixed: 'mhProg', label: 'Moving Heads', names: MN },
] as const;

const nameOf = (names: Readonly<Record<string, string>>, program: string) => t(names[program] ?? program);
const followsBass = (program: string) => /kick|bass|bounce/.test(program);

export const programGroups = (): Markup =>
  html`${GROUPS.map(
    ({ kind, label, names }) => html`<div class="stack li-programs">
      <div class="line small"><span>${t(label)}</span><b class="push" id="liP_${kind}"></b></div>
      <div class="li-chips">
        <button type="button" class="chip" data-click="${kind} ">${t('Automatisch')}</button>
        ${PROGS[kind].map((program) => html`<button type="button" class="chip ${followsBass(program) && 'bass'}" data-click="${kind} ${program}" data-contextmenu="skip ${program}">${nameOf(names, program)}</button>`)}
      </div>
    </div>`,
  )}`;

/** Marks the chips, and names the programs that run above the stage. */
export function progState(): void {
  const { settings, music, programs, manual } = rig;
  const isRunning = settings.show && music.playing;
  for (const { kind, fixed, names } of GROUPS) {
    const current = isRunning ? programs[kind] : undefined;
    for (const chip of root.querySelectorAll<HTMLElement>(`.li-programs [data-click^="${kind} "]`)) {
      const program = chip.dataset['click']?.slice(kind.length + 1) ?? '';
      setPressed(chip, program === (manual[fixed] ?? ''), 'sel');
      chip.classList.toggle('run', program === current);
      chip.classList.toggle('skip', settings.skip.includes(program));
    }
    const heading = root.querySelector(`#liP_${kind}`);
    if (heading) redrawText(heading, current ? nameOf(names, current) : '');
  }
  const hasHeads = settings.fixtures.some(({ k }) => k === 'mh');
  part('#liPname').hidden = !isRunning;
  redraw(
    part('#liPname'),
    html`${GROUPS.map(({ kind, label, names }) => (kind === 'par' || hasHeads) && html`<div>${t(label)}: <b>${nameOf(names, programs[kind])}</b></div>`).filter((line) => line !== false)}`,
  );
}

export function nextProgram(): void {
  leaveProgram(rig);
  progState();
}

const fix =
  (kind: 'par' | 'mh'): Action =>
  ({ argument }) => {
    setProgram(rig, kind, argument);
    progState();
  };

export const programActions: Readonly<Record<string, Action>> = {
  par: fix('par'),
  mh: fix('mh'),
  /** Keeps it out of the automatic choice, or lets it back in. */
  skip({ event, argument }) {
    event.preventDefault();
    const { settings } = rig;
    settings.skip = settings.skip.includes(argument)
      ? settings.skip.filter((program) => program !== argument)
      : [...settings.skip, argument];
    save();
    progState();
  },
};
