// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { byId } from '../../ui/markup/elements';
import { openLayer } from '../../ui/overlays/layers';
import { startTour } from './tour';

const isShown = () => document.getElementById('kavTour') !== null;
const step = () => document.querySelector('.kt-count')?.textContent;
const press = (key: string) =>
  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = '<div id="panel"></div>';
  localStorage.clear();
  localStorage.setItem('kavoron_auth_token', 'token');
  startTour();
  return () => {
    if (isShown()) press('Escape');
    vi.clearAllTimers();
  };
});

it('waits until nothing lies above the page, and goes on at the last step when the stored one is gone', () => {
  localStorage.setItem('kavoron_tour_step', '12');
  const close = openLayer(null, { level: 'panel', element: byId('panel') });
  vi.advanceTimersByTime(10_000);
  expect(isShown()).toBe(false);
  close();
  vi.advanceTimersByTime(2000);
  // Nothing is laid out here, so that all steps with a part of the window are left out.
  expect(step()).toBe('Schritt 3 von 3');
  press('ArrowRight');
  expect([isShown(), localStorage.getItem('kavoron_tour_done')]).toEqual([false, '1']);

  startTour();
  vi.advanceTimersByTime(200_000);
  expect(isShown()).toBe(false);
});

it('leaves keys to the field or the button that has the keyboard', () => {
  window.KavoronTour?.start(true);
  document.querySelector('.kt-card')?.insertAdjacentHTML('beforeend', '<input />');
  document.querySelector('input')?.focus();
  for (const key of ['ArrowRight', 'Enter']) press(key);
  expect(step()).toBe('Schritt 1 von 3');
  document.querySelector<HTMLElement>('[data-click="skip"]')?.focus();
  press('Enter');
  expect(step()).toBe('Schritt 1 von 3');
  press('ArrowRight');
  expect(step()).toBe('Schritt 2 von 3');
  press('ArrowLeft');
  expect([step(), localStorage.getItem('kavoron_tour_step')]).toEqual(['Schritt 1 von 3', '0']);
});
