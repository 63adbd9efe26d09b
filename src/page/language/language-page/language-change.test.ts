// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import { page, provide } from '../../core/page';
import type { Translator } from '../../facades/language';
import { keepLanguage, startLanguageChange } from './language-change';

it('keeps to the last choice, while the server still translates for an earlier one', async () => {
  const restart = vi.spyOn(location, 'reload').mockImplementation(() => {});
  const finish: Record<string, () => void> = {};
  provide(page, {
    request: answerWith(
      (path) =>
        new Promise((resolve) => {
          finish[path.slice(-2)] = () => resolve({ ok: true, status: 'ready', dict: { Start: path } });
        }),
    ),
  });
  const translator: Partial<Translator> = { lang: 'de', isAuto: false, t: (text) => text };
  window.KavoronI18n = translator as Translator;
  startLanguageChange();

  const choices = ['sv', 'da', 'fi'].map((code) => translator.setLang?.(code));
  for (const code of ['fi', 'sv', 'da']) finish[code]?.();
  await Promise.all(choices);
  expect([localStorage.getItem('kavoron_lang'), restart.mock.calls.length]).toEqual(['fi', 1]);

  const dropped = translator.setLang?.('sv');
  keepLanguage();
  finish['sv']?.();
  await dropped;
  expect([localStorage.getItem('kavoron_lang'), restart.mock.calls.length]).toEqual(['fi', 1]);
});
