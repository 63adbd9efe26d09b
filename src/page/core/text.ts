/** Small functions for the texts that the page shows. */

const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

export function escapeHtml(text: string | null | undefined): string {
  return (text ?? '').replace(/[&<>"']/g, (character) => ENTITIES[character] ?? character);
}

/** Minutes and seconds, such as 3:07; an hour counts as 60 minutes. */
export function formatTime(milliseconds: number | null | undefined): string {
  const seconds = Math.max(0, Math.floor((milliseconds || 0) / 1000));
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

/** The text in the user's language, or the German text itself while the translator can't help. */
export function t(german: string): string {
  return window.KavoronI18n?.t(german) ?? german;
}

/** Like `t`, with `{0}`, `{1}` … filled in after the translation. */
export function tf(german: string, ...values: (string | number)[]): string {
  return t(german).replace(/\{(\d+)\}/g, (placeholder, index) =>
    String(values[Number(index)] ?? placeholder),
  );
}
