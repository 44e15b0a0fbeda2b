import type { ReportV2Config, TemplateCell } from '../../../renderer/contracts/reportTemplate';
import type { Json } from '../../../renderer/contracts/widget';
import type { SampleTable } from '../../store/tables';
import type { SampleReport } from './records';

/** Short ways to write the sheets of a sample report. */

/** A cell that shows a field of a dataset, once for each of its values or records. */
export const boundTo =
  (source: string) =>
  (field: string, role: 'dimension' | 'measure', more: Json = {}): Partial<TemplateCell> => ({
    expandDown: true,
    binding: { source, field, role, ...more },
  });

/** The cells of a row by their columns, in one style where they name no other. */
export const cells = (styleRef: number, columns: Record<number, Partial<TemplateCell>>): TemplateCell[] =>
  Object.entries(columns).map(([col, cell]) => ({ col: Number(col), styleRef, ...cell }));

/** A report over one data sheet, in any form of its template. */
export const spreadsheet = (
  id: number,
  name: string,
  config: ReportV2Config | readonly Json[],
  table: SampleTable,
): SampleReport => ({
  id,
  name,
  type: 20,
  // What is made up for practice stands by itself, or people would compare it with what the company sells.
  folder: table.folder === '练习' ? '练习' : '报表',
  setting: { config, data: { dataConfig: [{ id: table.id, name: table.name, type: 2, source: 'datasheet' }] } },
});
