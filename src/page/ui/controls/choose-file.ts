/** Opens the system's choice of a file. `accept` says which ones it offers, such as "image/*". */
export function chooseFile(accept: string, take: (file: File) => void): void {
  choose({ accept }, ([file]) => file && take(file));
}

/** The same for one or several. */
export function chooseFiles(accept: string, take: (files: readonly File[]) => void): void {
  choose({ accept, multiple: true }, (files) => files.length > 0 && take(files));
}

function choose(
  options: Pick<HTMLInputElement, 'accept'> & Partial<HTMLInputElement>,
  take: (files: readonly File[]) => void,
): void {
  const input = Object.assign(document.createElement('input'), { type: 'file', ...options });
  input.addEventListener('change', () => take([...(input.files ?? [])]));
  input.click();
}
