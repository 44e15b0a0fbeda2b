/*
 * Checks the rows of the filter scope and the dialog that edits them, through the control as a
 * user meets it. The first test calls scopeRows on a page with nested widgets; the others open the
 * dialog with datasets that answer, fail or never come, make choices, confirm, and look at what
 * config_update has announced. Each of these puts its answers in place before it opens the dialog,
 * since datasets are read at once.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { DashboardConfig, DataSource, FilterScopeEntry } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { expectNoLeaks } from '../../../widgets/base/leakCheck';
import type { PanelContext } from '../contracts';
import '../index';
import { setLang } from '../toolkit';
import { filterScope } from './filterScope';
import { scopeRows } from './rows';

beforeEach(() => setLang('zh'));

const orders: DataSource = { id: 1, name: '订单', type: 2 };
const targets: DataSource = { id: 2, name: '目标', type: 2 };

/**
 * With null for data_id a widget has no dataset and gets no row. What is given in more replaces
 * whole keys: another option drops the data_id set here.
 */
const chart = (id: string, type = 'Bar', data_id: number | null = 1, more: object = {}) =>
  ({ id, type, container: { title: { text: id } }, option: { dataConfig: { data_id } }, ...more }) as ChartOptionV2;

/**
 * The ids tie widgets to their tabs: 's' is met again as the slotId of a layout item, and 'p'
 * below as the label of a child.
 */
const tabs = { biTabConfig: { items: [{ id: 's', title: '排名' }] } };
const olderTabs = {
  chartConfig: { tabConfig: { content: [{ type: 'p', title: '明细' }] } },
  option: { config: { childs: [{ ...chart('inner', 'Pie'), label: 'p' }] } },
};

const pageOf = (charts: ChartOptionV2[], items: object = {}) =>
  ({ charts, layout: { mode: 'free', items }, controlLayer: [] }) as unknown as DashboardConfig;

const scope = (entry: Partial<FilterScopeEntry>): FilterScopeEntry => ({
  id: 'a',
  filed: '大区',
  type: 1,
  data_type: 3,
  isuse: true,
  ...entry,
});

test('all widgets with a dataset are listed but the control itself, those in tabs with their tab', () => {
  // The widget 'deep' lies in 'panel', and that in tab 's' of 'box'. The search for its tab passes
  // the panel, which is no tab container, and finds the title 排名 one level higher.
  const page = pageOf(
    [
      chart('own', 'TextDropDown'),
      chart('box', 'BiTabContainer', null, { chartConfig: tabs }),
      chart('panel', 'PanelContainer', null),
      chart('deep'),
      chart('old', 'Tabs', null, olderTabs),
      chart('grid', 'GridContainer', 1, { option: { dataConfig: { data_id: 1 }, config: { childs: {} } } }),
      chart('other', 'Radio'),
      chart('label', 'Label', null),
    ],
    { panel: { parentId: 'box', slotId: 's' }, deep: { parentId: 'panel', slotId: 'content' } },
  );
  // Two stored entries for 'other', one by field and one by parameter, give two rows.
  const rows = scopeRows({
    page,
    sources: [orders],
    own: 'own',
    scope: [scope({ id: 'other' }), scope({ id: 'other', type: 2 })],
  });
  const names = rows.map(({ entry: { name, random } }) => `${name}${random}`);
  // Sorted on both sides, so the order of the layers is not tested here.
  expect(names.toSorted()).toEqual(['deep（页签“排名”内）', 'grid', 'inner（页签“明细”内）', 'other', 'other']);
});

const column = (name: string, data_type: 1 | 2 | 3) => ({ o_name: name, name, data_type, valid: true });

/**
 * What reading a dataset gives, by its id. It is not emptied between tests, so each test that
 * opens the dialog sets both ids.
 */
const answers: Record<number, () => Promise<unknown>> = {};
/**
 * Widget 'a' hangs on dataset 1, 'b' and 'c' share dataset 2, so one answer or failure there
 * concerns two rows.
 */
