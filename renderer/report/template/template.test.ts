/*
 * Sends small report templates through the two stored forms, today's v2 and the older list of
 * sheets with a SheetData each, and checks that what the report shows or stores stays the same.
 * The first tests expand whole reports in both forms and compare the results. Those after them
 * convert single sheets, cells, rows, groups and frozen panes, often there and back. The rest
 * cover the pairing of datasets with the names that cells use, lists with gaps, the forms in which
 * rows arrive, and how a template's form is told and brought to its one stored shape. The tests
 * share fixtures and constants but no changing state, so their order is free.
 */
import { expect, test } from 'vitest';
import { addressLabels } from '../../../sample-server/data/reports/addressLabels';
import { salesByRegion } from '../../../sample-server/data/reports/salesByRegion';
import type { ReportV2Config, TemplateCell, TemplateGroup, TemplateSheet } from '../../contracts/reportTemplate';
import type { Json } from '../../contracts/widget';
import { rawData, template } from '../engine/fixtures/salesByRegion';
import { processReportToSpreadData } from '../engine/index';
import { expandReport } from '../grid/loading/expandReport';
import { cellToInternal, cellToV2, rowsToV2 } from './cells';
import { assertV2Config, detectFormat, findLegacyPersistencePaths } from './detect';
import { freezeToPageFreezeConfig, groupToInternal, groupToV2, pageFreezeConfigToFreeze } from './groups';
import { normalizeV2Config } from './normalize';
import { buildRawData, normalizeRawRows, normalizeRawRowsToObjects } from './rawRows';
import { v2ToInternal } from './toInternal';
import { compatible, completeDataSources, expandConfig, migrateConfig, upgradeConfig, upgradePivot } from './upgrade';

/**
 * One sheet of the older form. The name matters only where a test compares sheet names.
 */
const internal = (SheetData: Json, name = 'S') => ({ name, SheetData });

test('a report comes out the same after the way through the older form', () => {
  // The mark `columnar` is what lets `normalizeRawRows` leave the rows as lists beside their
  // column names.
  const datasets = [{ name: 'ds_17', response_data: { ...rawData.ds_17, columnar: true } as never }];
  const direct = processReportToSpreadData(template, rawData, {});
  const older = upgradePivot(v2ToInternal(template), datasets);
  // Only these parts of the first sheet are compared; a difference elsewhere in the record doesn't
  // fail here.
  for (const key of ['rows', 'merges', 'styles', 'groupPagingRanges'] as const)
    expect(older[0]![key]).toEqual(direct[0]![key]);
});

// `v2ToInternal` replaces a label in `targetGroup`, `group` or `groupRange` by the range of the
// group that has it. Without that step the converted report would look for a group name that the
// older form doesn't use.
test('settings that name a group by its label still find it in the older form', () => {
  const { config } = addressLabels.setting as { config: ReportV2Config };
  const rows = Array.from({ length: 5 }, (_, place) => ({ 客户: `C${place}` }));
  const answers = [{ name: '销售订单', response_data: rows }];
  // Both entries are v2 templates here, since `compatible` turns the older list back. The
  // parameter `template` hides the imported fixture of that name.
  const [before, after] = [config, compatible(v2ToInternal(config))].map((template) => expandConfig(template, answers));
  expect(after![0]!.merges).toEqual(before![0]!.merges);
  // Fixed numbers beside the comparison: if both ways lost the group, their merges could still be
  // equal, but the size would no longer be 7 by 8.
  expect([after![0]!.rows.len, after![0]!.cols.len]).toEqual([7, 8]);
});

test('the demo has one report in both forms, and they show the same', () => {
  // The order in the demo counts: today's form comes first, the older one second.
  const [today, before] = salesByRegion.map(({ setting }) => (setting as { config: unknown }).config);
  const data = rawData.ds_17 as { columns: string[]; data: unknown[][] };
  const datasets = [{ name: 'orders', response_data: { ...data, columnar: true } as never }];
  // The rows of the fixture `ds_17` go in as `orders`, here as a key and above as a dataset's
  // name, so that both forms find the same rows.
  const shown = processReportToSpreadData(compatible(today), { orders: rawData.ds_17! }, {});
  for (const key of ['rows', 'merges', 'styles', 'freeze'] as const) {
    expect(upgradePivot(before as unknown[], datasets)[0]![key]).toEqual(shown[0]![key]);
  }
});

