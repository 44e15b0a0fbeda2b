export const PICTURE_TYPES = ['image/png', 'image/jpeg', 'image/webp'];
const MOST_BYTES = 2 * 1024 * 1024;

export type PictureRefusal = 'type' | 'size' | 'broken' | 'small';

/** A chosen picture as a data URL, or why it can't be taken. `least` is the width and height that it must have. */
export async function readPicture(file: File, least = 1): Promise<{ data: string } | { refusal: PictureRefusal }> {
  if (!PICTURE_TYPES.includes(file.type)) return { refusal: 'type' };
  if (file.size > MOST_BYTES) return { refusal: 'size' };
  const data = await new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
  const picture = Object.assign(new Image(), { src: data });
  try {
    await picture.decode();
  } catch {
    return { refusal: 'broken' };
  }
  return Math.min(picture.naturalWidth, picture.naturalHeight) < least ? { refusal: 'small' } : { data };
}
