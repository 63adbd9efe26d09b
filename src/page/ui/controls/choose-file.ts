/** Opens the system's choice of a file. `accept` says which ones it offers, such as "image/*". */
import { assign } from '../../../shared/assign';
export function chooseFile(accept: string, take: (file: File) => void): void {
  choose(accept, false, ([file]) => file && take(file));
}

/** The same for one or several. */
export function chooseFiles(accept: string, take: (files: readonly File[]) => void): void {
  choose(accept, true, (files) => files.length > 0 && take(files));
}

function choose(accept: string, multiple: boolean, take: (files: readonly File[]) => void): void {
  const input = document.createElement('input');
  assign(input, { type: 'file', accept, multiple });
  input.addEventListener('change', () => take([...(input.files ?? [])]));
  input.click();
}
