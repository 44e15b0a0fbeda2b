export interface CaptureOptions {
  /** What lies behind the element. */
  background?: string;
  /** Selectors of the parts that the picture leaves out. */
  without?: string[];
}

/** A picture of an element as it stands on the page, sharp also on dense screens. */
export async function captureElement(
  element: HTMLElement,
  { background, without = [] }: CaptureOptions = {},
): Promise<Blob> {
  const { snapdom } = await import('@zumer/snapdom');
  return snapdom.toBlob(element, { type: 'png', scale: 2, backgroundColor: background, exclude: without });
}
