// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { html, type Markup } from './markup';

it('escapes also what a list holds that came in place of markup or a text', () => {
  // JSON.parse gives any, so plain strings pass as Markup here; textOf escapes them and goes into
  // the nested list by recursion.
  const names: Markup[] = JSON.parse('["<img onerror=alert(1)>", ["<b>"]]');
  expect(html`${names}${[html`<i></i>`]}`.text).toBe('&lt;img onerror=alert(1)&gt;&lt;b&gt;<i></i>');
});
