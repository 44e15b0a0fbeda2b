/** What the cells of reports show: groups, totals, cross tables, joined sources, formulas that look into other sheets. */
import { chance, dice, pick } from '../../../e2e/kit/plainFigures';
import type { RawRows, TemplateCell } from '../../../renderer/contracts/reportTemplate';
import { processReportToSpreadData } from '../../../renderer/report/engine';
import { report, sketch } from '../../../renderer/report/engine/fixtures/sketch';
import '../../../renderer/report/formula';
import { shownText } from '../../../renderer/report/grid/cells/cellText';
import { workbookOf } from '../../../renderer/report/grid/fixtures';
import { comparison } from '../Comparison';

/**
 * The order matters: `rows` writes its values in this order, and `table` puts the figure's column
 * after them as the fourth.
 */
const FIELDS = ['day', 'region', 'city'];
type Row = readonly (string | number | null)[];

/** Records of the first day of each month, of the last, or of both, as books have them. */
function rows(): Row[] {
  // Chosen once for each call: with `-01` or `-31` all days agree, while the empty choice lets
  // every row pick its own. January, March and May all have a 31st, so each date exists.
  const own = pick(['-01', '-31', '']);
  const day = () => `2026-${pick(['01', '03', '05'])}${own || pick(['-01', '-31'])}`;
  // Small whole numbers are listed twice to come up more often. Null and an amount written as text
  // test what totals make of them.
  const amount = () => pick([1 + dice(9), 1 + dice(9), dice(100_000) / 100, null, '1,234.50']);
  return Array.from({ length: 1 + dice(6) }, () => [
    chance(9) ? null : day(),
    pick(['东', '西', '北', null]),
    pick(['a', 'b']),
    amount(),
  ]);
}
const table = (figure: string, data: readonly Row[] = []) =>
  ({ columnarRows: true, columns: [...FIELDS, figure], data }) as RawRows;

/** Templates are written as their author sees them: "day ↓ yyyy-MM" is a cell that grows down with the months. */
const growths: Record<string, TemplateCell['expansion']> = { '↓': 'down', '→': 'right', '↘': 'both' };
/**
 * Reads up to three words: what, arrow and more. A text whose second word is no arrow, such as
 * `=SUM(C1)`, is returned unchanged; `=C1*2 ↓` becomes a formula that grows.
 */
function cellOf(text: string): string | Partial<TemplateCell> {
  const [what = '', growth = '', more = ''] = text.split(' ');
  const expansion = growths[growth];
  if (!expansion) return text;
  if (what.startsWith('=')) return { formula: what, expansion };
  // Reversed so that the source can be left out: `budget.plan` gives field `plan` and source
  // `budget`, while `amount` alone falls back to `orders`.
  const [field = '', source = 'orders'] = what.split('.').reverse();
  const isDate = more.startsWith('y');
  // `list` makes a detail cell, and any other word that is no date pattern is the aggregate of a
  // measure. With a pattern or nothing the cell is a dimension to group by.
  const role = more === 'list' ? 'detail' : more && !isDate ? 'measure' : 'dimension';
  const binding = { source, field, role, ...(role === 'measure' && { aggregate: more }) } as const;
  // The style is the pattern's place in PATTERNS, so `yyyy年M月` gives 2. It holds only because the
  // output builds its styles from the same list in the same order.
  return { expansion, binding, ...(isDate && { styleRef: PATTERNS.indexOf(more) }) };
}
/**
 * No pattern may contain a space or begin with anything but `y`, or `cellOf` would misread it.
 */
const PATTERNS = ['yyyy-MM', 'yyyy-MM-dd', 'yyyy年M月', 'yyyy年q季度'];
/**
 * Only `day` gets a pattern, as in `day ↓ yyyy-MM`; the others end after the arrow, as in `region
 * ↓`.
 */
const field = (name = pick(FIELDS), growth = '↓') => `${name} ${growth}${name === 'day' ? ` ${pick(PATTERNS)}` : ''}`;
const figure = (growth = '↓') =>
  `amount ${growth} ${pick(['sum', 'sum', 'avg', 'max', 'min', 'count', 'distinctcount'])}`;
