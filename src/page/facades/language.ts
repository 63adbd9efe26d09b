/** What the translator offers the rest of the page. */

export interface LanguagePickerOptions {
  /** Restarts the page for the language in force as well. */
  always?: boolean;
  /** A change begins. */
  onChoose?: (code: string) => void;
  /** There was nothing to change. */
  onDone?: (code: string) => void;
}

export interface Translator {
  /** The code of the language in force; it never changes while the page lives. */
  readonly lang: string;
  /** Whether the server made its translation. */
  readonly isAuto: boolean;
  t(german: string): string;
  /** Fills `{0}`, `{1}` … in after the translation. */
  tf(german: string, ...values: (string | number)[]): string;
  /** The German text of what a node shows. */
  src(node: Node | null): string;
  /**
   * Restarts the page in that language; the progress is a percentage. Fails when the server has no translation. This and
   * the picker are there once the page's modules have started.
   */
  setLang?(code: string, onProgress?: (percent: number) => void): Promise<void>;
  renderPicker?(host: Element, options?: LanguagePickerOptions): void;
  /** The languages that the program brings along, by their codes: own names and flags. */
  readonly builtin: Readonly<Record<string, string>>;
  readonly flags: Readonly<Record<string, string>>;
  retranslate(): void;
}

declare global {
  interface Window {
    KavoronI18n?: Translator;
  }
}
