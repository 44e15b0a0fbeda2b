import { type CellValue, writeWorkbook } from '../../platform/workbook';
import { type LocalExecutionContext, type LocalTool, textResult } from '../contracts';
import { cutText } from '../cutText';
import { writeInside } from './files';

const NAME_LENGTH = 31;
/** Spreadsheet programs call a workbook damaged that has a longer text in a cell. */
const LONGEST_CELL = 32_767;

export function createWriteLocalExcelTool(context: LocalExecutionContext): LocalTool {
  return {
    name: 'write_local_excel',
    label: 'write_local_excel',
    description: 'Write a new .xlsx workbook with the given sheets into the workspace.',
    parameters: {
      type: 'object',
      properties: {
        path: { type: 'string', description: 'Target workbook path inside the workspace' },
        sheets: {
          type: 'array',
          minItems: 1,
          description: 'The sheets in order',
          items: {
            type: 'object',
            properties: {
              name: { type: 'string', description: 'Sheet name' },
              columns: { type: 'array', description: 'Header values', items: {} },
              rows: {
                type: 'array',
                description: 'Rows, each a list of cell values',
                items: { type: 'array', items: {} },
              },
            },
            required: ['name', 'rows'],
          },
        },
      },
      required: ['path', 'sheets'],
    },
    replacesFile: true,
    async execute(_callId, input, signal) {
      signal?.throwIfAborted();
      const path = String(input.path ?? '');
      if (!path.trim()) throw new Error('write_local_excel: path 必填');
      const sheets = (Array.isArray(input.sheets) ? input.sheets : []).map(readSheet);
      if (!sheets.length) throw new Error('write_local_excel: sheets 不能为空');
      const names = sheetNames(sheets.map(({ name }) => name));
      const bytes = await writeWorkbook(
        sheets.map(({ columns, rows }, index) => ({
          name: names[index] as string,
          rows: columns.length ? [columns, ...rows] : rows,
        })),
        signal,
      );
      const written = await writeInside(context, path, bytes);
      const size = (bytes.length / 1024).toFixed(1);
      return textResult(`已生成 Excel: ${written}，包含 ${sheets.length} 个 Sheet，文件大小 ${size} KB。`, {
        path: written,
        size: bytes.length,
        sheets: sheets.map(({ name, rows }) => ({ name, row_count: rows.length })),
      });
    },
  };
}

function readSheet(sheet: { name?: unknown; columns?: unknown; rows?: unknown } | null) {
  const rows = sheet?.rows ?? [];
  if (!Array.isArray(rows) || !rows.every(Array.isArray)) throw new Error('write_local_excel: rows 的每一行必须是数组');
  return {
    name: String(sheet?.name ?? ''),
    columns: Array.isArray(sheet?.columns) ? sheet.columns.map(cellValue) : [],
    rows: rows.map((row) => row.map(cellValue)),
  };
}

function cellValue(value: unknown): CellValue {
  if (value === undefined || value === null) return null;
  if (typeof value === 'number' || typeof value === 'boolean') return value;
  const text = typeof value === 'string' ? value : JSON.stringify(value);
  if (text.length > LONGEST_CELL) throw new Error(`write_local_excel: 单元格文本不能超过 ${LONGEST_CELL} 个字符`);
  return text.replace(/[\uFFFE\uFFFF]/g, ''); // text from PDF files may hold them, and no workbook may
}

/** Names that spreadsheet programs accept. They take "Data" and "data" for the same name. */
export function sheetNames(wanted: string[]): string[] {
  const used = new Set<string>();
  return wanted.map((text) => {
    let name = cutText((text || 'Sheet').replace(/[[\]:*?/\\]/g, '_'), NAME_LENGTH);
    for (let count = 1; used.has(name.toLowerCase()); count += 1) name = `${cutText(name, 28)}_${count}`;
    used.add(name.toLowerCase());
    return name;
  });
}
