// Right clicks open no menu of the browser's: the program hears of those that the page leaves alone. Runs as text,
// before any script of the page.

export function watchRightClicks(tell: (what: 'context-menu', details: object) => void): void {
  const report = (event: MouseEvent): void => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    const target = event.composedPath()[0];
    const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
    const isEditable = isField
      ? target.selectionStart !== null && !target.readOnly && !target.disabled
      : target instanceof HTMLElement && target.isContentEditable;
    const selectionText = String(getSelection());
    const canCopy = selectionText !== '' && !(isField && target.type === 'password');
    tell('context-menu', {
      x: event.clientX,
      y: event.clientY,
      isEditable,
      selectionText,
      editFlags: { canCut: canCopy && isEditable, canCopy, canPaste: isEditable, canSelectAll: true },
    });
  };
  // The last listener of all, so that it knows what the page has done.
  addEventListener('contextmenu', () => addEventListener('contextmenu', report, { once: true }), {
    capture: true,
  });
}