test('a sheet keeps all its settings on the way to the new form and back', () => {
  // Row 1 has a cell but no height, and row 7 a height but no cell. On the way back row 1 would
  // give a head with nothing but its `row`, which `sheetToInternal` drops, so two heads remain.
  // `paramsConfig` leaves the sheet, becomes the template's `parameters`, and returns to the first
  // sheet only.
  const SheetData = {
    cellConfig: [
      { row: 0, column: 0, value: 'Title', type: 6, rowSpan: 1, columnSpan: 3, styleIndex: 0, editable: false },
      { row: 1, column: 0, value: 'yes', type: 10, controlType: 1, isChecked: true },
    ],
    groupConfig: [],
    stylesConfig: [{ font: { name: 'Arial', size: 12 }, color: '#123456', valign: 'middle', indent: 2 }],
    columnHead: [
      { column: 2, width: 40 },
      { column: 5, hide: true },
    ],
    rowHead: [
      { row: 0, height: 40 },
      { row: 7, height: 60 },
    ],
    _sheetPaging: { type: 1, count: 20, repeatRowHead: { start: 1, end: 2, enable: true } },
    columnsReportConfig: { enabled: false, range: 'A1-B2', type: 2, count: 3 },
    treeReportConfig: { enabled: false, group: 'A1-B2', icon: true },
    pageFreezeConfig: freezeToPageFreezeConfig('B3'),
    print: { paper: { type: 2 } },
    waterMask: { open: 1, text: 'draft' },
    charts: [{ id: 1 }],
    validations: [{ type: 'list' }],
    paramsConfig: { panelStyles: {} },
    viewReportType: 0,
    showSheetTabs: 1,
    showRowCol: false,
  };
  const sheets = [internal(SheetData)];
  // Taken before the conversion, to show below that `upgradeConfig` leaves its input as it was.
  const before = structuredClone(sheets);
  const [back] = v2ToInternal(upgradeConfig(sheets));
  expect(sheets).toEqual(before);
  // The way back may add keys, such as `dataGroupConfig`, and those are ignored. Lists must still
  // have the same length, so an extra head or cell fails.
  expect(back!.SheetData).toMatchObject(SheetData);
});

test('the heads of very old templates begin with capitals, and what a cell says of its type may be out of date', () => {
  const { sheets } = upgradeConfig([
    internal({
      cellConfig: [{ row: 0, column: 0, value: 1, dataType: '9' }],
      columnHead: [{ Column: 1, Width: 30 }],
      rowHead: [{ Row: 0, Height: 50 }],
    }),
  ]);
  // The head and the cell of row 0 meet in one row. The cell's `dataType` is gone, and its value
  // stays a number.
  expect([sheets[0]!.columns, sheets[0]!.rows]).toEqual([
    [{ index: 1, width: 30 }],
    [{ index: 0, height: 50, cells: [{ col: 0, text: 1 }] }],
  ]);
});

/**
 * Shared by the two tables below; cases that need another role write it over this one.
 */
const binding = { source: 'orders', field: 'amount', role: 'dimension' as const };
// Older cells say the same thing in several ways, and the cases fix which one counts. An empty
// `role` gives way to `axisType`, and `barCodeType` wins over `barcodeType`. A text that begins
// with an equals sign is a formula even with type 6. Expansion 3 is the fourth entry of
// `EXPANSIONS`, 'both', and so sets both flags. `valueType` stays for codes but goes for the
// picture.
test.each<[string, Json, TemplateCell]>([
  ['bound by its settings', { type: 2, dataConfig: { value: 'orders.amount' } }, { col: 1, binding }],
  ['bound by its text', { type: 2, value: 'orders.amount' }, { col: 1, binding }],
  [
    'a measure by an older code',
    { dataConfig: { ...binding, role: '', axisType: 'measure1', Aggregate: 2, order: 2, merge: 1, data_type: 2 } },
    {
      col: 1,
      binding: { ...binding, role: 'measure', aggregate: 'counta', sort: 'desc', merge: true, fieldType: 'number' },
    },
  ],
  [
    'a detail',
    { type: 2, dataConfig: { ...binding, role: undefined, dataList: true, axisType: 2 } },
    { col: 1, binding: { ...binding, role: 'detail' } },
  ],
  ['a formula', { type: 5, value: '=A1' }, { col: 1, formula: '=A1' }],
  ['a text that is a formula', { type: 6, value: '=A1' }, { col: 1, formula: '=A1' }],
  ['a number', { type: 6, value: 3.5 }, { col: 1, text: 3.5 }],
  [
    'growing by a code',
    { value: 'x', type: 6, expansion: 3 },
    { col: 1, text: 'x', expandDown: true, expandRight: true },
  ],
  [
    'a QR code that fills its cell',
    { value: 'x', type: 6, valueType: 3, scaleType: 4 },
    { col: 1, text: 'x', element: 'qrcode', valueType: 3, scaleType: 4 },
  ],
  [
    'a code by its name',
    { value: 'x', type: 6, valueType: 'barcode' },
    { col: 1, text: 'x', element: 'barcode', valueType: 'barcode' },
  ],
  [
    'a picture by its scale',
    { value: 'x', type: 6, valueType: 1, scaleType: 2 },
    { col: 1, text: 'x', element: 'image', scaleType: 2 },
  ],
  [
    'a date',
    { value: 'x', type: 6, data_type: 1, barCodeType: 'a', barcodeType: 'b' },
    { col: 1, text: 'x', dataType: 'date', barcodeType: 'a' },
  ],
])('a cell is %s', (_, cell, expected) => {
  expect(cellToV2({ column: 1, ...cell })).toEqual(expected);
});

