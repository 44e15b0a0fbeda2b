import type { PlainRecord } from '../../../kernel/records';
import { recordsIn } from '../../../kernel/records';
import { matchesColumn } from '../model/columns';
import type { Alignment, CellStyle, TableColumn } from '../model/contracts';

const NAMES: Readonly<Record<string, Alignment>> = {
  left: 'left',
  center: 'center',
  right: 'right',
  start: 'left',
  end: 'right',
  justify: 'left',
};

export const normalizeTextAlign = (value: unknown): Alignment | undefined => NAMES[String(value)];

/** Most cells have no style but this, and share it. */
export const ALIGNED: Readonly<Record<Alignment, Readonly<CellStyle>>> = {
  left: Object.freeze({ textAlign: 'left' }),
  center: Object.freeze({ textAlign: 'center' }),
  right: Object.freeze({ textAlign: 'right' }),
};

/** How a column is aligned by its settings; nothing where its values decide: numbers stand on the right. */
export function columnAlignment(column: TableColumn, body: PlainRecord): Alignment | undefined {
  const align = body.align ?? body.textAlign;
  if (align !== 'custom') return normalizeTextAlign(align);
  const entries = recordsIn(body.customTextAlign);
  return normalizeTextAlign(entries.findLast(({ columns }) => matchesColumn(columns, column))?.value);
}

export const valueAlignment = (value: unknown): Alignment =>
  typeof value === 'number' && Number.isFinite(value) ? 'right' : 'left';
