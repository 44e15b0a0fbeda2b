/*
 * Checks that a template survives the designer: opened in a DesignSheet and read back with
 * getV2Config, it must keep its members and expand to the same rows. The sample reports go through
 * this twice, once with a numbered mark in each record and once plain. The tests after them build
 * small templates by hand, each for one rule, such as the types of formulas, row heights, group
 * names, or whether a group lists or adds up.
 */
import { expect, test } from 'vitest';
import { reports, type SampleReport } from '../../../../sample-server/data/reports';
import { tables } from '../../../../sample-server/data/tables';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { Json } from '../../../contracts/widget';
import { isRecord, recordOf, recordsIn } from '../../../kernel/records';
import { setConfig } from '../../../widgets/base/config';
import { setElement } from '../../designer/engine/commands';
import { detectFormat } from '../../template/detect';
import { compatible } from '../../template/upgrade';
import { expandReport } from '../loading/expandReport';
import { DesignSheet } from './DesignSheet';

/**
 * Month 11 is December, since months count from 0. The sample tables are asked for their rows as
 * of this fixed day, not the day of the run.
 */
const now = new Date(2026, 11, 31);

/** Opens a template in the designer, with the datasets of its report, and stores it. */
function storedAgain(template: unknown, datasets?: Json[]): ReportV2Config {
  const stage = document.createElement('div');
  document.body.append(stage);
  // The designer gets the datasets along with the template, because it can match the template's
  // sources against them. The marked run passes them, the plain run leaves them out.
  const book = new DesignSheet(stage).designData(template, undefined, datasets as never);
  const stored = book.getV2Config();
  book.destroy();
  stage.remove();
  return stored;
}

/** Gives every record in a template a member that no client knows, each with a number of its own. */
function marked(value: unknown, places: string[], place = ''): unknown {
  // An array gets no number of its own, only the records in it do; plain values come back as they
  // are.
  if (Array.isArray(value)) return value.map((entry, index) => marked(entry, places, `${place}[${index}]`));
  if (!isRecord(value)) return value;
  // push returns the new length, so the number is the index of this record's path in places. A
  // record is numbered before its members: in { sheets: [{ name: 'S' }] } the root is 0 with an
  // empty path, and the sheet is 1 with '.sheets[0]'.
  const number = places.push(place) - 1;
  const members = Object.entries(value).map(([key, member]) => [key, marked(member, places, `${place}.${key}`)]);
  // The mark is added after the members were walked, so it is never marked itself. It would
  // replace a member called "future" that the template already had.
  return { ...Object.fromEntries(members), future: { number } };
}

/**
 * Undoes marked: walks arrays and records and gathers the number of every mark that is left. It
 * doesn't look inside a mark, and it relies on each "future" member having been put there by
 * marked.
 */
const numbersIn = (value: unknown): number[] =>
  Array.isArray(value)
    ? value.flatMap(numbersIn)
    : isRecord(value)
      ? Object.entries(value).flatMap(([key, member]) =>
          key === 'future' ? [(member as { number: number }).number] : numbersIn(member),
        )
      : [];

const configOf = ({ setting }: SampleReport) => (setting as { config?: unknown }).config;
/**
 * Reports whose config has no known format are left out, as compatible would have nothing to
 * upgrade.
 */
const samples = reports.filter((report) => detectFormat(configOf(report)) !== 'unknown');

const datasetsOf = ({ setting }: SampleReport) => recordsIn(recordOf((setting as Json).data).dataConfig);

const answersOf = (report: SampleReport) =>
  datasetsOf(report).map(({ id, name }) => {
    // The id of a dataset may be written as text, while tables are looked up by number.
    const table = tables.find((known) => known.id === Number(id));
    // A dataset without a matching table is answered with no columns and no rows instead of
    // failing the lookup.
    const columns = table?.columns.map((column) => column.name) ?? [];
    return {
      id: Number(id),
      name: String(name),
      response_data: { columns, data: [...(table?.rows(now) ?? [])].slice(0, 500) },
    };
  });

/**
 * Rows, merges and styles. A cell may say what it shows by a name, a code or both, and the designer notes what type a
 * formula has.
 */
async function shownBy(template: ReportV2Config, report: SampleReport): Promise<unknown> {
  const { records } = await expandReport(template, answersOf(report));
  const sheets = records.map(({ rows, merges, styles }) => ({ rows, merges, styles }));
  // The reviver is called for inner records before the ones around them, so cells are already
  // reduced when their row is reached.
  return JSON.parse(JSON.stringify(sheets), (_, value) => {
    if (!isRecord(value)) return value;
    // Both notations of a type are taken out, and only dataType is put back, and only where there
    // is no formula. A cell { text: 5, valueType: 1, dataType: 'number' } thus equals one without
    // the code.
    const { valueType: _code, dataType, ...shown } = value;
    return { ...shown, ...(dataType !== undefined && !shown.formula && { dataType }) };
  });
}

