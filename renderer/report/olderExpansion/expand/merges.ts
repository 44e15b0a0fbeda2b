import type { Rect } from '../../../contracts/sheet';
import { holdsCell } from '../../../kernel/cells/addresses';
import { isRowDimension } from '../../engine/data/regionRows';
import type { ReadonlyDataFrame } from '../../engine/data/store';
import type { ColumnPlaces } from '../../engine/layouts/ColumnPlaces';
import { columnSpans } from '../../engine/layouts/crossTable';
import type { CoordinateMap } from '../../engine/merges/CoordinateMap';
import { buildDimensionMerges, mergingFields } from '../../engine/merges/dimensions';
import { expandMergeRange, joinMerges } from '../../engine/merges/index';
import type { ModelRow } from '../../engine/read/model';
import { rangeToRect } from '../../engine/read/validate';
import type { FieldRef, RegionPlan } from '../../engine/records';
import type { SheetWriter } from './SheetWriter';
import type { Member } from './trees';

/** A group whose rows are written. */
interface WrittenGroup {
  sheet: SheetWriter;
  plan: RegionPlan;
  frame: ReadonlyDataFrame;
  /** The dimensions that run down, apart from those of inner groups. */
  down: readonly FieldRef[];
  inner: readonly { range: Rect }[];
  isList: boolean;
  /** Of a group with subtotals: the template row with its data. */
  dataRow?: number;
  templateRows: readonly ModelRow[];
  templateMerges: readonly Rect[];
  /** The template rows that each line has. */
  body: readonly ModelRow[];
  root: Member;
  columns: readonly Member[];
  places: ColumnPlaces;
  coordinates: CoordinateMap;
}

/** The merges that values make, and those of the template where they meet none of them. */
export const mergesOf = (group: WrittenGroup): Rect[] =>
  joinMerges([...valueMerges(group), ...headMerges(group)], carriedMerges(group));

/** The value of a dimension stands once for all lines that have it, down to a row with a text of its own there. */
function* valueMerges(group: WrittenGroup): Iterable<Rect> {
  const { sheet, plan, frame, down, inner, isList, dataRow, templateRows, body, root, places } = group;
  const allMerges = sheet.model.merges.map(rangeToRect);
  const isNested = inner.length > 0;
  const isTiered = dataRow !== undefined;
  const lines = root.leaves();
  const isPlainList = isList && !isNested && !isTiered && plan.layout === 'expand' && body.length > 0;
  if (isPlainList && lines.every(({ rows }) => rows.length > 0)) {
    yield* buildDimensionMerges(
      {
        frame: frame.take(Int32Array.from(lines, ({ rows }) => rows[0]!)),
        dimensions: mergingFields(plan),
        templateRows: [body[0]!.index, body.at(-1)!.index],
        startRow: lines[0]!.first,
        place: (column) => places.place(column),
      },
      allMerges,
    );
    return;
  }
  if (plan.layout === 'blockRepeat' && !isNested) return;
  for (const [level, { row, col, merge, hasSpan }] of down.entries()) {
    const own = allMerges.find(({ sr, sc }) => sr === row && sc === col) ?? { er: row, ec: col };
    // A cell that only spans its own line asks for nothing.
    const isOneLine = !isNested && own.er === body.at(-1)?.index && own.ec === col;
    const spans = isTiered || isNested ? hasSpan : own.er > row && own.ec === col;
    const wants = merge || (spans && !isOneLine);
    // Where several rows repeat together, only a value that spans them all has no other cells between its copies.
    const spansBody = isNested ? row >= inner[0]!.range.sr : row === body[0]?.index && own.er >= body.at(-1)!.index;
    const isLine = isTiered && !isList && level === down.length - 1;
    if (!wants || !spansBody || isLine) continue;
    const cuts = new Set(
      templateRows
        .filter(({ index, cells }) => {
          const cell = cells.find((known) => known.col === col);
          return index !== row && (cell?.formula || cell?.text || (isNested && cell?.binding));
        })
        .map(({ index }) => index),
    );
    for (const member of root.ofLevel(level)) {
      if (!isTiered && !isNested && member.value === '') continue;
      let start: number | undefined;
      for (let place = member.first; place <= member.last + 1; place++) {
        const templateRow = place <= member.last ? sheet.latestRows[place]! : undefined;
        // Beside inner groups the value begins on its own row, also when rows stand above that.
        if (!isNested || templateRow === row) start ??= place;
        if (templateRow !== undefined && !cuts.has(templateRow)) continue;
        if (start !== undefined && place - start > 1) {
          yield { sr: start, sc: places.place(col), er: place - 1, ec: places.place(own.ec) };
        }
        start = undefined;
      }
    }
  }
}

/** An outer dimension across that asks for it stands once over all columns of its value. */
function* headMerges({ plan, templateMerges, columns, places, coordinates }: WrittenGroup): Iterable<Rect> {
  const [first, last] = places.block;
  const across = plan.dimensions.filter((dimension) => !isRowDimension(dimension));
  for (const [level, { row, col, merge }] of across.entries()) {
    const end = templateMerges.find(({ sr, sc }) => sr === row && sc === col)?.ec ?? col;
    const [outputRow] = coordinates.span(row) ?? [];
    if (!merge || col !== first || end !== last || outputRow === undefined) continue;
    for (const { first: from, last: to, value } of new Set(columns.map((column) => column.at(level)!))) {
      if (from === to || value === '') continue;
      yield { sr: outputRow, sc: places.place(col, from), er: outputRow, ec: places.place(end, to) };
    }
  }
}

/** The merges of the template, wherever their rows and columns have gone. */
function* carriedMerges(group: WrittenGroup): Iterable<Rect> {
  const { inner, dataRow, templateMerges, body, places, coordinates } = group;
  const [top, bottom] = [body[0]?.index ?? -1, body.at(-1)?.index ?? -1];
  for (const merge of templateMerges) {
    const { sr, sc, er } = merge;
    const isInBody = sr >= top && er <= bottom;
    const reachesBelow = er > sr && !isInBody && dataRow !== undefined && er >= dataRow;
    if (reachesBelow || inner.some(({ range }) => holdsCell(range, sr, sc))) continue;
    const copies = inner.length > 0 ? standingTogether(group, merge) : expandMergeRange(merge, coordinates);
    for (const copy of copies) {
      for (const [left, right] of columnSpans(merge, places)) yield { ...copy, sc: left, ec: right };
    }
  }
}

/** Around other groups a merge stands only where its rows follow one another. */
function* standingTogether({ sheet, coordinates }: WrittenGroup, merge: Rect): Iterable<Rect> {
  const height = merge.er - merge.sr;
  for (const row of coordinates.getExpandedRows(merge.sr)) {
    if (height === 0 || sheet.latestRows[row + height] === merge.er) yield { ...merge, sr: row, er: row + height };
  }
}
