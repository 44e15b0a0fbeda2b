/*
 * Checks in a real browser what authors would lose if it went wrong: steps back, joined work and
 * text still being typed. Most tests show the whole designer page against faked server routes and
 * act on it by mouse or keyboard; two run only the workspace hook through a small probe component.
 * Where a test needs a colleague, it replaces the stored record behind the designer's back,
 * between the author's change and the save. The small makers of pages and records at the top are
 * shared by all of them.
 */
import { expect, test, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { LEAVE_WORK } from '../../../../bridge/leaveWork';
import type { ComponentPageConfig } from '../../../contracts/workspace';
import { storage } from '../../../shell/core/storage';
import { closePages, fakeServer, show } from '../../../shell/ui/testUi';
import { orders, queryOf } from '../testQuery';
import { createAdHocPage } from '../workspace/pages';
import { normalizeAdHocSetting } from '../workspace/setting';
import AdHocDesignerPage from './AdHocDesigner';
import { useWorkspace } from './useWorkspace';

/**
 * The first letter of the name is the id, so 'b' and 'b2' are the same page under two names. A
 * colleague's renaming is thus written as another record with the same first letters; two names
 * with one first letter in a single record would clash.
 */
const pageOf = (name: string) => ({ ...createAdHocPage('component'), id: name[0]!, name });
/**
 * Page 'a' is the active one. A test that needs another setting spreads this record and puts its
 * own setting over it.
 */
const record = (...names: string[]) => ({
  ...{ id: 7, name: '销售分析', type: 1 },
  setting: normalizeAdHocSetting({ workspace: { activePageId: 'a', pages: names.map(pageOf) } }),
});

/** The answer of the dashboard's server to a component of two columns. */
const answer = () => ({ columns: ['大区', '金额'], data: [['华东', 3]] });

/**
 * The field of the tab selects the old name when it gets the focus, so the typed name replaces it
 * whole. A tab that is being renamed is an input and no tab, so the last wait passes only once the
 * renaming has ended.
 */
const rename = async (from: string, to: string) => {
  await page.getByRole('tab', { name: from }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: '重命名' }).click();
  await userEvent.keyboard(`${to}{Enter}`);
  await expect.element(page.getByRole('tab', { name: to })).toBeVisible();
};

test('columns that were dragged in the preview of a table are saved as wide, and go back in one step', async () => {
  const table = pageOf('a');
  // The query needs one row field and one measure, in line with the two columns of the faked
  // answer.
  const config = { ...table.config, chartType: 'GroupTable', query: queryOf({ rows: ['大区'], measures: ['金额'] }) };
  const setting = normalizeAdHocSetting({
    workspace: { activePageId: 'a', pages: [{ ...table, config }] },
    data: { dataConfig: [orders] },
  });
  const calls = fakeServer({
    'GET /api/yqt/report/7/': () => ({ ...record('a'), setting }),
    'GET /api/yqt/datasheet/101/': () => ({ id: 101, name: orders.name, columns: orders.fields }),
    'POST /api/yqt/datasheet/101/analysis_data/': answer,
    'PATCH /api/yqt/report/7/': () => ({}),
  });
  show(<AdHocDesignerPage />, { at: '/?id=7' });
  // Looked up at every call, so that the event goes to the element that is in the page at that
  // moment.
  const handle = () => document.querySelector<HTMLElement>('[data-lm-table-resize-column="0"]');
  const { left, top } = (await vi.waitUntil(handle)).getBoundingClientRect();
  const point = (target: EventTarget, type: string, clientX: number) =>
    target.dispatchEvent(new PointerEvent(type, { clientX, clientY: top + 5, bubbles: true, button: 0 }));
  point(handle()!, 'pointerdown', left);
  // Only the press goes to the handle; the moves and the release go to the document. The pointer
  // passes 10 and ends 40 pixels to the right of where it began.
  for (const way of [10, 40]) point(document, 'pointermove', left + way);
  point(document, 'pointerup', left + 40);
  const undo = page.getByRole('button', { name: '撤销' });
  await undo.click();
  // One step back leaves nothing to undo, which shows that both moves of the drag were kept as a
  // single step.
  await expect.element(undo).toBeDisabled();
  // The width has to come back before saving, as the undo has just left the analysis without
  // changes.
  await page.getByRole('button', { name: '重做' }).click();
  await page.getByRole('button', { name: '保存' }).click();
  await expect.poll(() => calls.filter(({ method }) => method === 'PATCH')).toHaveLength(1);
  const { body } = calls.find(({ method }) => method === 'PATCH')!;
  const [first] = (body as { setting: typeof setting }).setting.workspace.pages;
  const { GroupTable } = (first!.config as ComponentPageConfig).chartProperties;
  const { widthCols } = GroupTable!.basic as { widthCols: string[] };
  // The widths are strings; parseFloat reads the number at the start and leaves out whatever
  // follows it.
  expect(Number.parseFloat(widthCols[0]!)).toBeGreaterThan(51);
});

