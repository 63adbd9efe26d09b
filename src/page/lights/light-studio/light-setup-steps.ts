/** The way from nothing to the first moving light. */
import { t } from '../../core/text';
import type { LightSettings, OutputStatus } from '../../facades/lights';
import { html, type Markup } from '../../ui/markup/markup';

/** Undefined once the show has run with fixtures: whoever got there knows the way. */
export function stepsGuide(settings: LightSettings, { connected }: OutputStatus): Markup | undefined {
  const { fixtures, iface, show, ran } = settings;
  if (ran && fixtures.length > 0) return undefined;
  const steps = [
    {
      tab: 'fx',
      label: 'Geräte hinzufügen',
      isDone: fixtures.length > 0,
      help: 'Such deine Scheinwerfer aus der Liste. Der Raum zeigt sofort, was sie tun.',
    },
    {
      tab: 'conn',
      label: 'DMX-Adapter verbinden',
      isDone: iface.type !== 'none' && connected,
      help: 'Noch kein Adapter da? Starte die Show trotzdem: Der Raum zeigt sie als Vorschau.',
    },
    {
      tab: 'show',
      label: 'Show starten',
      isDone: show,
      help: 'Alles bereit. Danach einen Song abspielen – oder den Probelauf starten.',
    },
  ];
  const next = steps.find(({ isDone }) => !isDone);
  const buttons = steps.map((step, index) => {
    const look = step.isDone ? 'quiet done' : step === next ? 'next' : 'secondary';
    const mark = step.isDone ? '✓' : index + 1;
    return html`${index > 0 && html`<i aria-hidden="true">›</i>`}<button type="button" class="btn small ${look}" data-click="step ${step.tab}">${mark} · ${t(step.label)}</button>`;
  });
  return html`<div class="line">${buttons}</div>${next && html`<p class="li-note">${t(next.help)}</p>`}`;
}
