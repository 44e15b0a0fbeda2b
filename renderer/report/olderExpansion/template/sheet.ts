import type { TemplateSheet } from '../../../contracts/reportTemplate';
import type { SheetCell } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';
import { cellKey, parseRange } from '../../../kernel/cells/addresses';
import { isRecord } from '../../../kernel/records';
import { bindObjOf, headerCells } from '../../engine/output/header';
import type { SheetModel, TemplateCell } from '../../engine/read/model';
import { parseUnchecked } from '../../engine/read/parse';
import { present } from '../../engine/read/styles';
import type { OlderCell, SheetOption } from '../../grid/legacy/converters';
import { upgradeConfig } from '../../template/upgrade';
import { renamedBack } from '../keys';

/** What all cells made from one template cell have in common. */
export interface CellBase {
  older: OlderCell;
  /** What the grid shows of them, apart from their values. */
  finished: SheetCell;
}

/** A sheet's template as both engines read it. */
export interface SheetTemplate {
  model: SheetModel;
  bases: ReadonlyMap<TemplateCell, CellBase>;
}

/** Sorts were stored as flags, codes and words. */
const DESCENDING = [false, 2, '2', 'desc'];

const withOrder = (range: Json): Json => ({
  ...range,
  ...(Array.isArray(range.order) && {
    order: range.order.filter(isRecord).map((rule) => ({
      ...rule,
      order: DESCENDING.includes(rule.order as string) ? 'desc' : 'asc',
    })),
  }),
});

/** A field that names no dataset is one of its table, or of the first dataset. */
function withSource(cell: Json, first: string): Json {
  const config = cell.dataConfig;
  if (!isRecord(config) || config.source || !config.value || String(config.value).includes('.')) return cell;
  return { ...cell, dataConfig: { ...config, source: String(config.TableID ?? first), field: String(config.value) } };
}

/** Reads a sheet's template. Whatever can't be read of it is left out, so that the rest shows. */
export function readTemplate(option: SheetOption, firstDataset: string): SheetTemplate {
  const { CellConfig = [], GroupConfig = [], RowHead, ColumnHead, dataGroupConfig: _, name, ...settings } = option;
  const cellConfig = CellConfig.map((cell) => withSource(renamedBack(cell), firstDataset));
  const SheetData = {
    ...settings,
    cellConfig,
    groupConfig: GroupConfig.map(withOrder),
    rowHead: RowHead,
    columnHead: ColumnHead,
  };
  const sheet = upgradeConfig([{ name, SheetData }]).sheets[0]!;
  sheet.groups = sheet.groups?.filter(({ range }) => parseRange(range ?? ''));
  const model = { ...parseUnchecked(sheet), viewReportType: option.viewReportType as SheetModel['viewReportType'] };
  return {
    model,
    bases: basesOf(model, sheet, CellConfig),
  };
}

function basesOf(model: SheetModel, { groups }: TemplateSheet, olderCells: readonly OlderCell[]) {
  const older = new Map(olderCells.map((cell) => [cellKey(Number(cell.Row), Number(cell.Column)), cell]));
  const known = new Map(model.rows.map(({ index, cells }) => [index, new Map(cells.map((cell) => [cell.col, cell]))]));
  const headers = headerCells(groups, (row, col) => known.get(row)?.get(col));
  const bases = new Map<TemplateCell, CellBase>();
  for (const { index, cells } of model.rows) {
    for (const cell of cells) {
      const key = cellKey(index, cell.col);
      const { warn, Warn, RowSpan, ColumnSpan, ...own } = older.get(key) ?? {};
      bases.set(cell, {
        older: { ...own, o_r: index, o_c: cell.col },
        finished: finishedCell(cell, index, headers.get(key)),
      });
    }
  }
  return bases;
}

function finishedCell(template: TemplateCell, row: number, header?: Partial<SheetCell>): SheetCell {
  const { col, text, binding, expansion, barcodeType, collapsible, warn, rowSpan, colSpan, formula, ...own } = template;
  const hasPlace = formula !== undefined || binding !== undefined;
  // With a place for the text from the start, copies are made several times faster.
  const settings = present({
    ...own,
    formula,
    barCodeType: barcodeType,
    ...(hasPlace && { o_r: row, o_c: col }),
    bindObj: bindObjOf(template),
    ...header,
  });
  return { text: null, ...settings };
}
