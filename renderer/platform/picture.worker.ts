/** Writes a drawn picture as a file. */
self.onmessage = ({ data }: MessageEvent<{ bitmap: ImageBitmap } & ImageEncodeOptions>) => {
  const { bitmap, ...format } = data;
  const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
  canvas.getContext('bitmaprenderer')!.transferFromImageBitmap(bitmap);
  // A failed encoding posts no message: `reportError` raises it as an uncaught error, which
  // reaches the worker's `error` event.
  canvas.convertToBlob(format).then((picture) => self.postMessage(picture), reportError);
};
