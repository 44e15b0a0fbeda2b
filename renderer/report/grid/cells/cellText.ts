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
  // An author sees his formula, and a page of a sheet lacks the other cells that it may name.
  if (!data.settings.renderFormularText) return text;
  if (cell.cacheResult !== undefined && cell.formulaBinding?.refs.length) return cell.cacheResult as CellValue;
  const { formula: _, cacheResult: __, ...own } = cell;
  const filled = fillFormula(text, values);
  return formulas.renderFormulaCell(data, { ...own, text: filled }, ri, ci, filled);
}

/** What a cell shows: the result of its formula, with page numbers and parameters filled in, in its format. */
export function shownText(
  data: DataProxy,
  cell: SheetCell,
  ri: number,
  ci: number,
  format: CellStyle['format'],
  templates: () => TemplateValues,
): { text: string; value: unknown; isLive: boolean } {
  const { text } = cell;
  const isTemplate = typeof text === 'string' && hasTemplate(text);
  const isFormula = !isTemplate && data.settings.renderFormularText && formulaOf(text) !== undefined;
  const value = isTemplate
    ? filledText(data, cell, [ri, ci], text, templates())
    : isFormula
      ? valueOfCell(data, cell, ri, ci)
      : text;
  const kind = getCellFieldType(cell) ?? (isNumber(value) ? undefined : 'text');
  const shown = formatValue(value, format, kind);
  return { text: shown === null || shown === undefined ? '' : String(shown), value, isLive: isTemplate || isFormula };
}