const context = (stored: FilterScopeEntry[]): PanelContext & { stored: FilterScopeEntry[] } => ({
  stored,
  options: { biDataConfig: vi.fn((id: number) => answers[id]!()) } as unknown as PanelContext['options'],
  chart: chart('own', 'TextDropDown'),
  page: pageOf([chart('own', 'TextDropDown'), chart('a'), chart('b', 'Bar', 2), chart('c', 'Bar', 2)]),
  sources: [orders, targets],
  // The field has a name but no type. Nothing is known then of what the control compares, and no
  // row counts as unsuited.
  fields: () => ({ indexs: [{ uuid: 'r', name: '大区' }], columns: [], selectors: [], filters: [], tooltips: [] }),
  preview: () => undefined,
});

/**
 * Looks the row up anew at each call, by the exact text of its first cell. Where a widget has
 * several rows, it gives the first.
 */
const rowOf = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('.lm-modal-open [role=row]')].find(
    (row) => row.firstElementChild!.textContent === name,
  )!;
const boxOf = (row: Element) => row.querySelector<HTMLInputElement>('input[type=checkbox]')!;
/**
 * Waits until the dialog has left the page; the tests look at the announced scope only after that.
 */
const answer = async (name: string) => {
  const buttons = [...document.querySelectorAll('.lm-modal-open .lm-modal-footer button')];
  await userEvent.click(buttons.find(({ textContent }) => textContent === name)!);
  await expect.poll(() => document.querySelector('.lm-modal-root')).toBeNull();
};

/**
 * The listener is attached before the click, so no announcement is missed. The dialog comes up
 * before its datasets have answered, which is why the tests poll the rows.
 */
function open(given: ReturnType<typeof context>) {
  const control = new filterScope({ key: 'filterScope', default: given.stored }, given);
  document.body.append(control.el);
  const changed = vi.fn<(scope: FilterScopeEntry[]) => void>();
  control.on('config_update', ({ value }) => changed(value));
  control.el.querySelector('button')!.click();
  return { control, changed };
}

test('a dataset that does not answer costs no entry, and only what has a target can be switched on', async () => {
  await expectNoLeaks(async () => {
    answers[1] = () => Promise.resolve({ id: 1, columns: [column('日期', 1), column('大区', 3)] });
    answers[2] = () => Promise.reject(new Error('offline'));
    const stored = [
      scope({ id: 'b', filed: '旧字段', data_type: 2 }),
      scope({ id: 'a', filed: '日期', data_type: 1, isuse: false }),
    ];
    const { control, changed } = open(context(stored));
    await expect.poll(() => rowOf('a').textContent).toContain('日期');
    await expect.poll(() => rowOf('b').textContent).toContain('未能读取');
    // The first row is the head, whose checkbox is for all. Only 'a' has a known target and is
    // switched on by it; 'b' was on before and keeps that, and 'c' stays off.
    await userEvent.click(boxOf(document.querySelector('.lm-modal-open [role=row]')!));
    expect(['a', 'b', 'c'].map((name) => boxOf(rowOf(name)).checked)).toEqual([true, true, false]);
    // Dataset 1 has the field 大区, so 'a' changes from 日期 to it. The rows of the failed dataset
    // offer nothing to match and stay as they are.
    await userEvent.click(
      [...document.querySelectorAll('.lm-modal-open button')].find(
        ({ textContent }) => textContent === '智能识别配置(大区)',
      )!,
    );
    await answer('确定');
    const [saved] = changed.mock.lastCall!;
    expect(saved.toSorted((one, other) => String(one.id).localeCompare(String(other.id)))).toMatchObject([
      { id: 'a', filed: '大区', data_type: 3, isuse: true },
      stored[0],
      { id: 'c', filed: '', isuse: false },
    ]);
    // The head and two rows: 'c' is saved, but not driven and therefore not listed.
    expect([...control.el.querySelectorAll('tr')].map((row) => row.textContent)).toEqual([
      '控件关联字段/参数',
      expect.stringMatching(/^[ab]/),
      expect.stringMatching(/^[ab]/),
    ]);
    control.destroy();
  });
});

