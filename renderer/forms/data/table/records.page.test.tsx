/*
 * Checks the table of records in a real browser against a fake server whose records can change
 * between two requests. serveRecords fills fakeAnswers with the routes of one form and returns the
 * live array behind them, so a test changes what the server holds by changing that array or its
 * records. Some tests then drive RecordsTable directly and read its store; others render
 * RenderTable and act as a user would. fakeAnswers is shared by the whole module, so serveRecords
 * has to run before a test replaces single routes in it or spreads it into another fakeServer.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { FormRecord, FormSchema } from '../../../contracts/form';
import { feedback } from '../../../shell/core/feedback';
import { SharedDataProvider } from '../../../shell/ui/organisation/SharedDataProvider';
import { fakeServer, printedTexts, show, showRoutes } from '../../../shell/ui/testUi';
import '../linked/register';
import { readAll } from './exportRecords';
import { RecordsTable } from './RecordsTable';
import { RenderTable } from './RenderTable';

const config: FormSchema = {
  type: 'object',
  properties: { name: { type: 'string', title: '名称' }, note: { type: 'string', title: '说明' } },
};

/**
 * The default note is the very value that the fake filter looks for, so a new record passes it
 * until its note is changed.
 */
const record = (id: number, note = '待办'): FormRecord => ({
  ...{ id, form_id: 1, create_time: '', update_time: '' },
  data: { name: `第 ${id} 号`, note },
});

let fakeAnswers: Parameters<typeof fakeServer>[0] = {};

/** A form whose records other people change between two pages. */
function serveRecords(count: number, beforePage: (records: FormRecord[], page: number) => void = () => {}) {
  // The highest id comes first: a count of 3 gives 3, 2, 1.
  const records = Array.from({ length: count }, (_, place) => record(count - place));
  fakeAnswers = {
    'GET /api/yqt/form/1/': () => ({ id: 1, name: '台账', config }),
    'GET /api/yqt/form/1/field_permissions/': () => ({}),
    'GET /api/yqt/form/1/data/': ({ query }) => {
      // Whoever asks for 500 gets 100, so a reader can't take a page shorter than it asked for as
      // the last one.
      const [number, size] = [Number(query.p), Math.min(100, Number(query.count))]; // this server gives no more
      // Runs before the page is cut, so the page that triggers a change already shows it.
      beforePage(records, number);
      // The filter isn't parsed: whatever its conditions are, it leaves the records with this one
      // note.
      const found = records.filter(({ data }) => !query.filters || data.note === '待办');
      // Pages count from 1: page 2 with a size of 20 gives places 20 to 39.
      return { results: found.slice((number - 1) * size, number * size), count: found.length };
    },
  };
  // A record can still be read by its id after it has left the filter or the list. One that is
  // added later has no such route.
  for (const one of records) fakeAnswers[`GET /api/yqt/form/1/data/${one.id}/`] = () => one;
  fakeServer(fakeAnswers);
  return records;
}

/**
 * Makes a change when page `at` is asked for the first time. Without isDone, reading that page
 * again would change the records again.
 */
const once = (change: (records: FormRecord[]) => void, at: number) => {
  let isDone = false;
  return (records: FormRecord[], number: number) => {
    if (isDone || number !== at) return;
    isDone = true;
    change(records);
  };
};

/**
 * Sorted upwards, so comparisons are about which records there are and how often, not about their
 * order.
 */
const idsOf = (records: readonly FormRecord[]) => records.map(({ id }) => Number(id)).sort((one, other) => one - other);
const upTo = (count: number) => Array.from({ length: count }, (_, place) => place + 1);

test('an export misses no record that others move to another page', async () => {
  const request = { formId: 1, onProgress: () => {} };
  // With pages of 100, the first one ends with id 201. The new record pushes 201 to the start of
  // page 2 and id 1 on to a page 4, so the reader has to drop a double and go on past page 3.
  serveRecords(
    300,
    once((records) => records.unshift(record(301)), 2),
  );
  expect(idsOf(await readAll(request))).toEqual(upTo(300));
  // Two pages have given 300 to 101 when 300 to 181 disappear. The remaining 180 records fill less
  // than two pages, so page 3 is empty, and 100 to 1 are found only by reading earlier pages
  // again. The deleted ones stay in the result, as they had been read.
  serveRecords(
    300,
    once((records) => records.splice(0, 120), 3),
  );
  expect(idsOf(await readAll(request))).toEqual(upTo(300));
});

