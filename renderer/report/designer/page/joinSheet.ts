import isEqual from 'lodash/isEqual';
import type { TemplateCell, TemplateRow, TemplateSheet, TemplateStyle } from '../../../contracts/reportTemplate';
import { type Join, joinLists, joinRecords, joinWhole } from '../../../kernel/join';

type Cell = Omit<TemplateCell, 'col' | 'styleRef'> & { style?: TemplateStyle };
type Row = Omit<TemplateRow, 'index' | 'cells'>;

/** A sheet with its cells by their place, each with its own style. */
interface Places {
  cells: Record<string, Cell>;
  rows: Record<string, Row>;
  /** Without its rows and styles. */
  others: TemplateSheet;
}

function placesOf({ rows = [], styles = [], ...others }: TemplateSheet): Places {
  const places: Places = { cells: {}, rows: {}, others };
  for (const { index, cells, ...row } of rows) {
    places.rows[index] = row;
    for (const { col, styleRef, ...cell } of cells) {
      const style = styleRef === undefined ? undefined : styles[styleRef];
      places.cells[`${index},${col}`] = { ...cell, ...(style && { style }) };
    }
  }
  return places;
}

function sheetOf({ cells, rows, others }: Places): TemplateSheet {
  const styles = new Map<string, { place: number; style: TemplateStyle }>();
  const placeOf = (style: TemplateStyle): number => {
    const key = JSON.stringify(style);
    const known = styles.get(key) ?? { place: styles.size, style };
    styles.set(key, known);
    return known.place;
  };
  const byRow = new Map<number, TemplateCell[]>(Object.keys(rows).map((index) => [Number(index), []]));
  for (const [key, { style, ...cell }] of Object.entries(cells)) {
    const [index, col] = key.split(',').map(Number) as [number, number];
    const list = byRow.get(index) ?? [];
    list.push({ col, ...cell, ...(style && { styleRef: placeOf(style) }) });
    byRow.set(index, list);
  }
  return {
    ...others,
    rows: [...byRow]
      .sort(([one], [other]) => one - other)
      .map(([index, list]) => ({ ...rows[index], index, cells: list.sort((one, other) => one.col - other.col) })),
    styles: Array.from(styles.values(), ({ style }) => style),
  };
}

const hasContent = ({ text, formula, binding }: Cell) => Boolean(binding || formula || (text ?? '') !== '');

/**
 * Whether cells may have moved, as with a new row above them: something new in its place stood in another one before. Two
 * authors' cells then no longer belong to the same places.
 */
function mayHaveMoved(before: Places, after: Places): boolean {
  const known = new Set(
    Object.values(before.cells)
      .filter(hasContent)
      .map((cell) => JSON.stringify(cell)),
  );
  return Object.entries(after.cells).some(
    ([place, cell]) => hasContent(cell) && !isEqual(before.cells[place], cell) && known.has(JSON.stringify(cell)),
  );
}

/** Whether references to the sheet mean other cells by now. */
export const hasMoved = (before: TemplateSheet, after: TemplateSheet): boolean =>
  mayHaveMoved(placesOf(before), placesOf(after));

const joinPlaces = joinRecords<Places>({
  members: {
    cells: joinRecords(),
    rows: joinRecords(),
    others: joinRecords<TemplateSheet>({
      members: {
        dataSources: joinLists<{ name?: string }>({ keyOf: ({ name }) => name }) as never,
      },
    }),
  },
});

const isRecast = (before: Places, after: Places): boolean =>
  !isEqual(after.others.merges, before.others.merges) || mayHaveMoved(before, after);

/** Whether the sheet of one author stays, and that of the other one goes. */
export function isOneDecision(before: TemplateSheet, own: TemplateSheet, theirs: TemplateSheet): boolean {
  if (isEqual(own, before) || isEqual(theirs, before) || isEqual(own, theirs)) return false;
  const places = placesOf(before);
  return [own, theirs].some((after) => isRecast(places, placesOf(after)));
}

/** Cell by cell, as long as neither author has moved any or merged them. Else a sheet is one decision. */
export const joinSheet: Join<TemplateSheet> = (...versions) => {
  const [before, own, theirs] = versions.map((sheet) => placesOf(sheet ?? { name: '' })) as [Places, Places, Places];
  if (!versions[0] || isRecast(before, own) || isRecast(before, theirs)) return joinWhole(...versions);
  const { value, clashes } = joinPlaces(before, own, theirs);
  return { value: sheetOf(value), clashes };
};
