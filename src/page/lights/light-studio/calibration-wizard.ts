/**
 * Finds out how a real moving head is mounted: it stands in a pose that the user knows, and the user says where it really
 * points. Only what the real one is sent changes; the room and the show keep their directions.
 */
import './calibration-wizard.css';
import { t } from '../../core/text';
import type { Fixture } from '../../facades/lights';
import { isSecondClick, resolveActions } from '../../ui/markup/actions';
import { html, type Markup, render } from '../../ui/markup/markup';
import { panRange } from '../fixtures/beams';
import { closeModal, drawPane, endTrials, openModal } from './light-studio-window';
import { lights } from './studio-state';

/** The swing around the middle: degrees to each side, radians a second, and milliseconds between its steps. */
const SWING = { reach: 50, speed: 1.2, step: 40 };

const answer = (action: string, symbol: string, text: string, isMain = false): Markup =>
  html`<button type="button" class="btn li-answer ${!isMain && 'secondary'}" data-click="${action}">${symbol && `${symbol} `}${t(text)}</button>`;

/** Into more than -180 and at most 180 degrees. */
const halfTurn = (degrees: number): number =>
  degrees > 180 ? degrees - 360 : degrees <= -180 ? degrees + 360 : degrees;

export function calWizard(fixture: Fixture): void {
  const { calPose, manual, save } = lights();
  const pose = calPose(fixture);
  let swing = 0;
  let isCorrected = false;

  endTrials();
  const host = openModal(
    html`<div class="li-dialog" role="dialog" aria-labelledby="liCalTitle">
      <div class="line"><h3 id="liCalTitle">🧭 ${t('Richtung einmessen')}</h3><button type="button" class="icon-btn push" data-click="close" aria-label="${t('Schließen')}">✕</button></div>
      <div class="stack" id="liCal" aria-live="polite"></div>
    </div>`,
    () => {
      clearInterval(swing);
      save();
      drawPane();
    },
  );

  function show(content: Markup): void {
    const step = host.querySelector('#liCal');
    if (!step) return;
    // Whoever answers by the keyboard finds the same answer under it when the question comes again.
    const action = document.activeElement?.getAttribute('data-click');
    render(step, content);
    const buttons = [...step.querySelectorAll('button')];
    (buttons.find((button) => button.dataset['click'] === action) ?? buttons[0])?.focus();
  }

  function stand(): void {
    clearInterval(swing);
    manual.cal = { id: fixture.id, ...pose };
  }

  function rest(): void {
    clearInterval(swing);
    manual.cal = null;
  }

  function askDirection(): void {
    stand();
    show(html`<p>${t('Die Köpfe leuchten jetzt weiß und sollten schräg nach oben in den Raum zeigen – weg von der Wand, an der das Gerät steht. Wohin zeigen die echten Köpfe?')}</p>
      ${isCorrected && html`<p class="li-done">${t('Korrigiert – schau noch mal hin.')}</p>`}
      ${answer('room', '✓', 'Schräg in den Raum – passt', true)}
      ${answer('wall', '↩', 'Zur Wand dahinter')}
      ${answer('left', '⬅', 'Zur Seite (links)')}
      ${answer('right', '➡', 'Zur Seite (rechts)')}
      ${answer('vertical', '⬆', 'Fast gerade nach oben bzw. unten')}`);
  }

  /** The lamp follows at once, so the question is asked again. */
  function correct(change: Partial<Fixture>): void {
    Object.assign(fixture, change);
    isCorrected = true;
    save();
    askDirection();
  }

  const turn = (degrees: number) => correct({ offP: halfTurn((fixture.offP ?? 0) + degrees) });

  function askSwing(): void {
    stand();
    const start = performance.now();
    swing = window.setInterval(() => {
      const seconds = (performance.now() - start) / 1000;
      const aside = (SWING.reach / panRange(fixture)) * Math.sin(SWING.speed * seconds);
      if (manual.cal) manual.cal.pan = pose.pan + aside;
    }, SWING.step);
    show(html`<p>${t('Jetzt schwenken die Köpfe langsam hin und her. Bleiben sie dabei im Raum, ohne die Wand zu treffen?')}</p>
      ${answer('done', '✓', 'Ja, bleibt im Raum – fertig', true)}
      ${answer('mirrored', '✗', 'Nein, sie treffen die Wand')}`);
  }

  const answers: Readonly<Record<string, () => void>> = {
    close: closeModal,
    room: askSwing,
    wall: () => correct({ flipT: !fixture.flipT }),
    left: () => turn(90),
    right: () => turn(-90),
    vertical() {
      rest();
      show(html`<p class="li-warn">${t('Dann kippt dein Gerät anders als gedacht. Schließ das Fenster und stell bei „Tilt-Mitte“ den Regler so, dass die Köpfe schräg in den Raum zeigen – danach noch einmal einmessen.')}</p>
        ${answer('close', '', 'Verstanden', true)}`);
    },
    mirrored() {
      fixture.flipP = !fixture.flipP;
      save();
      askSwing();
    },
    done() {
      rest();
      show(html`<p class="li-done">✓ ${t('Eingemessen. Die Show nutzt ab jetzt die richtige Richtung – auch „Wand hinter den Geräten nicht anleuchten“ passt jetzt zum echten Gerät.')}</p>
        ${answer('close', '', 'Schließen', true)}`);
    },
  };
  resolveActions(host.firstElementChild as HTMLElement, (name) => (call) => {
    // The next question already lies under the second half of a double click.
    if (!isSecondClick(call)) answers[name]?.();
  });
  askDirection();
}
