/** A list of stations that the server gives: its rows, or that it is on its way, why it didn't come, or that it is empty. */
import type { Reply } from '../../core/request';
import { onUserChange } from '../../core/session';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import { onPlayingChange } from '../../player/playback/what-plays';
import { createGrowingList } from '../../ui/lists/growing-list';
import { waitingNote } from '../../ui/lists/waiting';
import { type ActionCall, isSecondClick, resolveActions } from '../../ui/markup/actions';
import { create, html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';

/** Quick answers need no note that they are on their way. */
const PATIENCE = 200;

export interface Question<Station> {
  ask(): Promise<Reply<{ stations: Station[] }> & { stations: Station[] }>;
  /** Takes the place of the former stations, which otherwise stay until the answer comes. */
  waiting?: string;
  /** Shows when there is no station. */
  none: Markup;
  /** Shows when the server doesn't say why there is no answer. */
  failure: string;
}

export interface StationList<Station> {
  /** Shows the answer, unless another question follows before it comes. */
  load(question: Question<Station>): Promise<void>;
  /** Whether the last question has been answered. */
  isLoaded(): boolean;
  stations(): readonly Station[];
  /** Draws rows that look different now. */
  draw(): void;
}

interface ListParts<Station> {
  row(station: Station, index: number): Markup;
  play(station: Station): void;
  /** What the buttons of a row do. */
  actions?: Readonly<Record<string, (station: Station, call: ActionCall) => void>>;
  onChange?(): void;
}

export function createStationList<Station>(
  container: HTMLElement,
  { row, play, actions = {}, onChange }: ListParts<Station>,
): StationList<Station> {
  const turn = createTurns();
  let stations: readonly Station[] = [];
  let question: Question<Station> | undefined;
  let isLoaded = false;

  const rows = create(html`<div></div>`);
  const note = create(html`<div></div>`);
  container.append(rows, note);
  const list = createGrowingList(rows, (index) => {
    const station = stations[index];
    return station ? row(station, index) : html``;
  });
  const draw = () => list.show(stations.length);

  function show(found: readonly Station[], text: Markup = html``): void {
    stations = found;
    draw();
    redraw(note, text);
    onChange?.();
  }

  async function load(next: Question<Station>): Promise<void> {
    question = next;
    const isCurrent = turn();
    isLoaded = false;
    const keepsFormer = next.waiting === undefined && stations.length > 0;
    const waiting = setTimeout(() => {
      if (isCurrent() && !keepsFormer) show([], waitingNote(undefined, next.waiting));
    }, PATIENCE);
    const { ok, error, stations: found } = await next.ask();
    clearTimeout(waiting);
    if (!isCurrent()) return;
    isLoaded = ok;
    if (ok) show(found, found.length > 0 ? undefined : next.none);
    else if (!keepsFormer) show([], waitingNote(error ?? t(next.failure)));
  }

  /** A double click would have the station begin anew. */
  const playOnce = (station: Station, call: ActionCall) => {
    if (!isSecondClick(call)) play(station);
  };

  resolveActions(container, (name) => {
    const action = name === 'play' ? playOnce : Object.hasOwn(actions, name) ? actions[name] : undefined;
    if (name === 'retry') return () => question && void load(question);
    return (
      action &&
      ((call) => {
        const station = stations[call.index];
        if (station) action(station, call);
      })
    );
  });
  onPlayingChange(draw);
  onUserChange(() => {
    isLoaded = false;
    show([]);
  });
  return { load, isLoaded: () => isLoaded, stations: () => stations, draw };
}
