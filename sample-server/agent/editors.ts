/** What the assistant of a data sheet's editor writes: code that runs on the demo's own data, with its first rows. */
import type { DatasheetColumn, PreviewAnswer, SheetSource } from '../../renderer/contracts/data';
import { FieldType, type Id } from '../../renderer/contracts/widget';
import { RefusedRequest, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

export interface WrittenCode {
  target: string;
  language: string;
  code: string;
  preview: PreviewAnswer;
}

interface Resource {
  type: string;
  id: Id;
  name?: string;
}

const SALES_SQL = (message: string): string => {
  const month = message.includes('月') ? 'substr("下单日期", 1, 7) as "月份", ' : '';
  const limit = /前\s*(\d+|三)/.exec(message)?.[1];
  return `select ${month}"大区", sum("金额") as "销售额"
from "销售订单"
group by ${month ? '1, 2' : '1'}
order by "销售额" desc${limit ? `\nlimit ${limit === '三' ? 3 : limit}` : ''}`;
};

const EXCEL_SCRIPT = `# table 是工作表的数据，结果赋给 result
result = table.drop_duplicates()
`;

const isMeasure = ({ axis_type, data_type }: DatasheetColumn) => axis_type === 2 && data_type === FieldType.number;

/** Joins two sheets by the first text that both have, with a figure of each. */
function joinScript(sheets: readonly { name: string; columns: DatasheetColumn[] }[]): string {
  const [one, other] = sheets;
  const key = one?.columns.find(
    ({ name, data_type }) => data_type === FieldType.text && other?.columns.some((column) => column.name === name),
  )?.name;
  if (!one || !other || !key) throw new RefusedRequest(400, '请先选择两张有相同文本字段的数据表');
  const grouped = ({ name, columns }: typeof one) => {
    const figure = columns.find(isMeasure)?.name ?? columns[0]!.name;
    return `tables['${name}'].groupby(['${key}'], as_index=False)['${figure}'].sum()`;
  };
  return `left = ${grouped(one)}
right = ${grouped(other)}
result = left.merge(right, on='${key}', how='left')
`;
}

export const WRITING_SCOPES = ['sql_editor', 'excel_editor', 'composite_editor'];

export async function writeCode(server: SampleServer, request: SampleRequest): Promise<WrittenCode> {
  const {
    scope,
    message = '',
    resources = [],
  } = request.body as {
    scope: string;
    message?: string;
    resources?: Resource[];
  };
  const { sources, find } = server.areas.datasheets;
  const sheets = resources
    .filter(({ type, id }) => type === 'datasheet' && id !== '_new')
    .map(({ id }) => find(request, id));
  const run = async (target: string, language: string, source: SheetSource): Promise<WrittenCode> => ({
    target,
    language,
    code: source.type === 'db' ? source.sql : 'parse_script' in source ? (source.parse_script ?? '') : '',
    preview: await sources.preview(request, source, { rows: 100 }),
  });
  if (scope === 'sql_editor') {
    return run('sql', 'sql', { type: 'db', data_source: 1, sql: SALES_SQL(message), params: [] });
  }
  if (scope === 'composite_editor') {
    // The sheet that is being edited may stand behind those it is made of.
    const origins = sheets.slice(0, 2);
    const source_sheets = origins.map(({ id }) => id);
    return run('composite_script', 'python', { type: 'merge', source_sheets, parse_script: joinScript(origins) });
  }
  const file = resources.find(({ type }) => type === 'excel_file')?.id;
  const stored = sheets.map(({ source_config: source }) => source).find((source) => source?.type === 'excel');
  if (!file && stored?.type !== 'excel') throw new RefusedRequest(400, '请先上传 Excel 文件');
  const worksheet = file
    ? ({ type: 'excel', file, sheet_name: sources.worksheets(file)[0] ?? '', header: 1 } as const)
    : (stored as Extract<SheetSource, { type: 'excel' }>);
  return run('excel_script', 'python', { ...worksheet, parse_script: EXCEL_SCRIPT });
}
