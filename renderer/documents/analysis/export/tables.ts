/*
 * Builds the Word table for a dashboard table from its snapshot, followed by a paragraph that sets
 * it apart. Header cells are placed first, then body rows up to a limit, and both go through the
 * same cell builder with their own looks. Merged cells are written once, where they begin, with
 * the number of columns and rows they cover. If rows were cut, the last paragraph says how many of
 * them are there.
 */
import { placeHeader } from '../../../dashboard/table/draw/plan';
import { type CellLook, getBodyCellStyle, headerLook, writtenText } from '../../../dashboard/table/export/looks';
import type { ExportSnapshot } from '../../../dashboard/table/export/snapshot';
import { mergedCell } from '../../../dashboard/table/model/spans';
import { symbolOf } from '../../../dashboard/table/rules/shapes';
import type { WordBlock, WordCell, WordParagraph } from '../../../platform/wordFile';
import { toHalfPoints, toPaperColour } from './looks';

/** More would make a book of the document. */
const MOST_ROWS = 500;

const ALIGNMENTS = ['left', 'center', 'right'] as const;

/**
 * Gives a plain body cell of one column and one row; callers spread it and then override spans and
 * the head flag, so their values must come after it. Empty text still gets a paragraph, only
 * without pieces.
 */
function cellOf(text: string, look: CellLook): WordCell {
  const paragraph: WordParagraph = {
    type: 'paragraph',
    pieces: text
      ? [
          {
            type: 'text',
            text,
            look: {
              color: toPaperColour(look.color ?? ''),
              size: toHalfPoints(look.fontSize),
              bold: look.fontWeight === 'bold' || Number(look.fontWeight) >= 600,
              italics: look.fontStyle === 'italic',
              underline: look.textDecoration === 'underline',
            },
          },
        ]
      : [],
    alignment: ALIGNMENTS.find((side) => side === look.horizontal),
    spacing: { before: 40, after: 40 },
  };
  return { blocks: [paragraph], columns: 1, rows: 1, isHead: false, background: toPaperColour(look.background ?? '') };
}

/** The table of a component with all its rows: the page shows those for which it has room. */
export function tableBlocks(snapshot: ExportSnapshot, room: number): WordBlock[] {
  const { model, tokens, columnWidths } = snapshot;
  const { columns, rows, headerRows, spans } = model;
  const count = Math.min(rows.length, MOST_ROWS);
  // Each header row needs its array beforehand, since header cells are pushed by row index.
  const written: WordCell[][] = headerRows.map(() => []);
  for (const { rowIndex, rowSpan, colSpan, text } of placeHeader(headerRows, columns.length)) {
    written[rowIndex]!.push({ ...cellOf(text, headerLook(tokens)), columns: colSpan, rows: rowSpan, isHead: true });
  }
  for (const [place, row] of rows.slice(0, count).entries()) {
    const cells = columns.flatMap((_, column): WordCell[] => {
      const span = spans.get(place, column);
      // Covered places are left out, as the cell where the span begins already takes their room.
      if (span && (span.row !== place || span.column !== column)) return [];
      const cell = span ? mergedCell(rows, span) : row.cell(column);
      const text = [cell.shape && symbolOf(cell.shape), writtenText(cell)].filter(Boolean).join(' ');
      // A span may not reach past the last written row: with 500 rows kept, one of 5 rows that
      // begins at place 498 gets 2.
      const size = span && { columns: span.colSpan, rows: Math.min(span.rowSpan, count - place) };
      return [{ ...cellOf(text, getBodyCellStyle(cell, place, snapshot)), ...size }];
    });
    written.push(cells);
  }
  // Widths become shares of the room: 100 and 300 in 600 give 150 and 450. The 1 avoids dividing
  // by zero.
  const width = columnWidths.reduce((sum, own) => sum + own, 0) || 1;
  return [
    { type: 'table', columns: columnWidths.map((own) => Math.round((room * own) / width)), rows: written },
    // What follows stands apart from it.
    {
      type: 'paragraph',
      pieces:
        count < rows.length ? [{ type: 'text', text: `${count} / ${rows.length}`, look: { color: '888888' } }] : [],
      spacing: { after: 120 },
    },
  ];
}
