/*
 * Checks the way back from the grid to a stored template. One test rebuilds the sample template by
 * hand as a design workbook, lets `getV2Config` turn it into a config, and expands both that
 * config and the original with the same raw data to compare the sheets. The other makes a workbook
 * from an expanded report and expects the template kept on it, not one read from its rows.
 */
import { expect, test } from 'vitest';
import type { ReportV2Config } from '../../contracts/reportTemplate';
import type { DataGroup, SheetRecord } from '../../contracts/sheet';
import { rawData, template } from '../engine/fixtures/salesByRegion';
import { processReportToSpreadData } from '../engine/index';
import { styleToInternal } from '../engine/read/styles';
import { assertV2Config } from '../template/detect';
import type { SheetWorkbook } from './contracts';
import { sheetOf, workbookOf } from './fixtures';
import { createDefaultDataGroup } from './groups/dataGroup';
import { getV2Config } from './template';

const [sheet] = template.sheets;

/** The template as the designer's sheet holds it. */
function designed(): SheetRecord {
  const record = sheetOf('Sales', [], {
    styles: sheet!.styles!.map(styleToInternal),
    merges: ['A1:E1', 'A5:B5'],
    freeze: 'A3',
    dataConfig: [{ name: 'orders', id: 'ds_17', type: 2 }],
  });
  const rows = sheet!.rows!.map(({ index, cells }) => {
    // The sheet holds a formula as the cell's text, so the formula wins over the text. `colSpan`
    // is left out here because spans are set as `merge` below.
    const known = cells.map(({ col, text, formula, colSpan, ...cell }) => [
      col,
      { ...cell, text: formula ?? text ?? '' },
    ]);
    return [index, { cells: Object.fromEntries(known) }];
  });
  const group: DataGroup = createDefaultDataGroup('分组1', 1);
  // Indexes count from 0 and both ends belong to the area: rows 2 to 4 and columns 0 to 4 are
  // A3-E5.
  group.group.manger = [{ label: 'A3-E5', sri: 2, sci: 0, eri: 4, eci: 4 }];
  const designedRows = { len: 100, ...Object.fromEntries(rows) } as SheetRecord['rows'];
  // A merge counts the cells beyond the first: [0, 4] on A1 covers A1:E1, and is stored as a
  // column span of 5. It has to agree with the `merges` listed above.
  designedRows[0]!.cells[0]!.merge = [0, 4];
  designedRows[4]!.cells[0]!.merge = [0, 1];
  return { ...record, rows: designedRows, cols: { len: 26, 1: { width: 150 } }, dataGroupConfig: [group] };
}

const shown = (config: ReportV2Config) =>
  processReportToSpreadData(config, rawData, {}).map(({ rows, merges, cols, freeze }) => ({
    texts: Array.from({ length: rows.len }, (_, row) =>
      [0, 1, 2, 3, 4].map((column) => rows[row]?.cells[column]?.text ?? null),
    ),
    merges,
    width: cols[1]?.width,
    freeze,
  }));

test('a designed report is stored in a form that expands to the same sheet', () => {
  const paramsConfig = { panelStyles: {}, paramsManagement: { paramsConfig: [] } };
  const workbook: SheetWorkbook = Object.assign(workbookOf(designed()), {
    sheetType: 'design',
    report: { datasets: [], paramsConfig, showSheetTabs: 1 },
  });
  const config = getV2Config(workbook);
  expect(assertV2Config(config)).toBe(true);
  expect(config).toMatchObject({ parameters: paramsConfig, showSheetTabs: 1 });
  const [stored] = shown(config);
  const [original] = shown(template);
  // Width and freeze are the two things that `designed` sets by itself, so they replace those of
  // the original.
  expect(stored).toEqual({ ...original, width: 150, freeze: 'A3' });
});

test('a shown report gives its template, whatever its rows look like by now', () => {
  const workbook: SheetWorkbook = workbookOf(processReportToSpreadData(template, rawData, {})[0]!);
  workbook._v2Config = { ...template, parameters: [{ name: 'year' }] };
  workbook.datas[0]!.setCellText(2, 0, 'changed');
  workbook.datas[0]!.delete('row');
  expect(getV2Config(workbook)).toEqual(workbook._v2Config);
});
