// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { answerWith } from '../../../../test/page';
import { page, provide } from '../../core/page';
import { DEFAULT_DESIGN } from '../design-record/theme-draft';
import {
  loadCommunity,
  loadMine,
  removeDesign,
  type SharedDesign,
  saveDesign,
  sharedDesigns,
} from './shared-designs';

it('takes no older design for the one that the server has never got', async () => {
  const themes = [{ id: 1, name: 'Feierabend', data: DEFAULT_DESIGN, is_public: false }];
  const request = answerWith((_, { json }) => {
    if (json) throw new TypeError('Failed to fetch');
    return { ok: true, themes };
  });
  provide(page, { request });
  await loadMine();
  expect(await saveDesign('Feierabend', '', true, DEFAULT_DESIGN)).toMatchObject({ ok: false });
});

it('takes a deleted design from both lists though the answer was lost', async () => {
  const design = { id: 1, name: 'Feierabend', data: DEFAULT_DESIGN } as SharedDesign;
  let themes = [design];
  const request = answerWith((_, { json }) => {
    if (!json) return { ok: true, themes };
    themes = [];
    throw new TypeError('Failed to fetch');
  });
  provide(page, { request, showToast: () => {} });
  await Promise.all([loadMine(), loadCommunity()]);
  await removeDesign(design);
  expect(sharedDesigns()).toMatchObject({ mine: [], community: [] });
});
