import type { CellStyle, CellValue, SheetCell } from '../../../contracts/sheet';
import { isRecord } from '../../../kernel/records';
import { formatValue } from '../formats';
import { formulas } from '../formulas';
import type { DataProxy } from '../model/DataProxy';
import { formulaOf } from '../model/formulaTypes';
import { valueOfCell } from '../reader';
import { fillFormula, hasTemplate, new_templateFun, type TemplateValues } from './templates';

type Kind = 'text' | 'number' | 'date';
/** Codes and names under which records of all ages keep the type of a field. */
const KINDS: Record<string, Kind> = {
  1: 'date',
  2: 'number',
  3: 'text',
  date: 'date',
  number: 'number',
  text: 'text',
  string: 'text',
};
const TYPE_NAMES = ['fieldType', 'data_type', 'dataType', 'type'];

/** The type of the field that a cell shows, or its own. Nothing where its value decides. */
export function getCellFieldType(cell: SheetCell): Kind | undefined {
  for (const binding of [cell.bindObj, cell.binding]) {
    if (!isRecord(binding)) continue;
    const name = TYPE_NAMES.find((known) => binding[known] !== undefined);
    if (name) return KINDS[String(binding[name]).toLowerCase()];
  }
  return KINDS[String(cell.dataType).toLowerCase()];
}

const isNumber = (value: unknown) =>
  typeof value === 'number' || (typeof value === 'string' && value.trim() !== '' && Number.isFinite(Number(value)));

/** A text with its tokens filled in; of a formula what it gives with them. */
export function filledText(
  data: DataProxy,
  cell: SheetCell,
  [ri, ci]: readonly [row: number, column: number],
  text: string,
  values: TemplateValues,
): CellValue {
  if (!formulaOf(text)) return new_templateFun(text, values);
  // An author sees his formula.
  if (!data.settings.renderFormularText) return text;
  const { formula: _, ...own } = cell;
  const filled = fillFormula(text, values);
  const { whole, rows } = data.pageOf ?? { whole: data };
  return formulas.renderFormulaCell(whole, { ...own, text: filled }, rows?.[ri] ?? ri, ci, filled);
}

/** What a cell says, whatever its format: the result of its formula, with page numbers and parameters filled in. */
export function filledValue(
  data: DataProxy,
  cell: SheetCell,
  ri: number,
  ci: number,
  templates: () => TemplateValues,
): CellValue {
  const { text } = cell;
  if (typeof text === 'string' && hasTemplate(text)) return filledText(data, cell, [ri, ci], text, templates());
  return data.settings.renderFormularText ? valueOfCell(data, cell, ri, ci) : text;
}

/** What a cell shows: its value in its format. `isLive`: it may change though the cell stays. */
export function shownText(
  data: DataProxy,
  cell: SheetCell,
  ri: number,
  ci: number,
  format: CellStyle['format'],
  templates: () => TemplateValues,
): { text: string; value: unknown; isLive: boolean } {
  const { text } = cell;
  const value = filledValue(data, cell, ri, ci, templates);
  const isFormula = data.settings.renderFormularText && formulaOf(text) !== undefined;
  const isLive = isFormula || (typeof text === 'string' && hasTemplate(text));
  const kind = getCellFieldType(cell) ?? (isNumber(value) ? undefined : 'text');
  const shown = formatValue(value, format, kind);
  return { text: shown === null || shown === undefined ? '' : String(shown), value, isLive };
}