// Each cell is written as `cellToV2` itself would write it; another spelling of the same settings
// would come back changed and fail.
test.each<TemplateCell>([
  {
    col: 0,
    text: 'x',
    styleRef: 2,
    rowSpan: 2,
    colSpan: 3,
    wrapType: 2,
    links: [],
    slash: { isShow: true },
    collapsible: true,
  },
  {
    col: 1,
    binding: { ...binding, role: 'measure', aggregate: 'avg', sort: 'asc', fieldType: 'date' },
    expandRight: true,
  },
  { col: 2, formula: '=SUM(A1)', dataType: 'number', expandDown: true },
  { col: 3, text: 'x', element: 'barcode', valueType: 12, placeholder: 'p', editable: false },
])('the cell %j survives both ways', (cell) => {
  // The 4 is just some row. A v2 cell doesn't know its row, so it has to be handed in, and it must
  // be gone again afterwards.
  expect(cellToV2(cellToInternal(cell, 4))).toEqual(cell);
});

test('rows hold their cells in order, and rows that a span covers are there', () => {
  const cells = [
    { row: 3, column: 1 },
    { row: 0, column: 2, rowSpan: 3 },
    { row: 3, column: 0 },
  ];
  // The cell in row 0 spans three rows, 0 to 2, so rows 1 and 2 appear without cells of their own.
  // Row 3 got its cells as 1, 0 and returns them as 0, 1.
  expect(rowsToV2(cells).map(({ index, cells: row }) => [index, row.map(({ col }) => col)])).toEqual([
    [0, [2]],
    [1, []],
    [2, []],
    [3, [0, 1]],
  ]);
});

// The corners `sri`, `sci`, `eri` and `eci` count from zero, with the end included: 0, 0, 1, 1 is
// A1:B2. A group without any position falls back to A1:A1. A repeat that is switched off and a
// null filter leave no key behind.
test.each<[string, Json, TemplateGroup]>([
  ['by its position', { position: 'B2:D9', no_agg: true }, { range: 'B2:D9', noAggregate: true }],
  ['without a range', {}, { range: 'A1:A1' }],
  [
    'sorted by a code',
    { sri: 0, sci: 0, eri: 1, eci: 1, order: [{ column: 'amount', order: 1 }] },
    { range: 'A1:B2', sort: [{ field: 'amount', direction: 'asc' }] },
  ],
  [
    'that repeats nothing',
    { range: 'A1:B2', repeat: { isRepeat: false, repeatKey: '', repeatValue: '' }, filter: null },
    { range: 'A1:B2' },
  ],
])('a group is read %s', (_, group, expected) => {
  expect(groupToV2(group)).toEqual(expected);
});

test('a group survives both ways, with those inside it', () => {
  // Here the repeat is on, so it survives together with its empty `repeatValue`. The inner group
  // checks that the conversion also goes down into `children`.
  const group: TemplateGroup = {
    range: 'A1:C3',
    label: 'A1-C3',
    repeat: { isRepeat: true, repeatKey: 'k', repeatValue: '' },
    filter: [{ params: [] }],
    header: { open: true },
    join: { mainSource: 'm', relations: [] },
    sort: [{ field: 'a', direction: 'desc' }],
    bgColor: '#fff',
    children: [{ range: 'B2:C3', label: 'B2-C3', noAggregate: true }],
  };
  expect(groupToV2(groupToInternal(group))).toEqual(group);
});