test('a list that grows shows each record once, and none is left out', async () => {
  // The first change moves records to later pages, which threatens doubles; the second moves them
  // to earlier pages, which threatens gaps.
  for (const change of [
    (records: FormRecord[]) => void records.unshift(record(61)),
    (records: FormRecord[]) => void records.splice(0, 3),
  ]) {
    const records = serveRecords(60, once(change, 2));
    const table = new RecordsTable({ formId: 1, isList: true });
    await table.start();
    for (let turn = 0; turn < 4; turn++) {
      table.loadMore();
      // loadMore isn't awaited, so the next turn has to wait until the store says that loading is
      // over.
      await expect.poll(() => table.store.getState().isLoading).toBe(false);
    }
    const shown = idsOf(table.store.getState().records);
    // A Set drops doubles, so the two lists differ as soon as one id is shown twice.
    expect(shown).toEqual([...new Set(shown)]);
    // Id 61 doesn't count here, as it came after the first page had been read. Deleted records
    // don't either, as they are no longer in the array.
    expect(idsOf(records).filter((id) => id <= 60 && !shown.includes(id))).toEqual([]);
    // A refresh has to keep all that was loaded, not go back to the first page.
    await table.refresh();
    expect(idsOf(table.store.getState().records)).toEqual(shown);
  }
});

test('a record that leaves the filter shows what is stored, and the next one is the one after it', async () => {
  const records = serveRecords(5);
  const table = new RecordsTable({ formId: 1 });
  await table.start();
  const condition = {
    id: '',
    field: 'note',
    operator: 'eq',
    value: '待办',
    dataType: 'text',
    filterMode: 'value',
  } as const;
  await table.filter({ logic: 'and', conditions: [condition] });
  const { detail } = table.store.getState();
  expect(detail).toBeUndefined();
  // Place 1 of 5, 4, 3, 2, 1 is the record with id 4.
  table.openDetail(table.store.getState().records[1]!);
  records[1]!.data = { ...records[1]!.data, note: '完成' };
  await table.refresh();
  const left = table.store.getState().detail!;
  // The filtered list is now 5, 3, 2, 1. The details still show id 4, with the note that the
  // server holds now, and hasLeft tells that the list no longer has it.
  expect([left.record.data.note, left.hasLeft]).toEqual(['完成', true]);
  // The same position, not the one after it: id 3 has moved up into the place that id 4 left, and
  // a step of one more would skip it.
  await table.moveDetail(left.position);
  expect(table.store.getState().detail!.record.id).toBe(3);
});

test('from a record in a group one steps to the next one of the group, and on to the next page', async () => {
  const records = serveRecords(25);
  for (const one of records) one.data.note = Number(one.id) % 2 ? '单号' : '双号';
  const table = new RecordsTable({ formId: 1 });
  await table.start();
  await table.group([{ id: '', field: 'note', sortType: 'record' }]);
  table.openDetail(records[0]!);
  const seen: number[] = [];
  // Steps on until a move leaves the very same detail object in the store, which is how the end of
  // the records shows.
  for (let { detail } = table.store.getState(); detail; { detail } = table.store.getState()) {
    seen.push(Number(detail.record.id));
    await table.moveDetail(detail.position + 1);
    if (table.store.getState().detail === detail) break;
  }
  const inGroups = (ids: number[]) => [1, 0].flatMap((odd) => ids.filter((id) => id % 2 === odd));
  const ids = upTo(25).reverse();
  // Groups are made within each page of 20. The first page gives 25, 23 down to 7 and then 24, 22
  // down to 6; the second gives 5, 3, 1, 4, 2.
  expect(seen).toEqual([...inGroups(ids.slice(0, 20)), ...inGroups(ids.slice(20))]);
});

test('a search that fails is tried again from its first page', async () => {
  let isDown = false;
  // While isDown is set, each request for a page of records fails; the form itself can still be
  // read.
  serveRecords(100, () => {
    if (isDown) throw new Error('down');
  });
  const table = new RecordsTable({ formId: 1 });
  await table.start();
  await table.changePage(3, 20);
  isDown = true;
  // A rejection here would end the test, so find has to deal with the failure itself.
  await table.find({ keyword: '号' });
  isDown = false;
  await table.search();
  // Page 3 belonged to the list before the keyword. The repeated search must not take it up again,
  // since a search may find fewer pages.
  expect(table.store.getState().pagination.current).toBe(1);
});

