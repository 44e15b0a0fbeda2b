export type CodeKind = 'qrcode' | 'code128' | 'code39' | 'ean13' | 'ean8' | 'upca' | 'itf14';

interface CodeLook {
  color?: string;
  background?: string;
  /** The text below the bars. */
  showText?: boolean;
}

/** The library takes no other colours. */
const hexOf = (color: string) => /^#([\da-f]{6})$/i.exec(color)?.[1];

/**
 * A QR code or bar code as an SVG picture, which can be shown at any size. It fails with a reason when the text doesn't
 * suit the kind: an EAN-13 has twelve or thirteen digits.
 */
export async function createCode(
  kind: CodeKind,
  text: string,
  { color = '', background = '', showText = true }: CodeLook = {},
): Promise<string> {
  const library = await import('@bwip-js/browser');
  const [barcolor, backgroundcolor] = [hexOf(color), hexOf(background)];
  const svg = library[kind](
    {
      bcid: kind,
      text,
      scale: 2,
      ...(barcolor && { barcolor }),
      ...(backgroundcolor && { backgroundcolor }),
      ...(kind !== 'qrcode' && { includetext: showText, textxalign: 'center', height: 12 }),
    },
    library.drawingSVG(),
  );
  // A canvas would otherwise take a size of its own for it.
  return svg.replace(/viewBox="0 0 (\S+) (\S+)"/, '$& width="$1" height="$2"');
}
