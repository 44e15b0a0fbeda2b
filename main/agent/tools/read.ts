import type { FileHandle } from 'node:fs/promises';
import { type LocalExecutionContext, type LocalTool, textResult } from '../contracts';
import { resolveReadPath } from '../policy/paths';
import { boundedNumber, requiredText } from './arguments';
import { BoundedOutput } from './BoundedOutput';
import { openFile } from './files';

const DEFAULT_LINES = 2000;
const LINE_FEED = 10;

export function createReadTool(context: LocalExecutionContext): LocalTool {
  return {
    name: 'Read',
    label: 'Read',
    description: 'Read a UTF-8 text file from the configured workspace.',
    parameters: {
      type: 'object',
      properties: {
        path: { type: 'string', description: 'File path relative to the workspace, or an absolute path inside it' },
        offset: { type: 'integer', minimum: 1, description: 'First 1-based line to return' },
        limit: { type: 'integer', minimum: 1, description: 'Maximum number of lines to return' },
      },
      required: ['path'],
    },
    async execute(_callId, input, signal) {
      signal?.throwIfAborted();
      const path = await resolveReadPath(context, requiredText(input.path, 'path'));
      const offset = boundedNumber(input.offset, 1, 1);
      const { lines, note, totalLines } = await readLines(
        await openFile(path),
        offset,
        boundedNumber(input.limit, DEFAULT_LINES, 1),
        signal,
      );
      return textResult(lines.join('\n') + note, { path, offset, returnedLines: lines.length, totalLines });
    },
  };
}

/** Counts the lines while the file streams by, and keeps only the bytes of those that were asked for. */
async function readLines(file: FileHandle, offset: number, limit: number, signal?: AbortSignal) {
  const kept = new BoundedOutput();
  let line = 1;
  for await (const chunk of file.createReadStream({ signal, highWaterMark: 1 << 18 }) as AsyncIterable<Buffer>) {
    let from = line >= offset && line < offset + limit ? 0 : -1;
    for (let end = chunk.indexOf(LINE_FEED); end >= 0; end = chunk.indexOf(LINE_FEED, end + 1)) {
      line += 1;
      if (line === offset) from = end + 1;
      if (line === offset + limit) {
        kept.add(chunk.subarray(from, end + 1));
        from = -1;
      }
    }
    if (from >= 0) kept.add(chunk.subarray(from));
  }
  const lines = offset > line ? [] : kept.text.split(/\r?\n/).slice(0, limit);
  return { lines, note: kept.note, totalLines: line };
}