test('records that a lost server could not give come by themselves when it is back', async () => {
  serveRecords(3);
  // Has to be kept after serveRecords, whose fake server is to come back later.
  const answer = fetch;
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  show(<RenderTable form_id={1} />);
  await expect.element(page.getByText('记录加载失败')).toBeVisible();
  // Nothing is clicked from here on: the table has to ask again of its own accord.
  vi.stubGlobal('fetch', answer);
  await expect.element(page.getByText('第 3 号')).toBeVisible();
});

test('whoever may only add records hears once that he sees none, and adds one', async () => {
  serveRecords(0);
  const add = vi.fn(() => record(1));
  // Reading the list is refused while the route for adding stays open, so the two rights are
  // independent.
  fakeAnswers['GET /api/yqt/form/1/data/'] = () => Response.json({}, { status: 403 });
  fakeAnswers['POST /api/yqt/form/1/data/'] = add;
  show(<RenderTable form_id={1} />);
  await expect.element(page.getByText('您没有查看这些记录的权限')).toBeVisible();
  const refusal = page.getByText('没有权限访问该资源');
  await expect.element(refusal).toBeVisible();
  // Takes the first message away, so that the count below would find a second one raised by
  // saving.
  feedback!.message.destroy();
  await expect.element(refusal).not.toBeInTheDocument();
  await page.getByRole('button', { name: '新增' }).click();
  await page.getByRole('dialog').getByRole('textbox').first().fill('一号');
  // The pattern allows for a blank between the two characters of the label.
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /保\s?存/ })
    .click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect([add.mock.calls.length, refusal.elements().length]).toEqual([1, 0]);
  // Trying again wouldn't help against a refusal, so no button offers it.
  await expect.element(page.getByRole('button', { name: /重\s?试/ })).not.toBeInTheDocument();
});

test('stepping to the next record and back shows each with its own values', async () => {
  serveRecords(3);
  show(<RenderTable form_id={1} />);
  await page.getByText('第 3 号').click();
  // The table behind the dialog holds the same texts, so what is expected is looked for inside the
  // dialog.
  const details = page.getByRole('dialog');
  await expect.element(details.getByText('第 3 号')).toBeVisible();
  await details.getByRole('button', { name: '下一条' }).click();
  await expect.element(details.getByText('第 2 号')).toBeVisible();
  await details.getByRole('button', { name: '上一条' }).click();
  await expect.element(details.getByText('第 3 号')).toBeVisible();
});

test('a new record begins in its first field, and what is typed stays when the window becomes as narrow as a phone', async () => {
  serveRecords(30);
  // The size of the window outlasts a test, so it is put back at the end.
  const [width, height] = [window.innerWidth, window.innerHeight];
  await page.viewport(1200, 800);
  show(<RenderTable form_id={1} />);
  await page.getByRole('button', { name: '新增' }).click();
  await expect.element(page.getByLabelText('名称')).toHaveFocus();
  await page.getByLabelText('名称').fill('写了一半');
  await page.viewport(500, 800);
  // Waits until the cards have replaced the table; otherwise the value might be read before the
  // layout has changed.
  await expect.poll(() => document.querySelectorAll('.yqt-record-cards > li').length).toBeGreaterThan(0);
  await expect.element(page.getByLabelText('名称')).toHaveValue('写了一半');
  await page.viewport(1200, 800);
  await expect.poll(() => document.querySelectorAll('tr[data-row-key]').length).toBeGreaterThan(0);
  await expect.element(page.getByLabelText('名称')).toHaveValue('写了一半');
  await page.viewport(width, height);
});

