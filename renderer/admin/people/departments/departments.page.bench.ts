/*
 * Measures the department page with 2000 departments, once while the tree is opened and scrolled
 * and once while a row is dragged. Each measurement opens the page first and only then hands the
 * step to longestTask, so loading stays outside the figure.
 */
import { createElement } from 'react';
import { page } from 'vitest/browser';
import { figure, longestTask } from '../../../../e2e/kit/bench';
import { refreshPermissionSummary } from '../../../shell/core/permissionSummary';
import { fakeServer, show } from '../../../shell/ui/testUi';
import DeptManagement from '.';

/**
 * The ids start at 1: departments 1 to 10 have no parent, 11 to 110 lie below those, and the rest
 * below 11 to 110. Place 110, for example, is department 111 with parent 11 + 10 = 21.
 */
const COUNT = 2000;
/** Three levels: ten divisions of ten departments, and all others below those. */
const departments = Array.from({ length: COUNT }, (_, id) => ({
  id: id + 1,
  name: `部门 ${id + 1}`,
  parent: id < 10 ? null : id < 110 ? 1 + (id % 10) : 11 + (id % 100),
}));

async function openPage(): Promise<void> {
  fakeServer({
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: ['m_dept', 'f_dept_sort'] }),
    'GET /api/yqt/department/manageable/': () => departments,
  });
  // Needs the fake server to be in place and has to finish before the page is shown, since the
  // page allows dragging only with f_dept_sort.
  await refreshPermissionSummary();
  show(createElement(DeptManagement));
  await page.getByText('部门 1', { exact: true }).first().click();
  await new Promise((resolve) => setTimeout(resolve, 500));
}

const frame = () => new Promise(requestAnimationFrame);
const rows = () => [...document.querySelectorAll<HTMLElement>('.yqt-common-tree .ant-tree-treenode')];
const list = () => document.querySelector('.yqt-common-tree .ant-tree-list-holder')!;

async function openAll(): Promise<void> {
  // The list draws only the rows near the visible part, so it is scrolled in steps of 300 pixels
  // and the rows are looked up again at each step.
  for (let top = 0; top < 60_000; top += 300) {
    for (const row of rows()) {
      const switcher = row.querySelector<HTMLElement>('.ant-tree-switcher_close');
      switcher?.click();
      // Lets the opened children be drawn before the next click.
      if (switcher) await frame();
    }
    list().scrollTop = top;
    await frame();
  }
}

async function drag(): Promise<void> {
  // One object serves all events, as in a real drag, so what dragstart stores is there at the
  // drop.
  const data = new DataTransfer();
  const tell = (row: HTMLElement, type: string) =>
    row
      .querySelector('.ant-tree-node-content-wrapper')
      ?.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer: data }));
  const [first, ...others] = rows().slice(2);
  if (!first) throw new Error('The tree is empty');
  tell(first, 'dragstart');
  for (const row of others) {
    tell(row, 'dragenter');
    tell(row, 'dragover');
    await frame();
  }
  // With no other row the first is dropped on itself.
  tell(others.at(-1) ?? first, 'drop');
  await frame();
}

const steps: [string, () => unknown][] = [
  ['opened and scrolled', openAll],
  ['a department is dragged', drag],
];
for (const [name, act] of steps) {
  figure(`${COUNT} departments: ${name}`, {
    async measure() {
      await openPage();
      return longestTask(act);
    },
    goal: 'no task above 50 ms',
  });
}
