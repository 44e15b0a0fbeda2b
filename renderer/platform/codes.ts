export type CodeKind = 'qrcode' | 'code128' | 'code39' | 'ean13' | 'ean8' | 'upca' | 'itf14';

interface CodeLook {
  color?: string;
  background?: string;
  /** The text below the bars. */
  showText?: boolean;
}

/** The library takes no other colours. */
const hexOf = (color: string) => /^#([\da-f]{6})$/i.exec(color)?.[1];

let library: typeof import('@bwip-js/browser') | undefined;

/** Brings what draws codes, unless it is there already. */
export const missingCodes = (): Promise<void> | undefined =>
  library
    ? undefined
    : import('@bwip-js/browser').then((loaded) => {
        library = loaded;
      });

/**
 * A QR code or bar code as an SVG picture, which can be shown at any size. It fails with a reason when the text doesn't
 * suit the kind: an EAN-13 has twelve or thirteen digits.
 */
export async function createCode(kind: CodeKind, text: string, look?: CodeLook): Promise<string> {
  await missingCodes();
  return drawCode(kind, text, look);
}

/** The same at once, after `missingCodes`. */
export function drawCode(
  kind: CodeKind,
  text: string,
  { color = '', background = '', showText = true }: CodeLook = {},
): string {
  const { [kind]: draw, drawingSVG } = library!;
  const [barcolor, backgroundcolor] = [hexOf(color), hexOf(background)];
  const svg = draw(
    {
      bcid: kind,
      text,
      scale: 2,
      ...(barcolor && { barcolor }),
      ...(backgroundcolor && { backgroundcolor }),
      ...(kind !== 'qrcode' && { includetext: showText, textxalign: 'center', height: 12 }),
    },
    drawingSVG(),
  );
  // A canvas would otherwise take a size of its own for it.
  return svg.replace(/viewBox="0 0 (\S+) (\S+)"/, '$& width="$1" height="$2"');
}
