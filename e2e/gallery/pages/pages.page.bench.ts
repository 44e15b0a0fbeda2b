/*
 * Measures the longest task while a user works with big pages: a tree of 5000 forms and a table of
 * 5000 rows. Each figure first brings its page to a ready state and then hands only the action to
 * longestTask, so the cost of the first render is left out.
 */
import { createElement, type ReactNode } from 'react';
import { page, userEvent } from 'vitest/browser';
import { showRoutes } from '../../../renderer/shell/ui/testUi';
import { figure, longestTask } from '../../kit/bench';
import { FormsPage } from './FormsPage';
import { createFormStore } from './formStore';
import { RulesPage } from './RulesPage';

const GOAL = 'no task above 50 ms';

function open(element: ReactNode): void {
  showRoutes([{ path: '*', element: createElement('div', { style: { height: 600 } }, element) }]);
}

/**
 * 5000 forms make 295 folders. Opening 部门 3 is part of the preparation, since the steps below look
 * for 申请单 3-5, which lies in it.
 */
async function openForms(): Promise<void> {
  open(createElement(FormsPage, { store: createFormStore(5000) }));
  await page.getByRole('button', { name: '部门 3', exact: true }).click();
}

/**
 * The first step finds its target by position, the third switcher in the tree, so it depends on
 * the order of the folders.
 */
const steps: [string, () => unknown][] = [
  ['a folder opens', () => document.querySelectorAll<HTMLElement>('.ant-tree-switcher')[2]?.click()],
  ['an entry is selected', () => page.getByRole('button', { name: '申请单 3-5', exact: true }).click()],
  ['its filter takes a key', () => userEvent.type(page.getByPlaceholder('搜索表单'), '7')],
];
for (const [name, act] of steps) {
  figure(`a tree of 5000 entries: ${name}`, {
    async measure() {
      await openForms();
      return longestTask(act);
    },
    goal: GOAL,
  });
}

figure('a list of 5000 rows scrolls', {
  async measure() {
    open(createElement(RulesPage, { size: 5000, pageSize: 5000 }));
    // A trial click waits until the row can be clicked but does not click it, so no dialog opens
    // and scrolling starts on a drawn list.
    await page.getByText('规则 3', { exact: true }).click({ trial: true });
    const list = document.querySelector('.yqt-grid')!;
    return longestTask(async () => {
      // Moves 900 pixels at a time, 67 steps up to 59,400, and waits for a frame after each so
      // that the list can draw in between.
      for (let top = 0; top < 60_000; top += 900) {
        list.scrollTop = top;
        await new Promise(requestAnimationFrame);
      }
    });
  },
  goal: GOAL,
});
