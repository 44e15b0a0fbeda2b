import type { CellStyle, CellValue, WarnRule } from '../../../contracts/sheet';
import { holdsCell } from '../../../kernel/cells/addresses';
import { compileFilter } from '../../engine/data/filter';
import type { SheetModel, TemplateCell } from '../../engine/read/model';
import { matchCondition } from '../../engine/styles/conditions';
import type { Member } from '../expand/trees';
import type { Records } from './Records';

export type Warning = Pick<WarnRule, 'act_on' | 'stylesConfig'>;

/** What follows from the value of a cell: a format lies over its own style, and a warning over all. */
export interface CellLook {
  format(value: CellValue): CellStyle | undefined;
  /** Nothing for a cell without warnings. */
  warning?(subject: Subject): Warning | undefined;
}

interface Subject {
  value: CellValue;
  records: Records;
  about: Member;
  across: Member;
  /** What a formula of the same row comes to. */
  formulaValue(cell: TemplateCell): CellValue;
}

const ON_CELL = 1;

/** Of the warnings of a cell the first that holds counts, and so does the first format of each range. */
export function readLook(cell: TemplateCell, row: number, model: SheetModel): CellLook | undefined {
  const warnings = (cell.warn ?? []).flatMap(({ filter, act_on, stylesConfig }) => {
    if (!stylesConfig) return [];
    const test = filter ? compileFilter<Subject>(filter, (name) => readerOf(name, row, model)) : undefined;
    return [{ test, warning: { act_on: Number(act_on) || ON_CELL, stylesConfig } }];
  });
  const formats = model.conditionalFormats.filter(
    ({ range }) => cell.formula === undefined && holdsCell(range, row, cell.col),
  );
  if (warnings.length + formats.length === 0) return undefined;
  const findWarning = (subject: Subject) => warnings.find(({ test }) => !test || test(subject))?.warning;
  return {
    format(value) {
      const held = formats.flatMap(({ rules }) => {
        if (value === undefined || value === null) return [];
        return rules.find(({ condition, values }) => matchCondition(value, condition, values)) ?? [];
      });
      return held.at(-1)?.style;
    },
    ...(warnings.length > 0 && { warning: findWarning }),
  };
}

/** A condition looks at the cell itself, or at what another template cell ("4:2") shows of the same records. */
function readerOf(name: string, ownRow: number, { rows }: SheetModel): (subject: Subject) => unknown {
  const [row, col] = name.split(':').map((part) => Number.parseInt(part, 10));
  if (col === undefined) return ({ value }) => value;
  const other = [ownRow, row]
    .map((index) => rows.find((known) => known.index === index)?.cells.find((cell) => cell.col === col))
    .find(Boolean);
  if (!other) return () => null;
  if (other.formula !== undefined) return ({ formulaValue }) => formulaValue(other) ?? null;
  return ({ records, about, across }) => records.valueOf(other, about, across);
}
