import type { SheetCell } from '../../../contracts/sheet';
import type { CodeKind } from '../../../platform/codes';

/** What a cell makes of its text: the picture at that address, or a code. */
export type CellElement = 'image' | CodeKind;

const KINDS: Record<string, 'image' | 'qrcode' | 'barcode'> = {
  2: 'image',
  3: 'qrcode',
  12: 'barcode',
  image: 'image',
  qrcode: 'qrcode',
  barcode: 'barcode',
};

/** What a cell shows instead of its text. `element` is what was chosen last, an older cell has only the other one. */
export const kindOf = ({ element, valueType }: Pick<SheetCell, 'element' | 'valueType'>) =>
  KINDS[String(element ?? valueType)];

/** As `barcodeTypeDict` counts them. */
const BAR_CODES: Record<string, CodeKind> = { 1: 'code128', 2: 'code39', 3: 'ean13', 4: 'ean8', 5: 'upca', 6: 'itf14' };

export function elementOf(cell: SheetCell): CellElement | undefined {
  const kind = kindOf(cell);
  return kind === 'barcode' ? (BAR_CODES[String(cell.barCodeType)] ?? 'code128') : kind;
}

/** A code as the address of a picture. */
export async function codeAddress(kind: CodeKind, text: string): Promise<string> {
  const { createCode } = await import('../../../platform/codes');
  return `data:image/svg+xml;charset=utf-8,${encodeURIComponent(await createCode(kind, text))}`;
}
