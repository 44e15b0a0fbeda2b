/*
 * Opens the format dialog of the dashboard for a field in the text and hands changed attributes to
 * onConfirm. The number of decimals is turned into a widget code for the dialog and back
 * afterwards.
 */
import isEqual from 'lodash/isEqual';
import type { FieldFormat, FieldType } from '../../../contracts/widget';
import type { PanelContext } from '../../../dashboard/designer-panels/contracts';
import { getColmunById } from '../../../services/datasheet';
import { normalizeDocumentFieldFormat } from '../fields/format';
import { readToken, type TokenAttributes } from '../fields/token';

/** Widgets keep decimals by codes: 5 means none, codes over 10 their last digit. */
const codeOf = (decimal: number | ''): number | '' =>
  decimal === 0 ? 5 : Number(decimal) > 4 ? 10 + Number(decimal) : decimal;

/**
 * The way back from codeOf: 5 gives 0, 15 gives 5, 3 stays 3, and an empty or unreadable code
 * gives ''.
 */
function countOf(code: unknown): number | '' {
  const given = Number(code);
  if (!given) return '';
  return given === 5 ? 0 : given % 10;
}

const context: PanelContext = {
  options: { type: 1, staticPath: '/static', biDataConfig: (id) => getColmunById(id) },
  sources: [],
  fields: () => ({ indexs: [], columns: [], selectors: [], filters: [], tooltips: [] }),
  preview: () => undefined,
};

/** Older tokens have these in place of a whole format. */
const OLDER = ['decimals', 'grouping', 'prefix', 'suffix'].map((name) => `data-doc-field-${name}`);

/** Asks how the value of a field is written. */
export async function editFormat(
  attributes: TokenAttributes,
  onConfirm: (attributes: TokenAttributes) => void,
): Promise<void> {
  const { name, type, format } = readToken(attributes);
  const known = { ...format, decimal: codeOf(format.decimal) };
  const field = { name: name || '字段', type: type as FieldType, format: known as FieldFormat };
  const [{ editFieldFormat }] = await Promise.all([
    import('../../../dashboard/designer-panels/FieldFormat'),
    import('../../../dashboard/designer-panels'), // the controls of its dialog
  ]);
  const edited = await editFieldFormat({ field }, context);
  // Without a result nothing is confirmed.
  if (!edited) return;
  // An untouched code keeps its old count, as only the last digit can be read back: 12 would go in
  // as 22 and come out as 2.
  const decimal = edited.decimal === known.decimal ? format.decimal : countOf(edited.decimal);
  const others = Object.entries(attributes).filter(([key]) => !OLDER.includes(key));
  const next = normalizeDocumentFieldFormat({ ...edited, decimal });
  // Compared after normalizing, so confirming the same format makes no change.
  if (isEqual(next, format)) return;
  onConfirm({ ...Object.fromEntries(others), 'data-doc-field-format': JSON.stringify(next) });
}
