/*
 * Browser tests of the dialog in which an author sets up a link, run against a fake server.
 * `openDialog` mounts the dialog, opens it with a given link and returns the submit spy, and the
 * tests then work the fields by their labels and compare what was submitted. They cover a report
 * as target, narrowing the reports by person, and forms and outside addresses.
 */
import { createRef } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { PenetrationConfig } from '../../contracts/dashboard';
import { fakeServer, show } from '../../shell/ui/testUi';
import { PenetrationDialog, type PenetrationDialogHandle } from './PenetrationDialog';

/**
 * Nested on purpose: the list is found only by looking through `paramsManagement` inside the
 * setting's `paramsConfig`.
 */
const paramsConfig = { paramsManagement: { paramsConfig: [{ name: '大区' }, { name: '年份' }] } };

/**
 * Entries in `answers` are spread last and so replace the default routes of the same name. The
 * link is what the dialog starts with.
 */
async function openDialog(link: object = {}, answers: Parameters<typeof fakeServer>[0] = {}) {
  const calls = fakeServer({
    'GET /api/yqt/report/simplelist/': () => ({ results: [{ id: 9001, name: '销售总览', version: 2, type: 3 }] }),
    'GET /api/yqt/user/simple_list/': () => [],
    'GET /api/yqt/form/my_list/': () => [{ id: 701, name: '差旅报销单' }],
    'GET /api/yqt/rs/9001/params/': () => [{ name: '大区' }],
    'GET /api/yqt/report/9001/': () => ({ id: 9001, setting: JSON.stringify({ paramsConfig }) }),
    'GET /api/yqt/form/701/': () => ({ config: { properties: { a: { title: '申请人' }, b: { title: '申请人' } } } }),
    ...answers,
  });
  const ref = createRef<PenetrationDialogHandle>();
  const onSubmit = vi.fn<(link: PenetrationConfig) => void>();
  show(<PenetrationDialog ref={ref} onSubmit={onSubmit} />);
  // The handle exists only after mounting. Without this wait the optional call below would
  // silently do nothing.
  await vi.waitUntil(() => ref.current);
  ref.current?.show(link, true);
  return { onSubmit, calls, open: (next: object) => ref.current?.show(next, true) };
}

/**
 * Names match by substring unless `exact` is set, which a label as short as a single character
 * needs.
 */
const field = (name: string, exact = false) => page.getByRole('combobox', { name, exact });

/**
 * Closed dropdowns of antd stay in the document with a hidden class, so they are left out here.
 */
const offered = () =>
  [...document.querySelectorAll('.ant-select-dropdown:not(.ant-select-dropdown-hidden) .ant-select-item-option')].map(
    ({ textContent }) => textContent,
  );

test('a link takes the kind and version of its target, and offers each of its parameters once', async () => {
  // Starts with version 7, so that the 2 expected at the end can only come from the chosen target.
  const { onSubmit } = await openDialog({ reportType: 3, version: 7, columnsList: [{ name: '城市', value: '城市' }] });
  await field('目标').fill('9001');
  await page.getByText('销售总览').click();
  await page.getByRole('button', { name: '添加参数' }).click();
  await field('参数名').click();
  // The first name comes from both the parameter list and the saved setting, the second from the
  // setting alone; duplicates merge, leaving two.
  await expect.poll(offered).toEqual(['大区', '年份']);
  await field('参数名').fill('大区');
  await field('值', true).fill('城市');
  // Antd puts a space between the two characters of a short Chinese button label, hence the
  // optional one in the pattern.
  await page.getByRole('button', { name: /确\s?定/ }).click();
  await vi.waitUntil(() => onSubmit.mock.calls.length);
  expect(onSubmit.mock.calls[0]?.[0]).toMatchObject({
    ...{ linkType: 1, reportId: 9001, reportType: 3, reportName: '销售总览', version: 2, openType: 1 },
    params: [{ key: '大区', type: 1, value: '城市' }],
  });
});

test('reports can be narrowed to those that a colleague sees, who is known from others of his name', async () => {
  // The index serves as id and shifts the report: the first person sees 9001, the second 9002.
  const people = ['wangwei', 'wangwei2'].map((username, id) => ({
    id,
    username,
    name: '王伟',
    report_set: [9001 + id],
  }));
  const reports = [9001, 9002].map((id) => ({ id, name: `报表${id}`, version: 2, type: 3 }));
  await openDialog(
    {},
    {
      'GET /api/yqt/user/simple_list/': () => ({ data: people }),
      'GET /api/yqt/report/simplelist/': () => reports,
    },
  );
  // The shorter username is contained in the longer one, so only the full longer text singles out
  // the second person.
  await field('可见用户').fill('wangwei2');
  await page.getByText('王伟 (wangwei2)').click();
  await field('目标').click();
  // Report 9001 is gone because the second person's set lacks it. The form remains, since the
  // narrowing applies to reports only.
  await expect.poll(offered).toEqual(['报表9002', '差旅报销单']);
});

test('a form is a target with the version 1, and an outside address needs none', async () => {
  const { onSubmit, open } = await openDialog({ reportId: 9001, reportType: 3, reportName: '销售总览', version: 2 });
  await field('目标').fill('差旅');
  await page.getByText('差旅报销单').click();
  await page.getByRole('button', { name: /确\s?定/ }).click();
  await vi.waitUntil(() => onSubmit.mock.calls.length);
  // The link began with version 2 and the form's list entry has none, so the 1 shows that the old
  // version was replaced.
  expect(onSubmit.mock.calls[0]?.[0]).toMatchObject({ reportId: 701, reportType: 'form', version: 1 });
  // Opens the same mounted dialog again, so the spy already holds one call and the next submission
  // is its second.
  open({ linkType: 2, linkUrl: 'https://example.com', openType: 2 });
  await expect.element(page.getByRole('textbox', { name: '地址' })).toHaveValue('https://example.com');
  await page.getByRole('button', { name: /确\s?定/ }).click();
  await vi.waitUntil(() => onSubmit.mock.calls.length === 2);
  expect(onSubmit.mock.calls[1]?.[0]).toMatchObject({ linkType: 2, linkUrl: 'https://example.com', openType: 2 });
});
