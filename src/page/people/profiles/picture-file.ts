/** Pictures that the user chooses from the computer. */
import { page } from '../../core/page';
import { t } from '../../core/text';
import { chooseFile } from '../../ui/controls/choose-file';

const LARGEST = 12 * 1024 * 1024;

/** Opens the system's choice; a picture that is too large is refused with a notice. */
export function choosePicture(take: (file: File) => void): void {
  chooseFile('image/*', (file) => {
    if (file.size > LARGEST) page.showToast(t('Bild zu groß (max. 12 MB)'));
    else take(file);
  });
}

/** The file as a data address. */
export function dataAddress(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}

/** The largest square in the middle, with edges of at most `largest` pixels; fails when it can't be read. */
export async function squarePicture(file: Blob, largest: number): Promise<Blob> {
  const picture = await createImageBitmap(file);
  const side = Math.min(picture.width, picture.height);
  const size = Math.min(largest, side);
  const canvas = new OffscreenCanvas(size, size);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('There is no canvas');
  // What is transparent would turn black.
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, size, size);
  context.imageSmoothingQuality = 'high';
  const [left, top] = [(picture.width - side) / 2, (picture.height - side) / 2];
  context.drawImage(picture, left, top, side, side, 0, 0, size, size);
  picture.close();
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 });
}
