/** The menu of text fields: Electron brings none. */
import { app, type ContextMenuParams, Menu, type WebContents } from 'electron';
import { translatedWords } from './translated-words';

const WORDS = ['Ausschneiden', 'Kopieren', 'Einfügen', 'Alles auswählen'] as const;

async function openEditMenu(
  contents: WebContents,
  { isEditable, editFlags }: ContextMenuParams,
): Promise<void> {
  if (!isEditable) return;
  const [cut = '', copy = '', paste = '', selectAll = ''] = await translatedWords(contents, WORDS);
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
