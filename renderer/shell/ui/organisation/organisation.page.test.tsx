/*
 * Checks the department tree functions on plain data, then the name display and the picker in a
 * browser page. The rendered tests first start a fake server, whose record of calls shows how many
 * requests were made. The tree has one root, 1, with the branches 2 (holding 3) and 4. People stay
 * known between renders of one session, which the test with thousands of people relies on.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fakeServer, show } from '../testUi';
import { computeIndeterminate, filterTree, filterTreeByScope } from './departments';
import { OrganisationNames } from './OrganisationNames';
import { OrganisationPicker, type OrganisationPickerProps } from './OrganisationPicker';
import { SharedDataProvider } from './SharedDataProvider';

const tree = [
  {
    id: 1,
    name: '总部',
    subs: [
      { id: 2, name: '华东销售', subs: [{ id: 3, name: '上海' }] },
      { id: 4, name: '财务' },
    ],
  },
];

const company = () =>
  fakeServer({
    'GET /api/yqt/department/full_tree/': () => ({ results: tree }),
    'GET /api/yqt/user/simple_list/': () => ({
      data: [
        { id: 11, name: '王芳' },
        { id: 12, username: 'chen' },
        { id: 13, name: '王伟' },
      ],
    }),
    'GET /api/yqt/department/1/users/': () => [],
    'GET /api/yqt/department/4/users/': () => [{ id: 11, name: '王芳', username: 'wangfang' }],
  });

/**
 * Writes a tree as one line, with children in brackets after their parent, so that an expected
 * shape fits in a string.
 */
const names = (nodes: { name: string; subs?: object[] }[]): string =>
  nodes.map(({ name, subs = [] }) => (subs.length ? `${name}(${names(subs as typeof nodes)})` : name)).join(' ');

// A match deeper down keeps its ancestors but drops siblings that don't match. When only the root
// matches, as with 总 and 部, its whole branch stays.
test.each([
  [['销售'], '总部(华东销售(上海))'],
  [['上海'], '总部(华东销售(上海))'],
  [['总', '部'], '总部(华东销售(上海) 财务)'],
  [['无'], ''],
])('departments with the words %s', (words, expected) => {
  expect(names(filterTree(tree, words))).toBe(expected);
});

test('a scope brings all below it, and parts of a branch are half chosen', () => {
  expect(names(filterTreeByScope(tree, new Set(['2'])))).toBe('总部(华东销售(上海))');
  // With 3 chosen, 2 is full but 1 has one active child of two, so 1 is half. With 2 and 4 chosen,
  // 3 isn't, so 2 is half, while both children of 1 are active. With 1 alone, no child is active,
  // which makes it half too.
  const halves = [['3'], ['2', '4'], ['1']].map((ids) => [...computeIndeterminate(tree, new Set(ids))].sort());
  expect(halves).toEqual([['1'], ['2'], ['1']]);
});

test('names need two requests for the whole page, and an unknown id stands for itself', async () => {
  const calls = company();
  show(
    <SharedDataProvider>
      <OrganisationNames kind="member" multiple value={[11, '12', '99']} />
      <i>
        <OrganisationNames kind="department" value={['3', '4']} />
      </i>
      <OrganisationNames kind="department" value="" />
    </SharedDataProvider>,
  );
  await expect.element(page.getByText('王芳')).toBeVisible();
  await expect.element(page.getByText('上海')).toBeVisible();
  // 99 is in no list and appears as its id, the empty value as a dash. Without `multiple` only the
  // first department, 3, is shown.
  expect(document.body.textContent).toContain('王芳chen99上海-');
  expect(calls.map(({ query }) => query)).toEqual([{}, {}]);
});

/**
 * Holds the value as a form would, so that each choice builds on the one before, and reports it to
 * the spy.
 */
function Chosen(props: OrganisationPickerProps & { spy(value: unknown): void }) {
  const [value, setValue] = useState(props.value);
  const change = (next: string | string[] | undefined) => {
    props.spy(next);
    setValue(next);
  };
  return <OrganisationPicker {...props} value={value} onChange={change} />;
}

test('people are found by name, or in their department, which is read when it opens', async () => {
  const calls = company();
  const spy = vi.fn();
  show(<Chosen kind="member" multiple value={['99']} spy={spy} />);
  await page.getByRole('combobox').click();
  await page.getByText('总部').click();
  await page.getByText('财务').click();
  await page.getByText('王芳 (wangfang)').click();
  expect(spy).toHaveBeenLastCalledWith(['99', '11']);
  // One request for each opened department, 1 and 4.
  expect(calls.filter(({ path }) => path.endsWith('/users/'))).toHaveLength(2);
  // The space makes two words, and 王芳 lacks the second.
  await userEvent.keyboard('王 伟');
  await page.getByText('王伟').click();
  expect(spy).toHaveBeenLastCalledWith(['99', '11', '13']);
  await userEvent.keyboard('{Escape}');
});

test('of thousands, two with one name are told apart by their login names, and found by them', async () => {
  // These lists add about 140 characters to each person, some 700,000 in all, which takes the
  // answer past the size where a worker reads it.
  const reports = Array.from({ length: 50 }, (_, id) => id);
  const people = Array.from({ length: 5000 }, (_, id) => ({
    ...{ id, name: id < 2 ? '王伟' : `员工${id}`, username: `login${id}`, report_set: reports },
  }));
  const calls = fakeServer({ 'GET /api/yqt/user/simple_list/': () => people });
  const spy = vi.fn();
  const picker = <Chosen kind="member" multiple value={['0', '7']} spy={spy} />;
  show(picker);
  await expect.element(page.getByText('王伟 (login0)')).toBeVisible();
  // Nobody shares this name, so it stands without the login name.
  await expect.element(page.getByText('员工7', { exact: true })).toBeVisible();
  await page.getByRole('combobox').click();
  // Many login names contain login1, such as login10, but only one of those people has 王 in the
  // name.
  await userEvent.keyboard('王 login1');
  await page.getByText('王伟 (login1)').click();
  expect(spy).toHaveBeenLastCalledWith(['0', '7', '1']);
  // Another page has the same list, and asks nobody.
  show(picker);
  await expect.element(page.getByText('王伟 (login0)')).toBeVisible();
  expect(calls.filter(({ path }) => path.endsWith('/simple_list/'))).toHaveLength(1);
});

test('choosing a department doesn’t choose those around it', async () => {
  company();
  const spy = vi.fn();
  show(<Chosen kind="department" multiple spy={spy} />);
  await page.getByRole('combobox').click();
  await page.getByText('财务').click();
  // Neither the parent 1 nor, below, the child 3 of department 2 joins the value.
  expect(spy).toHaveBeenLastCalledWith(['4']);
  await page.getByText('华东销售').click();
  expect(spy).toHaveBeenLastCalledWith(['4', '2']);
});
