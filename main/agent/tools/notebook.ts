import { stat } from 'node:fs/promises';
import { MAX_NOTEBOOK_BYTES } from '../../limits';
import { type LocalExecutionContext, type LocalTool, textResult } from '../contracts';
import { cutText } from '../cutText';
import { resolveReadPath, resolveWritePath } from '../policy/paths';
import { requiredText } from './arguments';
import { formatJson, parseJson } from './exactJson';
import { decodeStrictly, readWhole, requireFile, writeInside } from './files';

const PREVIEW_LENGTH = 500;

interface Cell {
  cell_type?: string;
  source?: string | string[];
}

export function createNotebookReadTool(context: LocalExecutionContext): LocalTool {
  return {
    name: 'NotebookRead',
    label: 'NotebookRead',
    description: 'Summarise the cells of a notebook file (.ipynb) in the workspace.',
    parameters: {
      type: 'object',
      properties: { path: { type: 'string', description: 'Notebook path inside the workspace' } },
      required: ['path'],
    },
    async execute(_callId, input, signal) {
      signal?.throwIfAborted();
      const path = requiredText(input.path, 'path');
      const notebook = parseJson((await readNotebook(await resolveReadPath(context, path))).toString());
      const cells = cellsOf(notebook);
      return textResult(summarizeNotebook(notebook), { path, cellCount: cells?.length ?? 0 });
    },
  };
}

export function createNotebookEditTool(context: LocalExecutionContext): LocalTool {
  return {
    name: 'NotebookEdit',
    label: 'NotebookEdit',
    description: 'Replace the source of one cell of a notebook file (.ipynb) in the workspace.',
    parameters: {
      type: 'object',
      properties: {
        path: { type: 'string', description: 'Notebook path inside the workspace' },
        cell_index: { type: 'integer', minimum: 0, description: '0-based index of the cell' },
        source: { type: 'string', description: 'New source of the cell' },
      },
      required: ['path', 'cell_index', 'source'],
    },
    async execute(_callId, input, signal) {
      signal?.throwIfAborted();
      const path = requiredText(input.path, 'path');
      const index = input.cell_index;
      const notebook = parseJson(decodeStrictly(await readNotebook(await resolveWritePath(context, path))));
      const cells = cellsOf(notebook);
      if (!cells) throw new Error('Invalid notebook: cells is not an array');
      const cell = Number.isInteger(index) ? cells[index as number] : undefined;
      if (!cell) throw new Error(`Cell index out of range: ${index}`);
      const source = requiredText(input.source, 'source');
      cell.source = source.endsWith('\n') ? source : `${source}\n`;
      await writeInside(context, path, formatJson(notebook, 1));
      return textResult(`Updated notebook cell ${index} in ${path}`, { path, cellIndex: index });
    },
  };
}

/** Parsed, a notebook takes many times its size: a larger one could end the client. */
async function readNotebook(path: string): Promise<Buffer> {
  if ((await stat(await requireFile(path))).size > MAX_NOTEBOOK_BYTES) throw new Error('The notebook is too large');
  return readWhole(path);
}

export function summarizeNotebook(notebook: unknown): string {
  return (cellsOf(notebook) ?? [])
    .map((cell, index) => {
      const source = Array.isArray(cell?.source) ? cell.source.join('') : String(cell?.source ?? '');
      const preview = source.length > PREVIEW_LENGTH ? `${cutText(source, PREVIEW_LENGTH)}...` : source;
      return `# Cell ${index} (${cell?.cell_type || 'unknown'})\n${preview}`;
    })
    .join('\n\n');
}

function cellsOf(notebook: unknown): Cell[] | undefined {
  const cells = (notebook as { cells?: unknown } | null)?.cells;
  return Array.isArray(cells) ? cells : undefined;
}