const total = (cell: string) => `=${pick(['SUM', 'AVERAGE', 'MAX', 'COUNT'])}(${cell})`;
/**
 * The sheet Budget has its days in column A and its plan in column D, the first and fourth values
 * of `rows`.
 */
const LOOK_UPS = {
  SUMIF: '=SUMIF(Budget!A:A,A1,Budget!D:D)',
  COUNTIF: '=COUNTIF(Budget!A:A,A1)',
  VLOOKUP: '=VLOOKUP(A1,Budget!A:D,4,0)',
};

/**
 * Functions rather than fixed cells, so that every input draws its fields, patterns and aggregates
 * anew.
 */
const TEMPLATES: Record<string, () => Record<string, string>> = {
  lists: () => ({ A1: field('day'), B1: 'region ↓ list', C1: 'amount ↓ list', D1: '=C1*2 ↓', C2: total('C1') }),
  groups: () => ({ A1: field(), B1: field(), C1: figure(), C2: total('C1'), C3: total('C1') }),
  'cross tables': () => ({ B1: field(undefined, '→'), A2: field(), B2: figure('↘'), B3: total('B2') }),
  'joined sources': () => ({ A1: field(), B1: 'amount ↓ sum', C1: 'budget.plan ↓ sum', B2: total('B1') }),
  ...Object.fromEntries(
    Object.entries(LOOK_UPS).map(([name, formula]) => [
      `${name} by months`,
      () => ({ A1: `day ↓ ${pick(['yyyy-MM', 'yyyy年M月'])}`, B1: `${formula} ↓` }),
    ]),
  ),
};

const reportsOf = (shape: string) =>
  comparison({
    times: 1500,
    input: () => ({
      cells: TEMPLATES[shape]!(),
      ...(shape === 'joined sources' && { join: pick(['left', 'inner', 'full']) }),
      ...(chance(4) && { sort: pick([...FIELDS, 'amount']), direction: pick(['asc', 'desc'] as const) }),
      orders: rows(),
      budget: rows(),
    }),
    output: ({ cells, join, sort, direction = 'asc', orders, budget }) => {
      const template = sketch(Object.fromEntries(Object.entries(cells).map(([name, text]) => [name, cellOf(text)])));
      // Sources are joined on the field of A1: `region ↓` gives `region`, a column that both have.
      // Cross tables have no A1, but they have no join either.
      const [key = ''] = cells.A1?.split(' ') ?? [];
      const relations = [{ source: 'budget', onFields: [{ local: key, foreign: key }] }];
      const group = {
        range: shape === 'cross tables' ? 'A1:B3' : 'A1:D2',
        ...(join && { join: { mainSource: 'orders', joinType: join, relations } }),
        ...(sort && { sort: [{ field: sort, direction }] }),
      };
      const own = {
        ...template,
        styles: PATTERNS.map((date) => ({ format: { date } })),
        groups: [group],
        dataSources: [{ name: 'orders' }, { name: 'budget' }],
      };
      // The budget is used twice: here as plain cells of the sheet Budget, without a heading row,
      // for the look-ups, and below as a data source for joins.
      const lines = budget?.map((row, index) => ({ index, cells: row.map((text, col) => ({ text, col })) }));
      const data = { orders: table('amount', orders), budget: table('plan', budget) };
      const sheets = processReportToSpreadData(report(own, { name: 'Budget', rows: lines }), data, {});
      // Only the first sheet is compared; Budget is there for the formulas to read.
      const [shown] = workbookOf(...sheets).datas;
      // A full grid, with an empty text where there is no cell, so that each text keeps its row
      // and column.
      return Array.from({ length: shown!.rows.len }, (_, row) =>
        Array.from({ length: shown!.cols.len }, (_, column) => {
          const cell = shown!.getCell(row, column);
          const { format } = shown!.styles[cell?.styleRef ?? -1] ?? {};
          return cell ? shownText(shown!, cell, row, column, format, () => ({}) as never).text : '';
        }),
      );
    },
  });

export default Object.fromEntries(Object.keys(TEMPLATES).map((shape) => [`reports: ${shape}`, reportsOf(shape)]));
