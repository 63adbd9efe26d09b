/** The menu of text fields: Electron brings none. */
import { app, type ContextMenuParams, Menu, type WebContents } from 'electron';
import { isMainPage } from '../pages';

const WORDS = ['Ausschneiden', 'Kopieren', 'Einfügen', 'Alles auswählen'] as const;

/** Only the page knows the user's language; other sites' pages have a German menu. */
async function translatedWords(contents: WebContents): Promise<readonly string[]> {
  if (!isMainPage(contents.getURL())) return WORDS;
  const translate = `${JSON.stringify(WORDS)}.map((word) => String(window.KavoronI18n?.t(word) ?? word))`;
  try {
    return await contents.executeJavaScript(translate);
  } catch {
    return WORDS;
  }
}

async function openEditMenu(
  contents: WebContents,
  { isEditable, editFlags }: ContextMenuParams,
): Promise<void> {
  if (!isEditable) return;
  const [cut = '', copy = '', paste = '', selectAll = ''] = await translatedWords(contents);
  Menu.buildFromTemplate([
    { role: 'cut', label: cut, enabled: editFlags.canCut },
    { role: 'copy', label: copy, enabled: editFlags.canCopy },
    { role: 'paste', label: paste, enabled: editFlags.canPaste },
    { type: 'separator' },
    { role: 'selectAll', label: selectAll, enabled: editFlags.canSelectAll },
  ]).popup();
}

export function startEditMenu(): void {
  app.on('web-contents-created', (_, contents) =>
    contents.on('context-menu', (_, params) => void openEditMenu(contents, params)),
  );
}
