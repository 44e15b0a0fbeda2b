import { expect, test, vi } from 'vitest';
import type { AdHocPage } from '../../../contracts/workspace';
import { joinAnalyses } from './join';
import { registerPageKind } from './pageKinds';
import { copyAdHocPage, createAdHocPage, getNextVisiblePageId, getUniquePageName, movePage } from './pages';
import { isReadable, normalizeAdHocSetting } from './setting';

// The catalogue of charts belongs to a page.
vi.hoisted(() => vi.stubGlobal('location', { origin: '' }));

const page = (id: string, more: object = {}) =>
  ({ id, name: id, pageKind: 'component', hidden: false, config: {}, ...more }) as AdHocPage;
const idsOf = (pages: readonly AdHocPage[]) => pages.map(({ id }) => id).join('');
const unknown = page('x', { pageKind: 'map_of_2031' });

test('an empty setting has one component, an old one its query in it, and both stay as they are', () => {
  const empty = normalizeAdHocSetting(undefined);
  expect(empty).toMatchObject({ analysis_mode: 'ad_hoc', version: 2 });
  expect(empty.workspace.pages).toMatchObject([{ id: empty.workspace.activePageId, name: '组件1', hidden: false }]);
  const old = { query: { rows: [{ field: '大区' }] }, view: { mode: 'old' }, version: '3', note: 'kept' };
  const opened = normalizeAdHocSetting(JSON.stringify(old));
  expect(opened).toMatchObject({ ...old, version: 3 });
  expect(opened.workspace.pages[0]!.config).toMatchObject({ query: old.query, view: old.view });
  expect(normalizeAdHocSetting(opened)).toEqual(opened);
});

test('a damaged text is no empty analysis', () => {
  expect(['{"workspace": {', '', '{}', undefined, {}].map(isReadable)).toEqual([false, true, true, true, true]);
});

test('fields that stand by their names alone count, and what is null is left out', () => {
  const conditions = [null, { logic: 1, params: [null, { type: 7 }] }];
  const encodings = { color: { fields: ['大区', null] } };
  const drilldown = { 大区: [null, '城市'] };
  const stored = { rows: ['大区', null, { field: '城市', conditions }], drilldown, encodings };
  const config = { query: stored, chartProperties: { Richtext: null, Bar: { grid: {} } } };
  const { workspace } = normalizeAdHocSetting({
    workspace: { pages: [page('a', { config })] },
    data: { dataConfig: [null, { id: 101, name: '销售订单' }] },
  });
  const [region, city] = ['大区', '城市'].map((name) => ({ field: name, name }));
  expect(workspace.pages[0]!.config).toMatchObject({
    query: {
      rows: [region, { field: '城市', conditions: [{ params: [{ type: 7 }] }] }],
      drilldown: { 大区: [city] },
      encodings: { color: { fields: [region] } },
    },
    chartProperties: { Bar: { grid: {} } },
  });
});

test('pages of a newer client are neither shown nor lost', () => {
  const pages = [unknown, page('a', { hidden: 'true' }), page('b', { hidden: true }), { name: 'no id' }];
  const { workspace } = normalizeAdHocSetting({ workspace: { pages, activePageId: 'x', zoom: 2 } });
  expect(workspace).toMatchObject({
    activePageId: 'a',
    zoom: 2,
    pages: [unknown, { hidden: false }, { hidden: true }, {}],
  });
  const alone = normalizeAdHocSetting({ workspace: { pages: [unknown] } }).workspace.pages;
  expect(alone).toMatchObject([unknown, { pageKind: 'component' }]);
  const hidden = normalizeAdHocSetting({
    workspace: { pages: [unknown, page('b', { hidden: true })], activePageId: 'b' },
  });
  expect(hidden.workspace).toMatchObject({ activePageId: 'b', pages: [unknown, { hidden: false }] });
});

const pages = [page('a'), unknown, page('b', { hidden: true }), page('c'), page('d')];

test.each([
  ['a', [], 'c'],
  ['d', [], 'c'],
  ['gone', [], 'a'],
  ['c', ['c', 'd'], 'a'],
  ['c', ['a', 'c', 'd'], null],
])('after %s without %j comes %s', (id, excluded, next) => {
  expect(getNextVisiblePageId(pages, id, excluded)).toBe(next);
});

