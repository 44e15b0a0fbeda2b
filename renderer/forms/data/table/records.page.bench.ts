/*
 * Measures in a real browser how long the table takes to appear once its records are answered, and
 * how long one step of scrolling blocks the page. A stub for fetch serves one big form from
 * memory, so no network time counts. openTable sets up the window, the texts and the stub,
 * renders, and waits for the first row. Its caller must hand the result to close, or the old table
 * stays on the page beside the next one.
 */
import { createElement } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { vi } from 'vitest';
import { page } from 'vitest/browser';
import { figure } from '../../../../e2e/kit/bench';
import type { FormField, FormSchema } from '../../../contracts/form';
import { ThemeProvider } from '../../../shell/core/theme';
import { i18n, translationsReady } from '../../../shell/core/translations';
import { RenderTable } from './RenderTable';

const columns = (count: number, name: string): Record<string, FormField> =>
  Object.fromEntries(
    Array.from({ length: count }, (_, place) => [name + place, { type: 'string', title: name + place }]),
  );
/**
 * 30 plain fields and a list with 10 make 40 columns; 5 items in each of 100 records make 500
 * rows.
 */
const config: FormSchema = {
  type: 'object',
  properties: {
    ...columns(30, '字段'),
    items: { type: 'array', title: '明细', items: { type: 'object', properties: columns(10, '列') } },
  },
};
const valuesOf = (properties: object) => Object.fromEntries(Object.keys(properties).map((key) => [key, `${key} 的值`]));
const items = Array.from({ length: 5 }, () => valuesOf(columns(10, '列')));
const results = Array.from({ length: 100 }, (_, id) => ({
  ...{ id: id + 1, form_id: 1, create_time: '2026-05-06 08:00:00', update_time: '2026-05-06 08:00:00' },
  data: { ...valuesOf(columns(30, '字段')), items },
}));

let answeredAt = 0;
/**
 * The first pattern that fits the path without its query wins, and an address that fits none gets
 * an empty object. The $ keeps /form/1/data/ from being taken for the form itself.
 */
const answers: [RegExp, () => unknown][] = [
  [/\/form\/1\/$/, () => ({ id: 1, name: '大表', config })],
  [/field_permissions/, () => ({})],
  [/_config/, () => null],
  [/\/data\//, () => ({ results, count: 100 })],
];

const frame = () => new Promise(requestAnimationFrame);

async function openTable(): Promise<{ box: HTMLElement; root: Root; shownAfter: number }> {
  await page.viewport(1280, 800); // a narrow window shows cards
  await translationsReady;
  await i18n.loadNamespaces(['common', 'pages/formRecords', 'components/formRender']);
  vi.stubGlobal('fetch', async (request: Request | string) => {
    const address = typeof request === 'string' ? request : request.url;
    const body = answers.find(([path]) => path.test(address.split('?')[0]!))?.[1]() ?? {};
    const response = new Response(JSON.stringify(body), { headers: { 'content-type': 'application/json' } });
    // Noted after the body is written as JSON, so that work isn't measured. If the records are
    // asked for twice, the later answer counts.
    if (/\/data\//.test(address)) answeredAt = performance.now();
    return response;
  });
  const box = document.body.appendChild(document.createElement('div'));
  box.style.cssText = 'width:1200px;height:800px';
  const root = createRoot(box);
  root.render(createElement(ThemeProvider, null, createElement(RenderTable, { form_id: 1 })));
  while (!box.querySelector('tbody tr[data-row-key]')) await frame();
  // Asking for a size makes the browser finish the layout now, so its cost is part of the time.
  box.getBoundingClientRect();
  return { box, root, shownAfter: performance.now() - answeredAt };
}

const close = ({ box, root }: { box: HTMLElement; root: Root }) => {
  root.unmount();
  box.remove();
};

figure('100 records with 40 columns and 500 rows: from the answer to the table', {
  async measure() {
    close(await openTable()); // brings the code and its styles
    const table = await openTable();
    close(table);
    return `${Math.round(table.shownAfter)} ms`;
  },
  goal: 'at most 200 ms',
});

figure('the same table: the longest of 60 steps of the wheel', {
  async measure() {
    const table = await openTable();
    const grid = table.box.querySelector('.yqt-grid')!;
    const times: number[] = [];
    for (let step = 1; step <= 60; step++) {
      await frame();
      const start = performance.now();
      grid.scrollTop = step * 300;
      // The browser sends its own scroll event only later; this one runs the listeners within the
      // measured time.
      grid.dispatchEvent(new Event('scroll'));
      table.box.getBoundingClientRect();
      times.push(performance.now() - start);
    }
    close(table);
    // Of 60 times sorted upwards, place 30 is the upper one of the two in the middle.
    return `${Math.round(Math.max(...times))} ms, ${Math.round(times.sort((a, b) => a - b)[30]!)} ms in the middle`;
  },
  goal: 'at most 50 ms',
});
