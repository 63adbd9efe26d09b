/** Shows cues and loop on the player's seek bars. */
import './cue-marks.css';
import { state } from '../../core/page';
import { startPoll } from '../../core/poll';
import { t, tf } from '../../core/text';
import type { HotCue } from '../../facades/dj';
import { currentSong, onPlayingChange } from '../../player/playback/what-plays';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html, render } from '../../ui/markup/markup';
import { onLoopChange, runningLoop } from './beat-loop';
import { cuedTrack, cuesOf, deleteCue, LETTERS, onCueChange } from './cue-list';

const BARS = ['npSeek', 'fsSeek', 'dtbSeek'];
/** A map may be ready long after its song has begun. */
const PACE = 1500;

function drawMark({ i, t: time, auto }: HotCue, duration: number) {
  const tip = tf('Hot Cue {0} – Taste {1}', LETTERS[i] ?? '', i + 1);
  const more = auto ? t('automatisch aus der Song-Karte') : t('Rechtsklick = löschen');
  return html`<i class="cue-mark cue-${i} ${auto && 'auto'}" style="left:${(time / duration) * 100}%"
    data-pointerdown="hold" data-click="jump ${i}" data-contextmenu="remove ${i}" title="${tip} · ${more}"></i>`;
}

function draw() {
  const track = cuedTrack();
  const { duration } = currentSong();
  if (track === null || !(duration > 0 && duration < Number.POSITIVE_INFINITY)) return html``;
  const loop = runningLoop();
  const share = (time: number) => Math.min(100, (time / duration) * 100);
  return html`${
    loop &&
    html`<i class="loop-band" style="left:${share(loop.a)}%;width:${share(loop.b) - share(loop.a)}%"></i>`
  }${cuesOf(track)
    .filter(({ t }) => t <= duration)
    .map((cue) => drawMark(cue, duration))}`;
}

export function startCueMarks(jump: (cue: number) => void): void {
  const places = BARS.map((id) => {
    const place = document.createElement('div');
    place.className = 'cue-marks';
    byId(id).append(place);
    handleActions(place, {
      // The bar beneath would seek.
      hold: ({ event }) => event.stopPropagation(),
      jump: ({ index }) => jump(index),
      remove({ event, index }) {
        event.preventDefault();
        deleteCue(index);
      },
    });
    return place;
  });
  let drawn = '';
  const update = () => {
    const marks = draw();
    if (marks.text === drawn) return;
    drawn = marks.text;
    for (const place of places) render(place, marks);
  };
  onCueChange(update);
  onLoopChange(update);
  onPlayingChange(update);
  state.audioEl.addEventListener('durationchange', update);
  startPoll(update, { every: PACE, hidden: 'pause' });
}
