/*
 * Times two operations on a large template, each against a built-in that handles data of the same
 * size. The reference check runs on the template itself. Storing needs a workbook, so the template
 * first goes through the internal form, `converters` and `ptox` into `DataProxy` sheets. All of
 * this happens as the module loads, outside the timed functions.
 */
import { bench } from '../../../e2e/kit/bench';
import type { ReportV2Config, TemplateCell } from '../../contracts/reportTemplate';
import type { ReportDatasetEntry } from '../../contracts/sheet';
import { setConfig } from '../../widgets/base/config';
import { converters } from '../grid/legacy/converters';
import { DataProxy } from '../grid/model/DataProxy';
import { getV2Config } from '../grid/template';
import { ptox } from '../olderExpansion/output';
import { v2ToInternal } from '../template/toInternal';
import { validateReportRefs } from './toolbar/check/walkers';

setConfig({ language: 'zh' });

const COLUMNS = 40;
const datasets = Array.from(
  { length: 40 },
  (_, set): ReportDatasetEntry => ({
    name: `ds${set}`,
    type: 4,
    columns: Array.from({ length: 60 }, (_unused, field) => ({ name: `f${field}`, data_type: 2 })),
  }),
);

/** 20,000 bound cells and as many formulas. */
const template: ReportV2Config = {
  version: '2.0',
  sheets: [
    {
      name: 'Large',
      styles: [{ font: { bold: true } }],
      merges: [],
      rows: Array.from({ length: 1000 }, (_, index) => ({
        index,
        cells: Array.from({ length: COLUMNS }, (_unused, col): TemplateCell => {
          // Source and field change from cell to cell: row 0, column 3 reads ds3, and row 1,
          // column 39 wraps round to ds0. Columns end at 39 and each dataset has f0 to f59, so
          // every name is found.
          const source = `ds${(index + col) % 40}`;
          // Odd columns hold formulas, which makes half of the 40,000 cells. Row 0, column 1 gives
          // =SUM(GETFIELD("ds1","f1"),A1).
          if (col % 2) return { col, styleRef: 0, formula: `=SUM(GETFIELD("${source}","f${col}"),A${index + 1})` };
          const binding = { source, field: `f${col}`, role: 'measure', aggregate: 'sum', fieldType: 'number' } as const;
          return { col, styleRef: 0, binding, expandDown: true };
        }),
      })),
    },
  ],
};
/**
 * Written once up front, so that the baseline times parsing alone.
 */
const text = JSON.stringify(template);

bench('look for lost names in 40,000 cells', {
  run: () => validateReportRefs(template, datasets),
  baseline: () => JSON.parse(text),
  goal: 'at most 5 times as long as JSON.parse of them',
});

/**
 * Stands in for a workbook. `datas` starts empty because each `DataProxy` takes the workbook in
 * its constructor, so the sheets can only be put in afterwards.
 */
const workbook = {
  datas: [] as DataProxy[],
  sheetType: 'design',
  getSheetByName: () => undefined,
  getSheetIndexByName: () => -1,
};
const [records] = ptox(
  v2ToInternal(template).map((entry) => converters(entry, true)),
  0,
  'design',
);
workbook.datas = records.map((record, index) => new DataProxy(record.name, index, {}, workbook).setData(record));
/**
 * The baseline clones this finished result, so both sides deal with the same amount of data.
 */
const stored = getV2Config(workbook);

bench('store a template of 40,000 cells', {
  run: () => getV2Config(workbook),
  baseline: () => structuredClone(stored),
  goal: 'at most 4 times as long as structuredClone of it',
});
