const JPEG_QUALITY = 0.92;

/**
 * Writes the file beside the page: `toBlob` of a canvas would wait until the page is idle, for seconds where a drawing
 * moves for ever. The bitmap is used up.
 */
export async function encodePicture(bitmap: ImageBitmap, format: 'png' | 'jpeg' = 'png'): Promise<Blob> {
  const worker = new Worker(new URL('./picture.worker.ts', import.meta.url), { type: 'module' });
  try {
    return await new Promise<Blob>((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<Blob>) => resolve(data);
      worker.onerror = ({ message }) => reject(new Error(message));
      worker.postMessage({ bitmap, type: `image/${format}`, quality: JPEG_QUALITY }, [bitmap]);
    });
  } finally {
    worker.terminate();
  }
}