test.each(samples.map((report) => [report.name, report] as const))(
  '%s keeps what a newer client has written, and shows the same',
  async (_, report) => {
    // The marks go on the upgraded template, so the paths in places are paths of the form that the
    // designer is given.
    const template = compatible(configOf(report));
    const places: string[] = [];
    const stored = storedAgain(marked(template, places), datasetsOf(report));
    const kept = new Set(numbersIn(stored));
    // Turns lost numbers back into paths, so a failure lists where in the template a record went
    // missing.
    expect(places.filter((_place, number) => !kept.has(number))).toEqual([]);
    // The plain template is compared here, not the marked one: this half is about what readers
    // see, and both sides expand with the same answers.
    expect(await shownBy(storedAgain(template), report)).toEqual(await shownBy(template, report));
  },
);

/**
 * The name decides the role: 'c' is a dimension, any other name a measure. Since more is spread
 * last, a test can replace the whole binding.
 */
const field = (col: number, name: string, more: Json = {}) => ({
  col,
  expandDown: true,
  binding: { source: 'o', field: name, role: name === 'c' ? 'dimension' : 'measure' },
  ...more,
});
const inColumns = { enabled: true, count: 1 };
const whole = { range: 'A2:B2', label: 'A2-B2' };
/**
 * Lies in the second column of the range above, so it can stand as its child.
 */
const inner = { range: 'B2:B2', label: 'B2-B2', noAggregate: true };

test.each<[string, Json, Json?]>([
  ['cards that add up', { groups: [{ ...whole, noAggregate: false }], columnsReport: inColumns }],
  ['cards of single records', { groups: [whole], columnsReport: inColumns }],
  ['a list within totals', { groups: [{ ...whole, children: [inner] }] }],
  ['totals within a list', { groups: [{ ...whole, noAggregate: true, children: [{ ...inner, noAggregate: false }] }] }],
  ['a group that has a name', { groups: [{ ...whole, label: '地区' }] }],
  ['a cell of a new kind', { groups: [whole] }, { dataType: 'currency', element: 'sparkline' }],
])('%s is stored as it was', (_, sheet, more) => {
  // Row indexes count from 0, so index 1 is row 2, the row that the ranges A2:B2 and B2:B2 name.
  const rows = [{ index: 1, cells: [field(0, 'c'), field(1, 'n', more)] }];
  const common = { name: 'S', dataSources: [{ name: 'o' }], styles: [], merges: [], rows };
  const [stored] = storedAgain({ version: '2.0', sheets: [{ ...common, ...sheet }] }).sheets;
  // Groups are compared whole, so a default written into one, such as an added noAggregate, fails
  // here. The next check is looser and lets the designer add members.
  expect(stored!.groups).toEqual(sheet.groups);
  expect(stored).toMatchObject({ ...common, ...sheet });
});

test('a formula is stored with the type that its cells have by then', () => {
  const rows = [
    {
      index: 0,
      cells: [
        { col: 0, formula: '=TODAY()' },
        { col: 1, formula: '=A1' },
      ],
    },
  ];
  const book = new DesignSheet(document.createElement('div')).designData({
    version: '2.0',
    sheets: [{ name: 'S', rows }],
  });
  // Changes A1 but reads the type of B1, whose formula is =A1. The type has to follow the
  // reference at the time of storing: a date for TODAY, a number for 1+2, and none where the type
  // of A1 can't be told.
  const typeOf = (formula: string) => {
    book.data.setCellText(0, 0, formula);
    return book.getV2Config().sheets[0]!.rows![0]!.cells[1]!.dataType;
  };
  expect(['=TODAY()', '=1+2', '=GETFIELD("o","n")'].map(typeOf)).toEqual(['date', 'number', undefined]);
  book.destroy();
});

test('a type that an author has chosen for a formula stays, however often the report is opened', () => {
  // B1 and C1 have the same formula, so C1 shows what B1 would have been without the author's
  // choice.
  const cells = ['=TODAY()', '=A1', '=A1'].map((formula, col) => ({ col, formula }));
  const book = new DesignSheet(document.createElement('div'));
  book.designData({ version: '2.0', sheets: [{ name: 'S', rows: [{ index: 0, cells }] }] });
  const types = () => book.getV2Config().sheets[0]!.rows![0]!.cells.map(({ dataType }) => dataType);
  // The range covers row 0, column 1 alone, which is B1.
  book.data.changeData(() => setElement(book.data, { sri: 0, sci: 1, eri: 0, eci: 1 }, '文本'));
  // The first pass checks the type before anything is reopened, the second after one reopening.
  // The change below then meets a report that was opened twice more.
  for (let time = 0; time < 2; time++) {
    expect(types()).toEqual(['date', 'text', 'date']);
    book.designData(book.getV2Config());
  }
  // A1 turns from a date into a number, and C1 follows it, while B1 stays text because its type
  // was chosen.
  book.data.setCellText(0, 0, '=1+2');
  expect(types()).toEqual(['number', 'text', 'number']);
  book.destroy();
});

