/*
 * Lays out a group as cards side by side, one for each leaf of its tree that has records. A card's
 * position in the order gives its slot, and the slot gives its top row and its shift to the right.
 * The template rows are written there through the sheet's writer, and the template's merges are
 * repeated for each card.
 */
import { holdsRange } from '../../../kernel/cells/addresses';
import { columnsAndPages } from '../../engine/layouts/columns';
import { type RegionExpansion, rowsInRange } from '../../engine/layouts/layout';
import {
  getColumnSlot,
  normalizeColumnsRuntimeConfig,
  resolveColumnPageCapacity,
} from '../../engine/layouts/pageCapacity';
import { CoordinateMap } from '../../engine/merges/CoordinateMap';
import { rangeToRect } from '../../engine/read/validate';
import { Records } from '../values/Records';
import { type Group, linesOf } from './group';
import type { Source } from './SheetWriter';

/** Cards stand in several columns, and each page begins with a new row of them. */
export function expandColumns(group: Group): RegionExpansion {
  const { sheet, plan, range, frame, startRow, shift } = group;
  const { model } = sheet;
  const settings = plan.columns!;
  const config = normalizeColumnsRuntimeConfig(settings);
  const isList = plan.noAggregate;
  // Leaves without records go before the count is taken, so that they neither use up capacity nor
  // leave a hole among the slots.
  const cards = linesOf(group, plan.dimensions, { isList })
    .leaves()
    .filter(({ rows }) => rows.length > 0);
  const capacity = resolveColumnPageCapacity(settings, { groupRows: model.rows, range, count: cards.length, startRow });
  // The gap is part of the step: columns 2 to 4 with a gap of 1 give 4, so the slots are shifted
  // by 0, 4, 8.
  const width = range.ec - range.sc + 1 + config.itemGapCols;
  const templateRows = rowsInRange(model, range);
  const height = templateRows.length + config.itemGapRows;
  const records = new Records(frame, plan, undefined, isList);
  // Cards in the same slot differ only in row and records, so they share these sources.
  const sources = Array.from({ length: config.count }, (_, slot) =>
    templateRows.map(({ index, cells }) =>
      cells.map(
        (cell): Source => ({
          cell,
          templateRow: index,
          col: cell.col + shift + slot * width,
          across: sheet.allAcross,
        }),
      ),
    ),
  );
  const templateMerges = model.merges.filter((name) => holdsRange(range, rangeToRect(name)));
  const coordinates = new CoordinateMap();
  const merges: RegionExpansion['merges'] = [];
  let nextRow = startRow;
  for (const [item, card] of cards.entries()) {
    const { rowSlot, colSlot, pageRowOffset } = getColumnSlot(item, config, capacity);
    // With startRow 10 and a height of 4, a card two rows of cards down begins at 18.
    const top = startRow + (pageRowOffset + rowSlot) * height;
    for (const [place, { index }] of templateRows.entries()) {
      sheet.write(top + place, index, sources[colSlot]![place]!, records, card);
      // The first column is never shorter than the others, so that it has every row.
      if (colSlot === 0) coordinates.add(index, top + place);
    }
    const left = shift + colSlot * width;
    for (const { sr, sc, er, ec } of templateMerges.map(rangeToRect)) {
      // Rows are counted from the top of the range because top is already an output row, while
      // columns keep their template position and are only shifted.
      merges.push({ sr: top + sr - range.sr, sc: sc + left, er: top + er - range.sr, ec: ec + left });
    }
    // The gap below the last cards is not counted.
    nextRow = Math.max(nextRow, top + templateRows.length);
  }
  return {
    nextRow,
    coordinates,
    merges,
    consumedMerges: new Set(templateMerges),
    ...columnsAndPages(settings, { config, capacity, range, startRow, width, height }),
  };
}
