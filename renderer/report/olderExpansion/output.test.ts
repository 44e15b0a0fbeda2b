/*
 * Takes a template the whole way through the designer and back: into older options, through `ptox`
 * into records, into the grid's data, and out again as a template. Whatever a step on the way
 * drops or renames shows as a difference from the template that went in.
 */
import { expect, test } from 'vitest';
import { orderForm } from '../../../sample-server/data/reports/orderForm';
import { salesByRegion } from '../../../sample-server/data/reports/salesByRegion';
import type { ReportV2Config } from '../../contracts/reportTemplate';
import { converters } from '../grid/legacy/converters';
import { DataProxy } from '../grid/model/DataProxy';
import { getV2Config } from '../grid/template';
import { v2ToInternal } from '../template/toInternal';
import { upgradeConfig } from '../template/upgrade';
import { ptox } from './output';

const templateOf = ({ setting }: { setting: unknown }) => (setting as { config: ReportV2Config }).config;

test.each([
  ['a report with groups', templateOf(salesByRegion[0]!)],
  ['a form', templateOf(orderForm)],
])('%s that is opened in the designer and saved again is the same template', (_, template) => {
  const [records, , hasWarnings] = ptox(
    v2ToInternal(template).map((entry) => converters(entry, true)),
    0,
    'design',
  );
  expect(hasWarnings).toBe(false);
  // Each `DataProxy` takes the workbook when it is made, so the list of sheets starts empty and is
  // filled afterwards.
  const workbook = {
    datas: [] as DataProxy[],
    sheetType: 'design',
    getSheetByName: () => undefined,
    getSheetIndexByName: () => -1,
  };
  workbook.datas = records.map((record, index) => new DataProxy(record.name, index, {}, workbook).setData(record));
  const saved = getV2Config(workbook);
  // The template is upgraded too, so that both sides have one form. Columns are compared only
  // where it has them.
  const { rows, merges, styles, freeze, columns } = upgradeConfig(v2ToInternal(template)).sheets[0]!;
  expect(saved.sheets[0]).toMatchObject({ rows, merges, styles, freeze, ...(columns && { columns }) });
});
