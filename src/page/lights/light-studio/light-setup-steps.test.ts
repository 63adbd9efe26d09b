// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import type { LightSettings, OutputStatus } from '../../facades/lights';
import { create, html } from '../../ui/markup/markup';
import { stepsGuide } from './light-setup-steps';

const FIXTURES = [{}];

type Found = Partial<Record<'show' | 'ran', boolean>> & { fixtures?: object[]; type?: string };

it.each<[after: string, Found, connected: boolean, next: string | undefined]>([
  ['nothing', {}, false, '1 · Geräte hinzufügen'],
  ['a running show without fixtures', { ran: true, show: true }, true, '1 · Geräte hinzufügen'],
  ['fixtures', { fixtures: FIXTURES }, true, '2 · DMX-Adapter verbinden'],
  ['an adapter that is gone', { fixtures: FIXTURES, type: 'artnet' }, false, '2 · DMX-Adapter verbinden'],
  ['an adapter', { fixtures: FIXTURES, type: 'artnet' }, true, '3 · Show starten'],
  ['a show that ran before', { fixtures: FIXTURES, ran: true }, false, undefined],
])('leads on from %s', (_, { type = 'none', ...found }, connected, next) => {
  const settings = { fixtures: [], show: false, ...found, iface: { type } } as unknown as LightSettings;
  const guide = stepsGuide(settings, { connected } as OutputStatus);
  expect(guide && create(html`<nav>${guide}</nav>`).querySelector('.next')?.textContent).toBe(next);
});