test('a row that is as high as its content says so when the report is opened again', () => {
  const stage = document.createElement('div');
  document.body.append(stage);
  const book = new DesignSheet(stage).designData({ version: '2.0', sheets: [{ name: 'S', rows: [] }] });
  const openDialog = () => {
    Object.assign(book.sheet, { adjustRC: 'row' });
    // Selects row 1 of a sheet that has no rows stored, so the dialog starts from defaults.
    book.sheet.data.selector.set(1, 0);
    book.sheet.buildDialog();
    // Dialogs opened earlier may still be in the page, so the last one in document order is taken.
    const [dialog] = [...document.querySelectorAll<HTMLElement>('[role=dialog]')].slice(-1);
    return {
      box: dialog!.querySelector<HTMLInputElement>('input[type=checkbox]')!,
      ok: () => [...dialog!.querySelectorAll<HTMLElement>('.lm-modal-footer button')].at(-1)!.click(),
    };
  };
  const first = openDialog();
  expect(first.box.checked).toBe(false);
  first.box.click();
  first.ok();
  // Goes through the stored form, so the ticked box below must come from the template and not from
  // what the sheet still remembers.
  book.designData(book.getV2Config());
  const second = openDialog();
  expect(second.box.checked).toBe(true);
  second.box.click();
  second.ok();
  expect(openDialog().box.checked).toBe(false);
  book.destroy();
  stage.remove();
});

test('new groups and copied sheets have names in the language of the designer', () => {
  // The language is a setting shared by the whole page, which is why the test puts it back at its
  // end.
  setConfig({ language: 'en' });
  const rows = [{ index: 0, cells: [{ col: 0, binding: { source: 'o', field: 'f', role: 'detail' } }] }];
  const sheets = [{ name: 'S', rows, groups: [{ range: 'A1:A1' }, { range: 'A2:A2' }] }];
  const book = new DesignSheet(document.createElement('div')).designData({ version: '2.0', sheets });
  book.addSheet();
  // Numbers start again on each sheet: the first has Group1 and Group2, and the added one has its
  // own Group1.
  expect(book.datas.flatMap(({ dataGroupConfig }) => dataGroupConfig.map(({ name }) => name))).toEqual([
    ...['Group1', 'Group2', 'Group1'],
  ]);
  expect(book.copySheet(0)?.name).toBe('S_copy');
  book.destroy();
  setConfig({ language: 'zh' });
});

test('a group lists or adds up as its author has chosen, wherever it stands', () => {
  const groups = [{ range: 'A2:B2', children: [{ range: 'B2:B2' }] }];
  for (const columnsReport of [undefined, inColumns]) {
    const rows = [{ index: 1, cells: [field(0, 'c'), field(1, 'n')] }];
    const stage = document.createElement('div');
    const book = new DesignSheet(stage).designData({
      version: '2.0',
      sheets: [{ name: 'S', rows, groups, columnsReport }],
    });
    const [group] = book.data.dataGroupConfig;
    // Without a choice by the author, type 2 goes with a sheet in columns and type 1 with a plain
    // one.
    expect(group!.group.type).toBe(columnsReport ? 2 : 1);
    for (const type of [1, 2] as const) {
      book.data.dataGroupConfig = [{ ...group!, group: { ...group!.group, type } }];
      const [stored] = book.getV2Config().sheets[0]!.groups!;
      // A missing noAggregate stands for the sheet's default, so only a choice against the default
      // has to be written. A plain sheet with type 1 may leave it out, which reads as false; type
      // 1 in columns must store false, or it would read as true.
      expect(stored!.noAggregate ?? Boolean(columnsReport)).toBe(type === 2);
    }
    book.destroy();
  }
});

test('fields of a dataset that was taken out never show the rows of another one', async () => {
  const rows = [{ index: 0, cells: [field(0, 'n'), field(1, 'n', { binding: { source: 'gone', field: 'n' } })] }];
  const dataSources = [
    { name: 'o', sourceRef: '1' },
    { name: 'gone', sourceRef: '2' },
  ];
  // Dataset 2, which the source "gone" refers to, is missing, and dataset 3 is there in its stead.
  const datasets = [1, 3].map((id) => ({ id, name: id === 1 ? 'o' : 'new' }));
  const template = storedAgain({ version: '2.0', sheets: [{ name: 'S', rows, dataSources }] }, datasets);
  // Each answer has one row that holds the dataset's own id. A 3 among the texts would mean that
  // the orphaned field had been bound to the new dataset.
  const answers = datasets.map((dataset) => ({ ...dataset, response_data: { columns: ['n'], data: [[dataset.id]] } }));
  const { records } = await expandReport(template, answers as never);
  const texts = Object.values(records[0]!.rows[0]!.cells).map((cell) => cell?.text);
  expect(texts.filter(Boolean)).toEqual([1]);
});