test('on a phone the way back leads from what was typed to the record, and from there to the list', async () => {
  serveRecords(3);
  const [width, height] = [window.innerWidth, window.innerHeight];
  // Wide but low, like a phone that lies on its side.
  await page.viewport(1000, 390);
  const router = showRoutes([{ path: '*', element: <RenderTable form_id={1} /> }]);
  await page.getByText('第 2 号').click();
  const edit = page.getByRole('button', { name: '编辑' }).last();
  await edit.click();
  await page.getByLabelText('名称').last().fill('写了一半');
  // The overlay entry in the router's state names the open layers with blanks between them: two
  // words for the record and its form, undefined when nothing is open.
  const steps = () => router.state.location.state?.overlay.split(' ').length;
  for (const size of [390, 1000, 390]) {
    await page.viewport(size, 800); // turned meanwhile
    // Turning the phone must neither add a step to the way back nor lose one.
    await expect.poll(steps).toBe(2);
  }
  await expect.element(page.getByRole('button', { name: '继续编辑' })).not.toBeInTheDocument();
  // The first step back meets unsaved text and has to ask; going on keeps both the form and what
  // was typed.
  await router.navigate(-1);
  await page.getByRole('button', { name: '继续编辑' }).click();
  await expect.element(page.getByLabelText('名称').last()).toHaveValue('写了一半');
  await router.navigate(-1);
  await page.getByRole('button', { name: '放弃并退出' }).click();
  await expect.element(page.getByLabelText('名称')).not.toBeInTheDocument();
  // Giving up closes the form alone. The record beneath it is still open and takes one more step
  // back.
  await expect.element(edit).toBeVisible();
  await router.navigate(-1);
  await expect.element(edit).not.toBeInTheDocument();
  await expect.element(page.getByText('第 2 号')).toBeVisible();
  expect(steps()).toBeUndefined();
  await page.viewport(width, height);
});

test('a printed record has the name of its form above it', async () => {
  serveRecords(1);
  show(<RenderTable form_id={1} />);
  await page.getByText('第 1 号').click();
  // Called before the click, so that it is there when the printing happens.
  const printed = printedTexts();
  await page.getByRole('button', { name: '打印' }).click();
  await expect.poll(() => printed[0]).toMatch(/^台账/);
});

test('what somebody else has deleted meanwhile keeps none of the others from going', async () => {
  const records = serveRecords(4);
  const isGone = () => Response.json({ detail: '记录不存在' }, { status: 404 });
  // The request for all at once fails because of the one missing record, so the others can go only
  // by requests of their own.
  fakeAnswers['POST /api/yqt/form/1/data/batch_delete/'] = isGone;
  fakeAnswers['DELETE /api/yqt/form/1/data/4/'] = isGone;
  // Place 1 is id 3 by the time this runs: the array is then 5, 3, 2, 1.
  fakeAnswers['DELETE /api/yqt/form/1/data/3/'] = () => records.splice(1, 1);
  const table = new RecordsTable({ formId: 1 });
  await table.start();
  const chosen = table.store.getState().records.slice(0, 2);
  table.select(chosen);
  // Id 4 is deleted and id 5 added behind the table's back, while the selection still holds 4 and
  // 3. Removing them meets a 404 for 4, deletes 3, and leaves 5, 2, 1.
  records.shift();
  records.unshift(record(5));
  await table.remove(chosen);
  expect(idsOf(records)).toEqual([1, 2, 5]);
  expect(table.store.getState().selected).toEqual([]);
});

test('a list of names that could not be read is read again before a file keeps the ids', async () => {
  serveRecords(1);
  const owner = { type: 'string', title: '负责人', widget: 'employeePicker' };
  // The first two reads of the list fail and the third one gives the name. So the table shows the
  // bare id, and the first export can't resolve it either.
  let failures = 2;
  fakeAnswers['GET /api/yqt/form/1/'] = () => ({
    id: 1,
    name: '台账',
    config: { type: 'object', properties: { owner } },
  });
  fakeAnswers['GET /api/yqt/form/1/data/'] = () => ({ results: [{ ...record(1), data: { owner: '107' } }], count: 1 });
  fakeAnswers['GET /api/yqt/department/full_tree/'] = () => [];
  fakeAnswers['GET /api/yqt/user/simple_list/'] = () => {
    if (failures-- > 0) throw new Error('lost');
    return [{ id: 107, realname: '孙丽' }];
  };
  fakeServer(fakeAnswers);
  const save = vi.spyOn(URL, 'createObjectURL');
  show(
    <SharedDataProvider>
      <RenderTable form_id={1} />
    </SharedDataProvider>,
  );
  await expect.element(page.getByText('107')).toBeVisible();
  await page.getByRole('button', { name: '导出' }).click();
  await expect.element(page.getByText('人员和部门的名称没有取到，请稍后再试')).toBeVisible();
  // No file may be made with 107 in it where the name belongs.
  expect(save).not.toHaveBeenCalled();
  await page.getByRole('button', { name: '导出' }).click();
  await expect.element(page.getByText('孙丽')).toBeVisible();
  await vi.waitFor(() => expect(save).toHaveBeenCalled());
});