test('data sets that are taken out come back with the next step back, and the page before it stays', async () => {
  const setting = normalizeAdHocSetting({
    workspace: { activePageId: 'a', pages: [pageOf('a')] },
    data: { dataConfig: [orders] },
  });
  // Each render of the probe puts the hook's latest result here. Read it through this variable
  // every time: a copy taken earlier would keep the state of an old render.
  let analysis!: ReturnType<typeof useWorkspace>;
  const Probe = () => {
    analysis = useWorkspace(setting);
    return <output>{analysis.dataConfig.length}</output>;
  };
  show(<Probe />);
  const count = page.getByRole('status');
  await expect.element(count).toHaveTextContent('1');
  // The added page and the removed data set are two changes made without waiting for a render
  // between them, and they must still become two steps.
  analysis.update((workspace) => ({ ...workspace, pages: [...workspace.pages, pageOf('b')] }));
  analysis.setDataSets([]);
  await expect.element(count).toHaveTextContent('0');
  analysis.undo();
  await expect.element(count).toHaveTextContent('1');
  // The first step back returns the data set alone: page 'b', added before it, is still there, so
  // there are two pages. The second step takes that page away too and leaves nothing changed.
  expect(analysis.workspace.pages).toHaveLength(2);
  analysis.undo();
  await expect.poll(() => analysis.isChanged).toBe(false);
});

test('where a colleague has taken out the page that is open, one with a tab takes its place', async () => {
  // Page 'b' is named as the active one even in the setting that no longer holds it, which is the
  // case under test.
  const settingOf = (...pages: object[]) => normalizeAdHocSetting({ workspace: { activePageId: 'b', pages } });
  // The hidden page stands first, so simply taking the first page would give 'h' and fail the
  // test; 'a' is the first one with a tab.
  const hidden = { ...pageOf('h'), hidden: true };
  const before = settingOf(hidden, pageOf('a'), pageOf('b'));
  let analysis!: ReturnType<typeof useWorkspace>;
  const Probe = () => {
    analysis = useWorkspace(before);
    return <output>{analysis.workspace.activePageId}</output>;
  };
  show(<Probe />);
  const shown = page.getByRole('status');
  await expect.element(shown).toHaveTextContent('b');
  // The join comes before the mark, in the order in which a save calls them.
  analysis.join(before, settingOf(hidden, pageOf('a')));
  analysis.markSaved(before);
  await expect.element(shown).toHaveTextContent('a');
});

test('what is being typed into a document when the client ends is there again', async () => {
  // This name hides the global document within the test, which is why the page is searched through
  // globalThis.
  const document = { ...createAdHocPage('analysis_document'), id: 'd' };
  const setting = normalizeAdHocSetting({ workspace: { activePageId: 'd', pages: [document] } });
  // The server gives the empty document at both openings and has no route for writing, so the text
  // found at the end can only have been kept by the client.
  fakeServer({ 'GET /api/yqt/report/7/': () => ({ ...record('a'), setting }) });
  storage.setJSON('user', { id: 1 });
  const open = async () => {
    show(<AdHocDesignerPage />, { at: '/?id=7' });
    return vi.waitUntil(() => globalThis.document.querySelector<HTMLElement>('.yqt-document'));
  };
  await userEvent.click((await open()).querySelector('p')!);
  await userEvent.keyboard('未完');
  // Tells the designer that the client is about to end. It has to come while the page is still
  // mounted, before closePages takes it away.
  dispatchEvent(new Event(LEAVE_WORK));
  closePages();
  expect((await open()).textContent).toBe('未完');
});

