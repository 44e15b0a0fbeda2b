import type { TemplateGroup, TemplateSheet } from '../../../contracts/reportTemplate';
import type { BindObj, SheetCell } from '../../../contracts/sheet';
import { cellKey, parseCell } from '../../../kernel/cells/addresses';
import { recordField } from '../data/periods';
import type { TemplateCell } from '../read/model';
import { listed } from '../read/parse';
import { rangeToA1Text, rangeToRect } from '../read/validate';

/** What a header cell gets so that readers can sort and filter by the data below it. */
type HeaderCell = Pick<SheetCell, 'icon' | 'linkedDataCell'>;

const DATA_TYPES: Record<string, BindObj['data_type']> = { number: '2', date: '1' };

export function bindObjOf({ binding }: TemplateCell): BindObj | undefined {
  if (!binding) return undefined;
  const { source, fieldType } = binding;
  const field = recordField(binding.field);
  const value = source && field ? `${source}.${field}` : field;
  return { value, data_type: DATA_TYPES[fieldType ?? ''] ?? '3', source, field };
}

/** The header cells of all groups whose header is open, by their place in the template. */
export function headerCells(
  groups: TemplateSheet['groups'],
  cellAt: (row: number, col: number) => TemplateCell | undefined,
): Map<string, HeaderCell> {
  const headers = new Map<string, HeaderCell>();
  for (const group of listed(groups)) {
    for (const { column, type } of group.header?.open ? listed(group.header.columns) : []) {
      const place = parseCell(String(column));
      if (!place) continue;
      const icon = [1, 2]
        .filter((kind) => Array.isArray(type) && type.map(Number).includes(kind))
        .map((kind) => (kind === 1 ? 'filter' : 'sort'))
        .map((event) => ({ icon: event, event }) as NonNullable<SheetCell['icon']>[number]);
      headers.set(cellKey(place.row, place.col), {
        icon,
        linkedDataCell: findHeaderLinkedDataCell(group, place.row, place.col, cellAt),
      });
    }
    for (const [key, header] of headerCells(group.children, cellAt)) headers.set(key, header);
  }
  return headers;
}

/** The data that a header stands for: the next bound cell to its right within the group, else the next one below it. */
function findHeaderLinkedDataCell(
  group: TemplateGroup,
  row: number,
  col: number,
  cellAt: (row: number, col: number) => TemplateCell | undefined,
): SheetCell['linkedDataCell'] {
  const range = rangeToA1Text(group.range);
  if (!range) return undefined;
  const { er, ec } = rangeToRect(range);
  const right = Array.from({ length: Math.max(0, ec - col) }, (_, step) => [row, col + step + 1] as const);
  const below = Array.from({ length: Math.max(0, er - row) }, (_, step) => [row + step + 1, col] as const);
  for (const [r, c] of [...right, ...below]) {
    const cell = cellAt(r, c);
    const bindObj = cell && bindObjOf(cell);
    if (bindObj) return { bindObj, o_r: r, o_c: c };
  }
  return undefined;
}
