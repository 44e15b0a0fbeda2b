/*
 * Measures the import editor in a real browser against a fake server: a SQL preview, the opening
 * of a wide mapping, and typing into it. Each figure opens the editor afresh, but the task and the
 * preview rows are shared objects that some figures change.
 */
import { createElement } from 'react';
import { page, userEvent } from 'vitest/browser';
import { figure } from '../../../e2e/kit/bench';
import type { EtlTaskRecord } from '../../contracts/jobs';
import { fakeServer, showRoutes } from '../../shell/ui/testUi';
import EtlTaskDetail from './imports/editor';

const columns = Array.from({ length: 1000 }, (_, place) => ({
  o_name: `字段 ${place}`,
  name: `column_${place}`,
  data_type: 3 as const,
  produce_type: 1,
}));
const task: EtlTaskRecord = {
  id: 7,
  name: '宽表',
  type: 1,
  refresh_type: 2,
  data_source: 1,
  etl_db: 1,
  sql_model: { sql: 'select 1', params: [], tested: true },
  columns,
  sheet_type: 0,
  sheet_name: 'dw_wide',
  update_type: 0,
};
const rows = Array.from({ length: 100 }, (_, row) =>
  Array.from({ length: 30 }, (_cell, place) => `值 ${row} ${place}`),
);

/**
 * Set as the fake server answers, so the first figure leaves out the click and the way to the
 * server.
 */
let repliedAt = 0;
async function openEditor(): Promise<void> {
  fakeServer({
    'GET /api/yqt/etl_task/7/': () => task,
    'GET /api/yqt/datasource/simplelist/': () => [{ id: 1, name: '业务库' }],
    'GET /api/yqt/etl_db/': () => [{ id: 1, name: '仓库' }],
    'POST /api/yqt/etl_task/sqltest/': () => {
      repliedAt = performance.now();
      return { sql: 'select 1', columns: columns.slice(0, 30), data: rows };
    },
  });
  showRoutes([{ path: '/etl/:id', element: createElement(EtlTaskDetail) }], { at: '/etl/7' });
  await page.getByRole('button', { name: '数据配置' }).click();
}

/** Settles when the text has been painted. */
async function painted(text: string): Promise<number> {
  // Looks once per frame and has no limit of its own: a text that never appears keeps the figure
  // waiting.
  while (!document.body.textContent?.includes(text)) await new Promise(requestAnimationFrame);
  // The text is found before the frame that holds it is painted, so one more frame has to pass.
  await new Promise(requestAnimationFrame);
  return performance.now();
}

figure('a SQL test, from the answer to the painted preview of 100 rows', {
  async measure() {
    await openEditor();
    await painted('值 0 0');
    const times: number[] = [];
    for (let turn = 0; turn < 7; turn++) {
      // Each turn needs a text of its own. With the same one, the preview of the turn before would
      // end the wait at once.
      rows[0]![0] = `轮 ${turn}`;
      await page.getByRole('button', { name: '测试 SQL' }).click();
      times.push((await painted(`轮 ${turn}`)) - repliedAt);
    }
    // The median of seven: index 3 after sorting, so a single slow turn doesn't decide.
    return `${times.sort((one, other) => one - other)[3]!.toFixed(0)} ms`;
  },
  goal: 'at most 50 ms',
});

figure('a mapping of 1,000 columns opens', {
  async measure() {
    task.sql_model = undefined; // a test would take over the columns of its answer
    await openEditor();
    // The element is looked up beforehand and clicked directly, which keeps the search for the
    // button out of the time.
    const step = page.getByRole('button', { name: '入仓设置' }).element() as HTMLElement;
    const start = performance.now();
    step.click();
    return `${((await painted('字段 5')) - start).toFixed(0)} ms`;
  },
  goal: 'at most 150 ms',
});

figure('the longest task while somebody types into a mapping of 1,000 columns', {
  async measure() {
    await openEditor();
    await page.getByRole('button', { name: '入仓设置' }).click();
    await painted('字段 5');
    await page.getByLabelText('目标字段 字段 3', { exact: true }).click();
    let longest = 0;
    const observer = new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) longest = Math.max(longest, duration);
    });
    // The browser reports tasks as long only from 50 ms on, so no entry means "below 50 ms" and
    // not zero.
    observer.observe({ type: 'longtask' });
    await userEvent.keyboard('abcdefghijklmnopqrst');
    // Entries are delivered some time after the task, and disconnecting at once could lose the
    // last ones.
    await new Promise((resolve) => setTimeout(resolve, 100));
    observer.disconnect();
    return longest ? `${longest.toFixed(0)} ms` : 'below 50 ms';
  },
  goal: 'at most 50 ms',
});