test('fields get to every place, and from one to another, by keyboard', async () => {
  const setting = normalizeAdHocSetting({
    workspace: { activePageId: 'a', pages: [pageOf('a')] },
    data: { dataConfig: [orders] },
  });
  fakeServer({
    'GET /api/yqt/report/7/': () => ({ ...record('a'), setting }),
    'GET /api/yqt/datasheet/101/': () => ({ id: 101, name: orders.name, columns: orders.fields }),
    'POST /api/yqt/datasheet/101/analysis_data/': answer,
  });
  show(<AdHocDesignerPage />, { at: '/?id=7' });
  // Matched exactly, since a name otherwise also matches a longer label that contains it.
  const shelf = (name: string) => page.getByRole('group', { name, exact: true });
  const chip = (name: string, field: string) => shelf(name).getByRole('button', { name: `${field} 字段设置` });
  // Opens the menu of a button without the mouse and then sends the keys. The focus must have
  // reached a menu item first, or the keys would still go to the button.
  const press = async (button: Locator, keys: string) => {
    await expect.element(button).toBeEnabled();
    await expect.element(page.getByRole('menu')).not.toBeInTheDocument(); // the last one has closed
    button.element().focus();
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => document.activeElement?.role).toBe('menuitem');
    await userEvent.keyboard(keys);
  };
  for (const place of ['数据过滤', '行', '颜色']) {
    await press(page.getByRole('button', { name: `添加字段到“${place}”` }), '{Enter}');
    await expect.element(chip(place, '下单日期')).toBeVisible();
  }
  // The keys rely on the order of the menu: two steps up reach the entry whose submenu opens to
  // the right, and there '列' has the focus.
  await press(chip('行', '下单日期'), '{ArrowUp}{ArrowUp}{ArrowRight}');
  await expect.poll(() => document.activeElement?.textContent).toBe('列');
  await userEvent.keyboard('{Enter}');
  await expect.element(chip('列', '下单日期')).toBeVisible();
});

test('among very many fields the one that is meant is found by its name', async () => {
  // The names run from 列0 to 列999, so 列987 is contained in no other name and the search leaves one
  // match.
  const fields = Array.from({ length: 1000 }, (_, place) => ({
    ...orders.fields[1]!,
    name: `列${place}`,
    o_name: `列${place}`,
  }));
  const setting = normalizeAdHocSetting({
    workspace: { activePageId: 'a', pages: [pageOf('a')] },
    data: { dataConfig: [{ ...orders, fields }] },
  });
  fakeServer({
    'GET /api/yqt/report/7/': () => ({ ...record('a'), setting }),
    'GET /api/yqt/datasheet/101/': () => ({ id: 101, name: orders.name, columns: fields }),
  });
  show(<AdHocDesignerPage />, { at: '/?id=7' });
  const add = page.getByRole('button', { name: '添加字段到“行”' });
  await expect.element(add).toBeEnabled();
  await add.click();
  // The search field takes the focus by itself when the menu opens; the typing below relies on
  // that.
  await expect.poll(() => document.activeElement?.getAttribute('aria-label')).toBe('搜索字段');
  await userEvent.keyboard('列987{ArrowDown}{Enter}');
  await expect.element(page.getByRole('button', { name: '列987 字段设置' })).toBeVisible();
});