test('a widget stays driven whose sheet the dashboard no longer lists', async () => {
  answers[1] = () => Promise.resolve({ id: 1, columns: [column('大区', 3)] });
  answers[2] = answers[1];
  const stored = [scope({ id: 'a' })];
  // No source is listed, so the rows have to get theirs from the binding of the widget.
  const { control, changed } = open({ ...context(stored), sources: [] });
  await expect.poll(() => boxOf(rowOf('a')).checked).toBe(true);
  await answer('确定');
  expect(changed.mock.lastCall![0].filter(({ isuse }) => isuse)).toMatchObject(stored);
  control.destroy();
});

test('a widget that is just ticked follows the field of the control', async () => {
  // 日期 stands first on purpose of the check: 大区 has to win because the control's own field has
  // that name.
  answers[1] = () => Promise.resolve({ id: 1, columns: [column('日期', 1), column('大区', 3)] });
  // A promise that never settles keeps 'b' and 'c' in the state of loading.
  answers[2] = () => new Promise(() => {});
  const { control, changed } = open(context([]));
  await expect.poll(() => boxOf(rowOf('a')).disabled).toBe(false);
  await userEvent.click(boxOf(rowOf('a')));
  await answer('确定');
  expect(changed.mock.lastCall![0].find(({ id }) => id === 'a')).toMatchObject({ filed: '大区', isuse: true });
  control.destroy();
});

test('a control says that it drives nothing yet, and marks widgets whose field is of another type', async () => {
  answers[1] = () => Promise.resolve({ id: 1, columns: [column('大区', 3), column('日期', 1)] });
  answers[2] = () => Promise.resolve({ id: 2, columns: [column('城市', 3)] });
  // The control compares dates and has no field of its own to prefer. So 'a' gets 日期 for its type
  // although 大区 comes first, while 'b', which offers only the text 城市, gets that and is marked.
  const date = {
    ...context([]),
    preview: () => ({ conditionType: 1 }) as never,
    fields: () => ({ indexs: [] }) as never,
  };
  const { control } = open(date);
  const notice = control.el.querySelector('p')!;
  expect([notice.textContent, notice.hidden]).toEqual([expect.stringContaining('还没有控制任何控件'), false]);
  await expect
    .poll(() => ['a', 'b'].map((name) => rowOf(name).textContent))
    .toEqual([expect.stringMatching(/日期$/), expect.stringMatching(/字符串，类型不符$/)]);
  await userEvent.click(boxOf(rowOf('a')));
  await answer('确定');
  expect(notice.hidden).toBe(true);
  control.destroy();
});

test('a target that the dataset has lost is shown as missing, and stays until another one is chosen', async () => {
  answers[1] = () =>
    Promise.resolve({ id: 1, columns: [column('金额', 2)], params: [{ key: 'p', name: '年度', value_type: 1 }] });
  answers[2] = () => new Promise(() => {});
  // 旧 is not among the columns that come, yet the entry keeps it and stays switched on.
  const { control, changed } = open(context([scope({ id: 'a', filed: '旧' })]));
  await expect.poll(() => rowOf('a').textContent).toContain('字段已不存在');
  expect(rowOf('a').textContent).toContain('旧');
  // The first select of a row is the way to link. Changing it to parameters also chooses the first
  // one, 年度, so the entry has a target again and stays in use.
  await userEvent.click(rowOf('a').querySelector('.lm-select')!);
  const parameter = [...document.querySelectorAll('[role=option]')].find(({ textContent }) => textContent === '参数')!;
  await userEvent.click(parameter);
  await answer('确定');
  expect(changed.mock.lastCall![0].find(({ id }) => id === 'a')).toMatchObject({ type: 2, filed: '年度', isuse: true });
  control.destroy();
});
