import type { CellStyle } from '../../../contracts/sheet';
import { DrawBox, FOLD_SLOT, ICON_SLOT } from '../draw/DrawBox';
import { cssFont, inPixels, textWidth } from '../draw/fonts';

const LARGEST = 16;

/**
 * The place of a small picture before the first letter of a text, which leaves it the room of a fold icon. Nothing beside a
 * number that needs all the room itself.
 */
export function badgeBox(box: DrawBox, text: string, style: CellStyle, icons: number): DrawBox | undefined {
  const { align, font, textwrap } = style;
  const own = inPixels(font);
  const measure = cssFont(own);
  const widest = Math.max(...text.split('\n').map((line) => textWidth(measure, line)));
  const room = box.innerWidth() - FOLD_SLOT - icons * ICON_SLOT;
  if (align === 'right' && !textwrap && widest > room) return undefined;
  const anchor = box.textx(align, true, icons * ICON_SLOT);
  const width = Math.min(widest, room);
  const begin = align === 'right' ? anchor - width : align === 'center' ? anchor - width / 2 : anchor;
  const indent = textWidth(measure, /^ */.exec(text)![0]);
  const size = Math.min(own.size, LARGEST);
  return new DrawBox(begin + indent - FOLD_SLOT, box.y + (box.height - size) / 2, size, size);
}