test('a data group of the designer is one group for each range, and only the first has its settings', () => {
  const range = (position: string) => ({ position, noAggregate: true, children: [{ position: 'A1:A1' }] });
  const dataGroup = (type: number) => ({
    group: { type, manger: [range('A1:B2'), range('C1:D2')] },
    filter: [{ params: [] }],
    order: [],
  });
  // The three data groups have 2, 2 and 0 ranges, which makes four groups. The `groupConfig`
  // beside them adds none, so X1:X2 must not turn up.
  const { sheets } = upgradeConfig([
    internal({
      cellConfig: [],
      groupConfig: [{ position: 'X1:X2' }],
      dataGroupConfig: [dataGroup(2), dataGroup(1), { group: { manger: [] } }],
    }),
  ]);
  // The type of the data group decides about `noAggregate`, not the range: type 2 sets it on
  // children that lack it, and type 1 drops it from ranges that have it. The filter stands on the
  // first range of each data group only, hence true, false, true, false.
  expect(
    sheets[0]!.groups!.map(({ noAggregate, children, filter }) => [
      noAggregate,
      children![0]!.noAggregate,
      Boolean(filter),
    ]),
  ).toEqual([
    [true, true, true],
    [true, true, false],
    [undefined, undefined, true],
    [undefined, undefined, false],
  ]);
});

// The address is the first cell that is not frozen. For B3 the rows above it give kind 1 and the
// column to its left gives kind 2; A4 has only rows, C1 only a column, and A1 nothing.
test.each([
  ['B3', [1, 2]],
  ['A4', [1]],
  ['C1', [2]],
  ['A1', undefined],
  [undefined, undefined],
])('frozen panes at %s', (freeze, kinds) => {
  const settings = freezeToPageFreezeConfig(freeze);
  expect(settings?.freeze).toEqual(kinds);
  // Where nothing is frozen the way back gives undefined, so A1 doesn't return as A1.
  expect(pageFreezeConfigToFreeze(settings)).toBe(kinds && freeze);
});

test('datasets whose names fit no cell take those that cells use', () => {
  const cell = (column: number, source: string) => ({ row: 0, column, type: 2, value: `${source}.x` });
  const sheet = internal({ cellConfig: [cell(0, 'orders'), cell(1, 'ds3'), cell(2, 'users')] });
  const datasets = [{ name: 'ds1', id: 7 }, { oname: 'ds2' }, { name: 'ds3' }, {}];
  // `ds3` fits a cell and keeps its name. The names left over, `orders` and `users`, go in order
  // to the datasets left over, `ds1` and `ds2`, whose own names remain as `displayName`. The
  // dataset without a name is called by its place, counted from zero. The result keeps the order
  // of the datasets.
  expect(upgradeConfig([sheet], { dataArray: datasets }).sheets[0]!.dataSources).toEqual([
    { name: 'orders', displayName: 'ds1', sourceType: 'dataset', sourceRef: '7' },
    { name: 'users', displayName: 'ds2', sourceType: 'dataset', sourceRef: '' },
    { name: 'ds3', sourceType: 'dataset', sourceRef: 'ds3' },
    { name: 'source_3', sourceType: 'dataset', sourceRef: '' },
  ]);
});

test('a dataset that was renamed since still fills the cells that know it by its old name', () => {
  const cell = { row: 0, column: 0, type: 2, value: 'old.x' };
  const [record] = upgradePivot(
    [internal({ cellConfig: [cell] })],
    [{ name: 'new', id: 7, response_data: [{ x: 'a' }] }],
  );
  expect(record!.rows[0]!.cells[0]!.text).toBe('a');
});

test('a dataset that goes by another name than its cells call it is found by its id', () => {
  const cells = [{ col: 0, binding: { source: 'orders', field: 'x', role: 'detail' as const } }];
  const sheet = { name: 'S', rows: [{ index: 0, cells }], dataSources: [{ name: 'orders', sourceRef: '7' }] };
  const datasets = [{ name: '订单', id: 7, response_data: [{ x: 'a' }] }];
  // The result is not used, so whatever this call contributes must be in `sheet` itself before
  // `expandConfig` reads it. The id is a number and `sourceRef` a text, and they must still match.
  completeDataSources(sheet, datasets);
  expect(expandConfig({ version: '2.0', sheets: [sheet] }, datasets)[0]!.rows[0]!.cells[0]!.text).toBe('a');
});

