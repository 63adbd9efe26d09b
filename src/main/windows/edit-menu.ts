/** The menu of text fields: Electron brings none. */
import { app, type ContextMenuParams, type Event, Menu } from 'electron';

function openEditMenu(_: Event, { isEditable, editFlags }: ContextMenuParams): void {
  if (!isEditable) return;
  Menu.buildFromTemplate([
    { role: 'cut', label: 'Ausschneiden', enabled: editFlags.canCut },
    { role: 'copy', label: 'Kopieren', enabled: editFlags.canCopy },
    { role: 'paste', label: 'Einfügen', enabled: editFlags.canPaste },
    { type: 'separator' },
    { role: 'selectAll', label: 'Alles auswählen', enabled: editFlags.canSelectAll },
  ]).popup();
}

export function startEditMenu(): void {
  app.on('web-contents-created', (_, contents) => contents.on('context-menu', openEditMenu));
}