test('a linked record reads as its own form shows it, and nobody waits for that form', async () => {
  serveRecords(1);
  let answer = () => {};
  // Holds back the answer for form 2 until the test calls answer. The executor of a promise runs
  // at once, so the real resolve is in place before anything is rendered.
  const asked = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const linkedForm = { formId: 2, displayField: 'state' };
  const customer = { type: 'string', title: '客户', widget: 'linkedFormPicker', props: { linkedForm } };
  const state = { type: 'string', title: '级别', widget: 'select', enum: ['opt_1'], enumNames: ['重点客户'] };
  const formWith = (id: number, properties: object) => () => ({ id, name: '', config: { type: 'object', properties } });
  // The linked value carries only the stored option; its readable name is in the enumNames of form
  // 2.
  const linked = { ...record(1), data: { customer: { id: '7', state: 'opt_1' } } };
  fakeServer({
    ...fakeAnswers,
    'GET /api/yqt/form/1/': formWith(1, { customer }),
    'GET /api/yqt/form/2/': () => asked.then(formWith(2, { state })),
    'GET /api/yqt/form/1/data/': () => ({ results: [linked], count: 1 }),
  });
  show(<RenderTable form_id={1} />);
  // The cell is there while form 2 is still unanswered, with the stored option in place of its
  // name.
  await expect.element(page.getByRole('cell', { name: 'opt_1' })).toBeVisible();
  answer();
  await expect.element(page.getByRole('cell', { name: '重点客户' })).toBeVisible();
});

// In both cases the server has done the approval; the answers differ only in whether they say so.
// The 504 shows a failure, yet the table must read the records again.
test.each([
  ['nothing', () => new Response(null, { status: 204 }), '审核成功'],
  ['a gateway that heard nothing', () => new Response('', { status: 504 }), '请求失败'],
])('an approval that is answered by %s shows what the server has now', async (_, answer, said) => {
  const [one] = serveRecords(1);
  const approval = { mode: 'simple', approverType: 'member', approvers: [] };
  fakeServer({
    ...fakeAnswers,
    'GET /api/yqt/form/1/': () => ({ id: 1, name: '台账', config: { ...config, 'x-form-extensions': { approval } } }),
    'POST /api/yqt/form/1/data/1/approve/'() {
      // Changes the live record before answering, so the next read of the list gives the new
      // status.
      Object.assign(one!, { approval_status: 'audited', approval_status_label: '已审' });
      return answer();
    },
  });
  Object.assign(one!, { approval_status: 'unaudited', approval_status_label: '未审', can_approve: true });
  show(<RenderTable form_id={1} />);
  await page.getByRole('button', { name: '审核' }).click();
  await expect.element(page.getByRole('cell', { name: '已审' })).toBeVisible();
  await expect.element(page.getByText(said)).toBeVisible();
});

test('a day that is typed into a filter counts, however it is written', async () => {
  serveRecords(1);
  const day = { type: 'string', title: '日期', widget: 'date' };
  const calls = fakeServer({
    ...fakeAnswers,
    'GET /api/yqt/form/1/': () => ({ id: 1, name: '台账', config: { type: 'object', properties: { day } } }),
  });
  show(<RenderTable form_id={1} />);
  await page.getByRole('button', { name: '筛选' }).click();
  await page.getByRole('textbox', { name: '值' }).click();
  // Tab leaves the field, so the typed day is taken over without a click in the calendar.
  await userEvent.keyboard('2026/3/1{Tab}');
  await page.getByRole('button', { name: '应用' }).click();
  // Before a filter has been sent this gives an empty list, so the poll goes on instead of failing
  // to parse.
  const asked = () => JSON.parse(calls.findLast(({ query }) => query.filters)?.query.filters ?? '[]');
  await expect.poll(asked).toMatchObject([{ field: 'day', operator: 'eq', value: '2026-03-01' }]);
});
