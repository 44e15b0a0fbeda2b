/*
 * Holds expanding and storing of reports against broken templates. The first test walks the sample
 * templates, replaces one member at a time, expands the result against a made-up answer for each
 * dataset and stores it again, collecting whatever throws. The second expands small handmade
 * sheets and compares the texts that show and the count of lost parts. Both go through
 * `expandReport`, so a template that falls back to the older expansion still passes if that one
 * copes.
 */
import { expect, test, vi } from 'vitest';
import { reports } from '../../../../sample-server/data/reports';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportDataset, SpreadData } from '../../../contracts/sheet';
import { isRecord, recordOf, recordsIn } from '../../../kernel/records';
import { ptox } from '../../olderExpansion/output';
import { detectFormat } from '../../template/detect';
import { v2ToInternal } from '../../template/toInternal';
import { workbookOf } from '../fixtures';
import { converters } from '../legacy/converters';
import { getV2Config } from '../template';
import { expandReport } from './expandReport';

type Way = readonly (string | number)[];

/** The ways to all members, one of each kind. */
function* waysIn(value: unknown, way: Way = []): Generator<Way> {
  // Lists give numbers as keys and records give strings. `damaged` compares places strictly and
  // the test tells kinds by this difference, so the two mustn't mix. Plain values have no members
  // and end the descent.
  const members = Array.isArray(value) ? value.entries() : isRecord(value) ? Object.entries(value) : [];
  for (const [key, member] of members) {
    yield [...way, key];
    yield* waysIn(member, [...way, key]);
  }
}

/**
 * Copies the levels along the way and shares the rest, so the sample stays whole for the next
 * round. With `undefined` the key remains and only its value goes.
 */
function damaged(value: unknown, [key, ...way]: Way, next: unknown): unknown {
  if (key === undefined) return next;
  if (Array.isArray(value)) return value.map((entry, place) => (place === key ? damaged(entry, way, next) : entry));
  return { ...(value as object), [key]: damaged((value as Record<string, unknown>)[key], way, next) };
}

/** As the designer opens and stores it. */
function storedAgain(config: ReportV2Config): ReportV2Config {
  const entries = v2ToInternal(config, true).map((entry) => converters(entry, true));
  const [records] = ptox(entries, 0, 'design');
  return getV2Config(Object.assign(workbookOf(...records), { sheetType: 'design', _v2Config: config }));
}

test('one damaged member of a report costs at most its own sheet, whatever stands there', async () => {
  // Silenced because `expandReport` warns whenever it takes the older way, which is no failure
  // here.
  const [warn, error] = (['warn', 'error'] as const).map((name) => vi.spyOn(console, name).mockReturnValue(undefined));
  const seen = new Set<string>();
  const fallen: string[] = [];
  for (const { id, setting } of reports) {
    const { config, data } = setting as { config?: unknown; data?: unknown };
    if (detectFormat(config) === 'unknown') continue;
    const rows = [['华东', 5, 3]];
    const answers = recordsIn(recordOf(data).dataConfig).map(
      ({ name }): ReportDataset => ({
        name: String(name),
        response_data: { columns: ['大区', '金额', '数量'], data: rows },
      }),
    );
    for (const way of waysIn(config)) {
      // Places in lists drop out: `sheets, 0, rows, 2, index` becomes `sheets.rows.index`. Each
      // kind is tried once, in the first report that has it.
      const kind = way.filter((key) => typeof key === 'string').join('.');
      if (kind === '' || /^(sheets|SheetData|version)$/.test(kind) || seen.has(kind)) continue;
      seen.add(kind);
      for (const next of [undefined, null, 'x', 3_000_000, [null, 'x']]) {
        const stored = damaged(config, way, next);
        // A first sheet with neither rows nor data is no report, and says so.
        if (kind === 'sheets.rows' && detectFormat(stored) === 'unknown') continue;
        // Both steps sit within the `try`, and reasons are gathered instead of thrown, so one run
        // names all the members that fail.
        try {
          const expanded = await expandReport(stored, answers);
          storedAgain(expanded.config);
        } catch (reason) {
          fallen.push(`${id} ${way.join('.')} = ${JSON.stringify(next)}: ${reason}`);
        }
      }
    }
  }
  warn!.mockRestore();
  error!.mockRestore();
  // Without this, a walk that found next to nothing would pass as well.
  expect(seen.size).toBeGreaterThan(100);
  expect(fallen).toEqual([]);
});

/**
 * One text per row up to `len`, empty for rows without cells. A formula goes before its text,
 * which is how `=NA()` comes to show below.
 */
const shown = (records: SpreadData) =>
  records.map(({ rows }) =>
    Array.from({ length: rows.len }, (_, row) =>
      Object.values(rows[row]?.cells ?? {})
        .map(({ text, formula }) => formula ?? text)
        .join(' '),
    ),
  );
/**
 * `more` comes last, so rows given there replace the title and the total altogether. `field` is
 * declared further down, which works because `sheet` is first called after it.
 */
const sheet = (more: object) => ({
  name: 'S',
  dataSources: [{ name: 'o' }],
  rows: [{ index: 0, cells: [{ col: 0, text: 'Title' }] }, ...field('sum')],
  ...more,
});
const field = (aggregate: string) => [
  { index: 1, cells: [{ col: 0, binding: { source: 'o', field: 'n', role: 'measure', aggregate } }] },
];
/**
 * The sum is 5 + 7 + 2 = 14, the text expected wherever the total survives.
 */
const answers = [{ name: 'o', response_data: { columns: ['n'], data: [[5], [7], [2]] } }];

test.each<[string, unknown, unknown, number]>([
  ['numbers as texts', [sheet({ rows: [{ index: '1', cells: [{ col: '0', text: 'A' }] }] })], [['', 'A']], 0],
  ['a row without its place', [sheet({ rows: [{ cells: [] }, ...field('sum')] })], [['', '14']], 1],
  ['a sheet that is none, and one called 2026', [null, 'x', sheet({ name: 2026 })], [['Title', '14']], 0],
  ['ranges that are none', [sheet({ merges: ['', 12], groups: [{ range: '' }, null] })], [['Title', '14']], 2],
  ['a row beyond all sheets', [sheet({ rows: [{ index: 3_000_000, cells: [] }, ...field('sum')] })], [['', '14']], 1],
  ['a total that only a newer client knows', [sheet({ rows: field('someday') })], [['', '=NA()']], 0],
  [
    'a filter that only a newer client knows',
    [sheet({ groups: [{ range: 'A2:A2', filter: { field: 'n', operator: 'near', value: 5 } }] })],
    [['Title', '=NA()']],
    0,
  ],
])('%s', async (_, sheets, texts, lost) => {
  const { records, lostParts } = await expandReport({ version: '2.0', sheets }, answers);
  expect([shown(records), lostParts]).toEqual([texts, lost]);
});