test('a template shows its cells though its lists have gaps', async () => {
  const cell = { col: 1, text: 'x', styleRef: 1 };
  const gap = null as never;
  // Cells name styles by place. `readStyle` therefore puts an empty record where the first style
  // is null instead of removing it, and `styleRef` 1 still finds the red fill. Gaps in rows, cells
  // and groups are simply dropped.
  const sheet: TemplateSheet = {
    name: 'S',
    rows: [
      gap,
      { index: 0, cells: [gap, cell, { col: 3, binding: { source: gap, field: 'amount', role: 'measure' } }] },
    ],
    styles: [gap, { font: gap, fill: { color: 'red' } }],
    groups: [gap, { range: 'D1:D1', sort: gap, children: gap }],
    merges: gap,
    dataSources: [gap],
  };
  const { records } = await expandReport({ version: '2.0', sheets: [sheet] }, [{ name: 'orders' }]);
  const [record] = records;
  expect([record!.rows[0]!.cells[1], record!.styles[1]]).toEqual([{ text: 'x', styleRef: 1 }, { bgcolor: 'red' }]);
});

test('settings that are none go, and what stands beside them stays', () => {
  const cell = { col: 0, placeholder: 5 };
  const template = {
    sheets: [
      { name: 'S', styles: ['x', { font: 'bold', fill: { color: 'red' } }], rows: [{ index: 0, cells: [cell] }] },
    ],
    toolbarButtonList: [null, { type: 1 }],
    parameters: { paramsManagement: { paramsConfig: [null, { name: 'city' }] } },
  };
  // Lists are compared with their full length, so a null left in one of them would fail. The style
  // 'x' becomes an empty record to keep its place, while the font 'bold' goes and the fill beside
  // it stays.
  expect(normalizeV2Config(template)).toMatchObject({
    sheets: [{ styles: [{}, { fill: { color: 'red' } }], rows: [{ cells: [{ placeholder: '5' }] }] }],
    toolbarButtonList: [{ type: 1 }],
    parameters: { paramsManagement: { paramsConfig: [{ name: 'city' }] } },
  });
});

test('rows come in many forms', () => {
  const lists = [[1, 2]];
  const columnar = normalizeRawRows({ columns: ['a', { name: 'b' }], data: lists, columnar: true });
  expect(columnar).toEqual({ columnarRows: true, columns: ['a', 'b'], data: lists });
  // The very same list, not a copy of it.
  expect((columnar as { data: unknown }).data).toBe(lists);
  // A column without a name is left out, but its place still counts: of 1, 0, 2 the 0 is skipped
  // and `b` gets 2.
  expect(
    [columnar, normalizeRawRows(columnar), { columns: ['a', '', 'b'], rows: [[1, 0, 2]] }].map(
      normalizeRawRowsToObjects,
    ),
  ).toEqual([[{ a: 1, b: 2 }], [{ a: 1, b: 2 }], [{ a: 1, b: 2 }]]);
  expect([lists, { data: lists }, 'text', null].map(normalizeRawRows)).toEqual([lists, lists, [], []]);
  // A `response_data` that is present wins even when it is null, so A has no rows despite its
  // `data`. The dataset without a name is left out.
  expect(
    buildRawData([{ name: 'A', response_data: null as never, data: [1] }, { oname: 'B', data: [{}] }, {}]),
  ).toEqual({ A: [], B: [{}] });
});

// The version alone doesn't decide. An empty one still gives v2 if a sheet has `rows`, a sheet
// with neither rows nor `SheetData` is unknown, and `SheetData` makes it internal even beside
// rows.
test.each<[string, unknown]>([
  ['unknown', null],
  ['unknown', []],
  ['v2', { version: '2.0', sheets: [] }],
  ['unknown', { version: '2.0', sheets: [{ name: 'S' }] }],
  ['v2', { version: '2.0', sheets: [{ rows: [] }] }],
  ['v2', { version: '', sheets: [{ rows: [] }] }],
  ['internal', { version: '2.0', sheets: [{ rows: [], SheetData: {} }] }],
  ['internal', [internal({})]],
])('%s is the form of %j', (format, config) => {
  expect(detectFormat(config)).toBe(format);
});

