import { encodePicture } from './encodePicture';

export interface CaptureOptions {
  /** What lies behind the element. */
  background?: string;
  /** Selectors of the parts that the picture leaves out. */
  without?: string[];
  /** "jpeg" is much the quicker one for large pictures, and for pages of a PDF. */
  format?: 'png' | 'jpeg';
  /** Points of the picture for one of the page. There are fewer where the picture would be too large to draw. */
  scale?: number;
}

/** A picture of an element as it stands on the page, sharp also on dense screens. */
export async function captureElement(element: HTMLElement, options: CaptureOptions = {}): Promise<Blob> {
  const canvas = await drawElement(element, options);
  return encodePicture(await createImageBitmap(canvas), options.format);
}

/** The same as it was drawn, for a frame that can't write files: whoever is outside does that with `encodePicture`. */
export async function drawElement(
  element: HTMLElement,
  { background, without = [], format = 'png', scale = 2 }: CaptureOptions = {},
): Promise<HTMLCanvasElement> {
  const { snapdom } = await import('@zumer/snapdom');
  const { offsetWidth: width, offsetHeight: height } = element;
  const release = holdStickyParts(element);
  try {
    const picture = await snapdom(element, {
      format,
      width: Math.floor(width * captureScale({ width, height }, scale)), // however small it is shown
      dpr: 1,
      backgroundColor: background,
      exclude: without,
    });
    return await picture.toCanvas();
  } finally {
    release();
  }
}

/**
 * Nothing scrolls in a picture, and what sticks to the edge of a scrolled part would lie outside it. So it is put to its
 * place for that time. Returns the function that lets it go.
 */
function holdStickyParts(root: HTMLElement): () => void {
  const scrolled = [...root.querySelectorAll('*')].filter(({ scrollLeft, scrollTop }) => scrollLeft || scrollTop);
  const parts = new Set(scrolled.flatMap((part) => [...part.querySelectorAll<HTMLElement>('*')]));
  const sticky = [...parts].filter((part) => getComputedStyle(part).position === 'sticky');
  const places = sticky.map(({ offsetLeft, offsetTop }) => ({ offsetLeft, offsetTop }));
  const styles = sticky.map((part) => part.getAttribute('style') ?? '');
  for (const { style } of sticky) Object.assign(style, { position: 'relative', inset: '0 auto auto 0' });
  const shifts = sticky.map(({ offsetLeft, offsetTop }, index) => ({
    left: `${places[index]!.offsetLeft - offsetLeft}px`,
    top: `${places[index]!.offsetTop - offsetTop}px`,
  }));
  for (const [index, { style }] of sticky.entries()) Object.assign(style, shifts[index]);
  return () => {
    for (const [index, part] of sticky.entries()) part.setAttribute('style', styles[index]!);
  };
}

/** Wider views are shown small wherever they are shown. */
const WIDEST_SHARP = 15_000;
/** What browsers can draw; beyond it they give an empty picture. */
const LONGEST_SIDE = 32_767;
const LARGEST_AREA = 16_384 ** 2;

/** The scale at which a picture of this size can be drawn, at most the wanted one. */
export function captureScale({ width, height }: { width: number; height: number }, wanted = 2): number {
  return Math.min(
    wanted,
    width > WIDEST_SHARP ? 0.5 : wanted,
    LONGEST_SIDE / Math.max(width, height, 1),
    Math.sqrt(LARGEST_AREA / Math.max(width * height, 1)),
  );
}