test('work that was joined with that of a colleague is known from then on, also when it cannot be read again', async () => {
  let stored = record('a', 'b');
  let isDown = false;
  // The names of the pages after each write, in the order of the writes.
  const writes: string[][] = [];
  fakeServer({
    'GET /api/yqt/report/7/': () => {
      if (isDown) throw new Error('down');
      return stored;
    },
    'PATCH /api/yqt/report/7/': ({ body }) => {
      stored = { ...stored, ...(body as object) };
      writes.push(stored.setting.workspace.pages.map(({ name }) => name));
      // True after the first write only: reading fails from then until the test lifts it, so the
      // designer can't fetch what it has just written.
      isDown = writes.length === 1;
    },
  });
  show(<AdHocDesignerPage />, { at: '/?id=7' });
  const save = () => page.getByRole('button', { name: '保存' }).click();
  await rename('a', 'a1');
  // The colleague renames 'b' while this window still knows the old name. The author has changed
  // only 'a', so the two can be joined without a question.
  stored = record('a', 'b2');
  await save();
  await expect.element(page.getByRole('tab', { name: 'b2' })).toBeVisible();
  isDown = false;
  await rename('a1', 'a3');
  await save();
  // The second write keeps 'b2' and needs no answer from the author, so the joined state of the
  // first save was taken as known.
  await vi.waitFor(() =>
    expect(writes).toEqual([
      ['a1', 'b2'],
      ['a3', 'b2'],
    ]),
  );
});

test('what its author changes while a save is under way stays, also where a colleague has changed the same page', async () => {
  let stored = record('a', 'b');
  // Holds the way to let the server answer. The write is stored before the wait, so the server has
  // it while the client still counts the save as under way.
  let answer = () => {};
  fakeServer({
    'GET /api/yqt/report/7/': () => stored,
    'PATCH /api/yqt/report/7/': async ({ body }) => {
      stored = { ...stored, ...(body as object) };
      await new Promise<void>((resolve) => {
        answer = resolve;
      });
      return stored;
    },
  });
  show(<AdHocDesignerPage />, { at: '/?id=7' });
  const names = () => stored.setting.workspace.pages.map(({ name }) => name);
  await rename('a', 'a1');
  stored = record('a', 'b2');
  await page.getByRole('button', { name: '保存' }).click();
  // Once these names are stored, the write has arrived and waits for its answer; the next renaming
  // falls into that gap.
  await expect.poll(names).toEqual(['a1', 'b2']);
  await rename('b', 'b3');
  answer();
  await expect.element(page.getByText(/有未保存的修改/)).toBeVisible();
  await expect.element(page.getByRole('tab', { name: 'b3' })).toBeVisible();
  await page.getByRole('button', { name: '保存' }).click();
  await expect.element(page.getByRole('dialog')).toBeVisible(); // whose work shall stay?
  // The page was 'b' for both, then 'b2' for the colleague and 'b3' for the author. While the
  // dialog asks, nothing may be written, so the stored names are those of the first save.
  expect(names()).toEqual(['a1', 'b2']);
});

test('what is being typed into a document stays, also where a colleague’s work comes into it with the answer to a save', async () => {
  const document = { ...createAdHocPage('analysis_document'), id: 'd' };
  // One component to rename and one document with the given text, with the document open.
  const withText = (name: string, documentHtml: string) => {
    const pages = [pageOf(name), { ...document, config: { blocks: [], documentHtml } }];
    return { ...record(), setting: normalizeAdHocSetting({ workspace: { activePageId: 'd', pages } }) };
  };
  let stored = withText('a', '<p>一</p><p>二</p>');
  let answer: (() => void) | undefined;
  fakeServer({
    'GET /api/yqt/report/7/': () => stored,
    'PATCH /api/yqt/report/7/': async ({ body }) => {
      stored = { ...stored, ...(body as object) };
      await new Promise<void>((resolve) => {
        answer = resolve;
      });
      return stored;
    },
  });
  show(<AdHocDesignerPage />, { at: '/?id=7' });
  const text = await vi.waitUntil(() => globalThis.document.querySelector<HTMLElement>('.yqt-document'));
  await rename('a', 'a1');
  stored = withText('a', '<p>一</p><p>二，同事</p>');
  await page.getByRole('button', { name: '保存' }).click();
  // Set only when the write has arrived, so the typing below happens between the write and its
  // answer.
  await vi.waitUntil(() => answer);
  await userEvent.click(text.querySelector('p')!);
  await userEvent.keyboard('{End}未完');
  answer!();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  // The author types in the first paragraph and the colleague changed the second, both in the same
  // page. Only the author's part is checked.
  expect(text.textContent).toContain('一未完');
});