test('a template that holds older parts may not be stored', () => {
  const config = {
    version: '2.0',
    paramsConfig: 1,
    meta: { showRowCol: null, apiConfig: 1, other: 1 },
    sheets: [{ rows: [] }, { cellConfig: [], SheetData: { stylesConfig: [], cellConfig: [] } }],
  };
  // The order is part of the check, because the error message below joins the paths as they come.
  // A key counts even when its value is null, as `showRowCol` shows.
  const paths = [
    'paramsConfig',
    'meta.apiConfig',
    'meta.showRowCol',
    'sheets[1].SheetData',
    'sheets[1].cellConfig',
    'sheets[1].SheetData.cellConfig',
    'sheets[1].SheetData.stylesConfig',
  ];
  expect(findLegacyPersistencePaths(config)).toEqual(paths);
  expect(() => assertV2Config(config)).toThrow(`LM Report v2 config contains legacy fields: ${paths.join(', ')}`);
  expect(() => assertV2Config([internal({})])).toThrow('Expected LM Report v2 config, got internal.');
  expect(assertV2Config(migrateConfig([internal({ cellConfig: [] })]))).toBe(true);
});

test('every setting of a stored template has one place, and finding it again changes nothing', () => {
  const cellsOf = (expansions: unknown[]) => expansions.map((expansion, col) => ({ col, expansion }));
  // The flags for '3', 4, 1 and 0: a code may be a text, and 4 lies beyond the list of expansions
  // and so sets nothing.
  const flags = [{ expandDown: true, expandRight: true }, {}, { expandDown: true }, {}];
  // Each setting stands where it tests a rank: `apiConfig` at the root beats the one in `meta`, a
  // 0 in `meta` is a value and moves up, and sheet B's own false withstands the `pageProtection`
  // given to all sheets.
  const config = {
    version: '2',
    paramsConfig: { a: 1 },
    pageProtection: true,
    meta: { apiConfig: { url: 'u' }, showSheetTabs: 0, kept: 1 },
    apiConfig: { url: 'root' },
    sheets: [
      { name: 'A', rows: [{ index: 0, cells: cellsOf(['3', 4, 1, 0]) }] },
      { name: 'B', pageProtection: false, paging: { type: 'perGroup', groupRange: 'A2:D5' } },
      { name: 'C', paging: { type: 'perGroup' } },
    ],
  };
  const normal = normalizeV2Config(config) as unknown as Json;
  expect(normal).toEqual({
    version: '2.0',
    parameters: { a: 1 },
    meta: { kept: 1 },
    apiConfig: { url: 'root' },
    showSheetTabs: 0,
    sheets: [
      { name: 'A', pageProtection: true, rows: [{ index: 0, cells: flags.map((flag, col) => ({ col, ...flag })) }] },
      {
        name: 'B',
        pageProtection: false,
        paging: { type: 3, targetGroup: 'A2:D5', groupRange: 'A2:D5', forceNewPage: true },
      },
      { name: 'C', pageProtection: true, paging: { type: 'perGroup' } },
    ],
  });
  // A stored template may be normalized again on each reading, so a second pass must find nothing
  // to change.
  expect(normalizeV2Config(normal)).toEqual(normal);
});

test('a template of either form can be read, and the settings around its sheets win', () => {
  const sheets = [internal({ cellConfig: [], apiConfig: { url: 'sheet' }, paramsConfig: 1 }), internal({}, 'T')];
  const config = compatible({ version: '2.0', sheets, apiConfig: { url: 'root' }, showRowCol: false });
  expect(config).toMatchObject({ version: '2.0', apiConfig: { url: 'root' }, parameters: 1 });
  // `showRowCol` stands around the sheets but ends up in each of them, also as false.
  expect(config.sheets.map(({ name, showRowCol }) => [name, showRowCol])).toEqual([
    ['S', false],
    ['T', false],
  ]);
  expect(compatible(template)).toEqual(normalizeV2Config(template));
  expect(() => compatible({ sheets: [] })).toThrow('compatible(): 无法识别的配置格式。期望 v2 JSON 或 internal 格式。');
  // An empty list is a valid template without sheets for `upgradeConfig`, whereas `upgradePivot`
  // refuses it.
  expect(upgradeConfig([])).toEqual({ version: '2.0', sheets: [] });
  expect(() => upgradePivot([], [])).toThrow('sheets must be a non-empty array');
});
