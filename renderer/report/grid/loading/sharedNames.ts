import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportDataset } from '../../../contracts/sheet';
import { holdsCell } from '../../../kernel/cells/addresses';
import { analyze } from '../../engine/analyze/regions';
import { isRowDimension } from '../../engine/data/regionRows';
import { sortFieldNames } from '../../engine/data/sort';
import { innerGroups } from '../../engine/layouts/nested';
import { tieredShape } from '../../engine/layouts/tiered';
import type { SheetModel } from '../../engine/read/model';
import { parse } from '../../engine/read/parse';
import type { RegionPlan } from '../../engine/records';
import { maskedColumns } from './datasets';

/**
 * The columns of which the reader sees masks, and by which the report takes rows together: one name may be that of several
 * people, and its figures are then those of all of them.
 */
export function sharedNames(config: ReportV2Config, datasets: readonly ReportDataset[]): string[] {
  const repeated = datasets.flatMap(({ response_data }) =>
    maskedColumns(response_data).filter((column) => isRepeated(column, response_data)),
  );
  if (repeated.length === 0) return [];
  const keys = keysOfReport(config);
  return [...new Set(repeated)].filter((column) => keys.includes(column));
}

/** Where each name stands once, nothing can be taken together by it. */
function isRepeated(column: string, response: ReportDataset['response_data']): boolean {
  if (!response || Array.isArray(response)) return false;
  const { columns = [], data = [] } = response;
  const place = columns.indexOf(column);
  return place >= 0 && new Set(data.map((row) => row[place])).size < data.length;
}

function keysOfReport(config: ReportV2Config): string[] {
  try {
    return parse(config).sheets.flatMap((sheet) => {
      const model = { ...sheet, viewReportType: config.viewReportType };
      return analyze(model).plans.flatMap((plan) => keysOf(plan, model));
    });
  } catch {
    // Only the older expansion reads it: any field may be one.
    const cells = config.sheets.flatMap(({ rows = [] }) => rows.flatMap((row) => row.cells));
    return cells.flatMap(({ binding }) => binding?.field ?? []);
  }
}

/** By what the rows of a region are taken together. A list shows each for itself, unless it has subtotals. */
function keysOf(plan: RegionPlan, model: SheetModel): string[] {
  const { dimensions, details, noAggregate, repeatKey } = plan;
  const inner = innerGroups(plan);
  const own = [...dimensions, ...(inner.length > 0 ? details : [])].filter(
    ({ row, col }) => !inner.some(({ range }) => holdsCell(range, row, col)),
  );
  const isList = noAggregate && inner.length === 0 && own.every(isRowDimension) && !tieredShape(model, plan);
  return [
    ...(isList ? [] : own.map(({ field }) => field)),
    ...(repeatKey ? sortFieldNames(repeatKey) : []),
    ...inner.flatMap((child) => keysOf(child, model)),
  ];
}
