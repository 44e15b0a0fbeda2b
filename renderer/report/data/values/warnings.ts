import type { CellValue, WarnRule } from '../../../contracts/sheet';
import { holdsCell } from '../../../kernel/cells/addresses';
import { compileFilter } from '../../engine/data/filter';
import type { SheetModel, TemplateCell } from '../../engine/read/model';
import { matchCondition } from '../../engine/styles/conditions';
import type { Member } from '../expand/trees';
import type { Records } from './Records';

type Style = Pick<WarnRule, 'act_on' | 'stylesConfig'>;

/** The styles that hold for a cell with this value; nothing where none does. */
export type CellWarnings = (value: CellValue, records: Records, about: Member, across: Member) => Style[] | undefined;

interface Subject {
  value: CellValue;
  records: Records;
  about: Member;
  across: Member;
}

const ON_CELL = 1;

/** Of the warnings of a cell the first that holds counts, and so does the first format of each range. */
export function readWarnings(cell: TemplateCell, row: number, model: SheetModel): CellWarnings | undefined {
  const warnings = (cell.warn ?? []).flatMap(({ filter, act_on, stylesConfig }) => {
    if (!stylesConfig) return [];
    const test = filter ? compileFilter<Subject>(filter, (name) => readerOf(name, row, model)) : undefined;
    return [{ test, style: { act_on: Number(act_on) || ON_CELL, stylesConfig } }];
  });
  const formats = model.conditionalFormats
    .filter(({ range }) => cell.formula === undefined && holdsCell(range, row, cell.col))
    .map(({ rules }) =>
      rules.map(({ style, ...rule }) => ({ ...rule, style: { act_on: ON_CELL, stylesConfig: style } })),
    );
  if (warnings.length + formats.length === 0) return undefined;
  return (value, records, about, across) => {
    const subject = { value, records, about, across };
    const warning = warnings.find(({ test }) => !test || test(subject));
    const held = formats.flatMap((rules) => {
      if (value === undefined || value === null) return [];
      return rules.find(({ condition, values }) => matchCondition(value, condition, values)) ?? [];
    });
    const styles = [...held.slice(-1), ...(warning ? [warning] : [])].map(({ style }) => style);
    return styles.length > 0 ? styles : undefined;
  };
}

/** A condition looks at the cell itself, or at what another template cell ("4:2") shows of the same records. */
function readerOf(name: string, ownRow: number, { rows }: SheetModel): (subject: Subject) => unknown {
  const [row, col] = name.split(':').map((part) => Number.parseInt(part, 10));
  if (col === undefined) return ({ value }) => value;
  const other = [ownRow, row]
    .map((index) => rows.find((known) => known.index === index)?.cells.find((cell) => cell.col === col))
    .find(Boolean);
  return ({ records, about, across }) => (!other || other.formula ? null : records.valueOf(other, about, across));
}