test('tabs move around pages without one', () => {
  expect(idsOf(movePage(pages, 'a', 'd'))).toBe('cxbda');
  expect(idsOf(movePage(pages, 'd', 'a'))).toBe('dxbac');
  expect([movePage(pages, 'a', 'b'), movePage(pages, 'a', 'a')]).toEqual([pages, pages]);
});

test('names: free for copies, counted for new pages', () => {
  const named = [page('1', { name: 'N' }), page('2', { name: ' N2 ' })];
  expect([getUniquePageName(' N ', named), getUniquePageName(' M ')]).toEqual(['N3', 'M']);
  expect(getUniquePageName('', [page('1', { name: '未命名页签' })])).toBe('未命名页签2');
  expect(createAdHocPage('component', named).name).toBe('组件3');
  const { pages: copied, copy } = copyAdHocPage(named, '1');
  expect([copied[1], copy!.name, copied.length]).toEqual([copy, 'N3', 3]);
});

const written = (...texts: string[]) =>
  normalizeAdHocSetting({ workspace: { pages: texts.map((text) => page(text[0]!, { name: text })) } });
const begun = written('a', 'b', 'c');

test.each([
  ['other pages', ['a1', 'b', 'c'], ['a', 'b2', 'c'], 'a1 b2 c'],
  ['a new page of theirs', ['a1', 'b', 'c'], ['a', 'b', 'd2', 'c'], 'a1 b d2 c'],
  ['a page less of theirs', ['a1', 'b', 'c'], ['a', 'c'], 'a1 c'],
  ['a new page of mine', ['a', 'b', 'c', 'd1'], ['a', 'b2', 'c'], 'a b2 c d1'],
  ['new pages of both', ['a', 'b', 'c', 'd1'], ['a', 'b', 'c', 'e2'], 'a b c e2 d1'],
  ['the same page', ['a1', 'b', 'c'], ['a2', 'b2', 'c'], 'a1 b2 c', 'a1'],
  ['a page that the other one took out', ['a1', 'b', 'c'], ['b', 'c2'], 'b c2 a1', 'a1'],
  ['the order', ['b', 'a', 'c'], ['a', 'c', 'b'], 'b a c', ''],
])('two authors change %s', (_, mine, theirs, expected, ...clashes) => {
  const own = written(...mine);
  const joined = joinAnalyses({ before: begun, own, known: begun, latest: written(...theirs) });
  const names = joined.pages(own.workspace.pages).map(({ name }) => name);
  expect([names.join(' '), joined.clashes]).toEqual([expected, clashes]);
});

test('a component that one takes out stays while the other one shows it on a dashboard', () => {
  registerPageKind('dashboard', {
    ...{ label: '', tone: '', createConfig: () => ({}) as never },
    uses: (config, id) => (config as { shows?: string }).shows === id,
  });
  const setting = (...pages: AdHocPage[]) => ({ ...begun, workspace: { activePageId: 'a', pages } });
  const board = (shows?: string) => page('d', { pageKind: 'dashboard', config: { shows } });
  const before = setting(page('a'), page('b'), board());
  const [using, without] = [setting(page('a'), page('b'), board('b')), setting(page('a'), board())];
  const joined = (own: typeof before, latest: typeof before) =>
    idsOf(joinAnalyses({ before, own, known: before, latest }).pages(own.workspace.pages));
  expect([joined(using, without), joined(without, using), joined(before, without)]).toEqual(['adb', 'adb', 'ad']);
});

test('data sets that are added while two works are joined stay, and so do those that a page of the other one asks', () => {
  const withData = (pageText: string, ...ids: number[]) => ({
    ...written(pageText),
    data: { dataConfig: ids.map((id) => ({ id, name: String(id), fields: [], params: [] })) },
  });
  const before = withData('a', 1, 2);
  const asking = withData('a1', 1, 2);
  asking.workspace.pages[0]!.config = { query: { dataSetId: '2' } } as never;
  const joined = joinAnalyses({ before, own: asking, known: before, latest: withData('a', 1, 3) });
  const idsFor = (...own: number[]) =>
    joined.dataSets(withData('', ...own).data.dataConfig as never).map(({ id }) => id);
  expect([idsFor(1, 2), idsFor(1, 2, 4), idsFor(2)]).toEqual([
    [1, 3, 2],
    [1, 3, 4, 2],
    [3, 2],
  ]);
});
