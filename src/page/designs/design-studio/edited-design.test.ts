// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { provide, state } from '../../core/page';
import { DEFAULT_DESIGN } from '../design-record/theme-draft';
import { beginDraft, changeDraft, currentDraft, isChanged } from './edited-design';

it('begins under a classic theme with its colours, and counts only what differs from that as a change', () => {
  provide(state, { fsTheme: 'cover' });
  localStorage.setItem('kavoron_theme', 'light');
  beginDraft();
  expect(isChanged()).toBe(false);
  changeDraft({ cover_glow: true });
  expect(currentDraft()).toMatchObject({ background: '#F2F3F7', accent: '#0091B3', cover_glow: true });
  expect(isChanged()).toBe(true);
  changeDraft({ cover_glow: false });
  expect(isChanged()).toBe(false);
  changeDraft(DEFAULT_DESIGN);
  expect(isChanged()).toBe(true);
});
