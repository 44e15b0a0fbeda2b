import { isUtf8 } from 'node:buffer';
import type { FileHandle } from 'node:fs/promises';
import { type LocalExecutionContext, type LocalTool, textResult } from '../contracts';
import { resolveReadPath } from '../policy/paths';
import { boundedNumber, requiredText } from './arguments';
import { BoundedOutput } from './BoundedOutput';
import { openFile } from './files';

const DEFAULT_LINES = 2000;
const LINE_FEED = 10;
const PIECE = 1 << 18;

/** How files begin that have no text, and what reads them. */
const OTHERS: readonly (readonly [mark: string, reader: string])[] = [
  ['PK\x03\x04', 'preview_excel_file for a workbook, or run_script with Python for any other archive'],
  ['\xd0\xcf\x11\xe0', 'preview_excel_file for a workbook, or run_script with Python for another document'],
  ...['\x89PNG', '\xff\xd8\xff', 'GIF8', 'RIFF', '%PDF-'].map((mark) => [mark, 'run_script with Python'] as const),
];

export function createReadTool(context: LocalExecutionContext): LocalTool {
  return {
    name: 'Read',
    label: 'Read',
    description:
      'Read a text file from the configured workspace. For spreadsheets there is preview_excel_file, for other files run_script.',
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
  for await (const chunk of textPieces(file.createReadStream({ signal, highWaterMark: PIECE }))) {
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

/** The file in UTF-8, whatever it is written in. */
async function* textPieces(stream: AsyncIterable<Buffer>): AsyncIterable<Buffer> {
  let decoder: TextDecoder | undefined;
  let isFirst = true;
  for await (const piece of stream) {
    if (isFirst) {
      const beginning = piece.toString('latin1', 0, 8);
      const reader = OTHERS.find(([mark]) => beginning.startsWith(mark))?.[1];
      if (reader) throw new Error(`This is no text file. Use ${reader}.`);
      const encoding = encodingOf(piece);
      if (encoding !== 'utf-8') decoder = new TextDecoder(encoding);
    }
    isFirst = false;
    yield decoder ? Buffer.from(decoder.decode(piece, { stream: true })) : piece;
  }
}

/** By the first piece of a file: "Unicode text" of Windows programs, the older Chinese encoding, or else UTF-8. */
function encodingOf(piece: Buffer): string {
  if (piece[0] === 0xff && piece[1] === 0xfe) return 'utf-16le';
  if (piece[0] === 0xfe && piece[1] === 0xff) return 'utf-16be';
  if (isUtf8(piece)) return 'utf-8';
  // A log may have some bytes that belong to no character.
  const characters = piece.toString().match(/[^\0-\x7f]/g) ?? [];
  const broken = characters.filter((character) => character === '\ufffd').length;
  return broken * 2 > characters.length ? 'gb18030' : 'utf-8';
}
