import { previewWorkbook } from '../../platform/workbook';
import { type LocalExecutionContext, type LocalTool, textResult } from '../contracts';
import { resolveReadPath } from '../policy/paths';
import { openFile } from './files';

const DEFAULT_PREVIEW_ROWS = 20;
const NOTE = '这是文件结构预览。如需深度分析（聚合/过滤/统计/合并），请使用 Bash + pandas 脚本在本地完成。';
const HINT = '提示：本工具只返回文件结构预览。如需深度分析，请使用 Bash + pandas 编写 Python 脚本完成。';

export function createPreviewExcelFileTool(context: LocalExecutionContext): LocalTool {
  return {
    name: 'preview_excel_file',
    label: 'preview_excel_file',
    description:
      'Show the structure of a spreadsheet file (.xlsx, .xls, .csv): its sheets, columns, row counts and first rows.',
    parameters: {
      type: 'object',
      properties: {
        path: { type: 'string', description: 'Workbook path relative to the workspace, or an absolute path inside it' },
        sheet: { type: 'string', description: 'Exact name of the one sheet to show; all sheets when absent' },
        max_preview_rows: { type: 'number', description: 'Rows shown per sheet; 20 when absent' },
      },
      required: ['path'],
    },
    async execute(_callId, input, signal) {
      signal?.throwIfAborted();
      const path = String(input.path ?? '');
      if (!path) throw new Error('preview_excel_file: path 必填');
      const wanted = input.sheet ? String(input.sheet) : undefined;
      const asked = input.max_preview_rows;
      const rowLimit = typeof asked === 'number' && asked > 0 ? Math.ceil(asked) : DEFAULT_PREVIEW_ROWS;
      const real = await resolveReadPath(context, path);
      const file = await openFile(real);
      const { size: bytes, dev, ino } = await file.stat().finally(() => file.close());
      const { names, sheets: found } = await previewWorkbook({ path: real, dev, ino }, rowLimit, wanted, signal);
      const sheets = found.map((sheet) => ({ ...sheet, header: columnNames(sheet.header) }));
      if (!sheets.length) throw new Error(`找不到 Sheet: ${wanted ?? ''}（可用: ${names.join(', ')}）`);

      const size = readableSize(bytes);
      const dataRows = sheets.reduce((sum, { total }) => sum + total, 0);
      const lines = sheets.map(
        ({ name, header, preview, total }) =>
          `  [${name}]: ${header.length} 列 (${header.join(', ')})，共 ${total} 行，预览前 ${preview.length} 行`,
      );
      return textResult(
        [`文件: ${path} (${size})`, `共 ${sheets.length} 个 Sheet, ${dataRows} 行数据`, ...lines, '', HINT].join('\n'),
        {
          path,
          file_size: size,
          sheet_count: sheets.length,
          sheets: sheets.map(({ name, header, preview, total }) => ({
            name,
            columns: header,
            preview_rows: preview.map((row) => Object.fromEntries(header.map((key, index) => [key, row[index]]))),
            total_row_count: total,
          })),
          note: NOTE,
        },
      );
    },
  };
}

/** One for each column, and none twice: below a merged title all but the first have none. */
function columnNames(header: readonly string[]): string[] {
  const taken = new Set<string>();
  return header.map((title, place) => {
    const own = title.trim() || `第 ${place + 1} 列`;
    let name = own;
    for (let number = 2; taken.has(name); number++) name = `${own} (${number})`;
    taken.add(name);
    return name;
  });
}

function readableSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  const kib = bytes / 1024;
  return kib < 1024 ? `${kib.toFixed(1)} KB` : `${(kib / 1024).toFixed(1)} MB`;
}
