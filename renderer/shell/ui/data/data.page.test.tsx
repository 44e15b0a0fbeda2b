/*
 * Runs the dataset dialog and the single sheet select in a real browser page against a fake
 * server. Each test first serves the same three trees, then clicks as a user would, and checks
 * what reaches the callback. The dialog tests share `pick`, which opens the dialog through its ref
 * with datasets already chosen.
 */
import { createRef, type RefObject, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { fakeServer, show } from '../testUi';
import { CreatedData, type CreatedDataHandle } from './CreatedData';
import { SheetSelect } from './SheetSelect';

/**
 * The folder and the form in the last tree both have id 701. Their keys differ by prefix,
 * `form-folder:701` and `form:701`, so the two don't collide.
 */
const trees = () =>
  fakeServer({
    'GET /api/yqt/data_asset/my_tree/': () => ({
      id: 1,
      name: '',
      subs: [{ id: 11, name: '销售', subs: [], datasheets: [{ id: 101, name: '销售订单', type: 1 }] }],
      datasheets: [{ id: 102, name: '项目任务', type: 1 }],
    }),
    'GET /api/yqt/data_asset/tree/': () => ({ id: 2, name: '', datasheets: [{ id: 601, name: '客户清单', type: 2 }] }),
    'GET /api/yqt/form/tree/': () => ({
      id: 3,
      name: '',
      subs: [{ id: 701, name: '行政', forms: [{ id: 701, name: '报销单' }] }],
    }),
  });

const dialog = () => page.getByRole('dialog');
/**
 * The optional whitespace is there because antd puts a space between the two Chinese characters of
 * a button.
 */
const confirm = () => dialog().getByRole('button', { name: /确\s?定/ });

/**
 * Waits for the ref before opening, and for a folder of the served tree before returning, so that
 * a test doesn't click while the trees are still being read.
 */
async function pick(ref: RefObject<CreatedDataHandle | null>, select: object[]) {
  const lmBIDataSetSubmit = vi.fn();
  await vi.waitUntil(() => ref.current);
  ref.current?.open({ select, lmBIDataSetSubmit });
  await expect.element(dialog().getByText('销售').first()).toBeVisible();
  return lmBIDataSetSubmit;
}

test('adding a form and taking a sheet out leaves the other datasets as they were', async () => {
  trees();
  const ref = createRef<CreatedDataHandle>();
  show(<CreatedData ref={ref} rename />);
  // Ids 102 and 601 are in the served trees; id 9 is in none of them and shows only by its
  // `oname`.
  const select = [
    { id: 102, type: 5, source: 'table', name: 'ab12', oname: '项目任务' },
    { id: 601, type: 5, source: 'datasheet', name: '客户清单' },
    { id: 9, type: 5, source: 'table', name: 'zz99', oname: '已删除的表' },
  ];
  const submit = await pick(ref, select);
  await dialog().getByRole('tab', { name: '填报表单' }).click();
  await dialog().getByRole('treeitem', { name: '报销单' }).getByRole('checkbox').click();
  // The name can appear more than once, so the last match is taken and the button beside it
  // clicked. If there were no button, nothing would be clicked, and id 9 would still be in the
  // result below.
  await dialog().getByText('已删除的表').last().element().parentElement?.querySelector('button')?.click();
  await confirm().click();
  await expect.element(dialog()).not.toBeInTheDocument();
  const common = { type: 5, fields: [], params: [] };
  // Only the new form gets a generated name, two letters and two digits, with its title kept in
  // `oname`. The pattern stands in for a value that differs from run to run.
  expect(submit).toHaveBeenCalledWith([
    { ...common, id: 102, source: 'table', name: 'ab12', oname: '项目任务' },
    { ...common, id: 601, source: 'datasheet', name: '客户清单' },
    { ...common, id: 701, source: 'form', name: expect.stringMatching(/^[a-z]{2}\d{2}$/), oname: '报销单' },
  ]);
});

test('the dialog stays open with its choice when its owner refuses', async () => {
  trees();
  const ref = createRef<CreatedDataHandle>();
  show(<CreatedData ref={ref} />);
  const submit = await pick(ref, [{ id: 102, source: 'table', name: '项目任务' }]);
  // Only the first submit fails; the second falls back to the plain mock, which returns undefined
  // and lets the dialog close.
  submit.mockRejectedValueOnce(new Error('no'));
  await confirm().click();
  await expect.poll(() => submit.mock.calls.length).toBe(1);
  await confirm().click();
  await expect.element(dialog()).not.toBeInTheDocument();
  // Equal arguments in both calls show that the refusal cost nothing of the choice.
  expect(submit.mock.calls[1]).toEqual(submit.mock.calls[0]);
});

test('a single sheet is found by its name', async () => {
  trees();
  const chosen = vi.fn();
  function Page() {
    // No served tree has a sheet 77, so the select has to fall back on its `name`.
    const [id, setId] = useState<string | number | undefined>(77);
    return (
      <SheetSelect
        value={id}
        name="别人的表"
        onChange={(next, sheet) => {
          setId(next);
          chosen(next, sheet?.title);
        }}
      />
    );
  }
  show(<Page />);
  await expect.element(page.getByText('别人的表')).toBeVisible();
  await page.getByRole('combobox').fill('订单');
  await page.getByText('销售订单').click();
  // The callback gets the sheet's own id, 101, and not the tree key `datasheet:101`.
  expect(chosen).toHaveBeenCalledWith(101, '销售订单');
});
