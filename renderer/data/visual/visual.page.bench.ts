/*
 * Measures how long the visual table page takes to handle a letter typed into one of its 100
 * steps. `typeLetters` mounts the whole page on a stubbed `fetch`, waits for it to settle and
 * times 25 letters; `figure` reports the median next to the first.
 */
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { vi } from 'vitest';
import { figure } from '../../../e2e/kit/bench';
import type { VisualNode } from '../../contracts/data';
import { ThemeProvider } from '../../shell/core/theme';
import { i18n, translationsReady } from '../../shell/core/translations';
import { ContextHolderProvier } from '../../shell/ui/feedback/ContextHolderProvier';
import VisualDataTablePage from './index';

const columns = ['大区', '金额'].map((name) => ({ o_name: name, name, data_type: 3, valid: true }));
/**
 * Each step adds a column of its own, 列0 to 列99, so the fields grow along the list. The separator
 * `x` is what the field to type in is found by.
 */
const nodes = Array.from({ length: 100 }, (_, place): VisualNode => {
  const config = { field: '大区', separator: 'x', into: 'columns', output_names: [`列${place}`] };
  return { id: `step-${place}`, type: 'split', name: '', note: '', group_id: null, config };
});
const table = { id: 1, name: '长表', type: 13, columns, processing_source: 2, visual_config: { nodes, groups: [] } };

/** The time from a letter to the painted page. */
async function typeLetters(): Promise<number[]> {
  await translationsReady;
  await i18n.loadNamespaces([
    'pages/visualTable',
    'components/sortable',
    'components/data',
    'common',
    'pages/dataAsset',
  ]);
  // Addresses with `preview` get an empty answer; all others get the same table, which thus also
  // stands in as its own source.
  vi.stubGlobal('fetch', async (address: string) => {
    const body = String(address).includes('preview') ? { columns, data: [], schemas: {} } : table;
    return new Response(JSON.stringify(body), { headers: { 'content-type': 'application/json' } });
  });
  const box = document.body.appendChild(document.createElement('div'));
  box.style.cssText = 'width:1200px;height:800px';
  const root = createRoot(box);
  const router = createMemoryRouter([{ path: '/:id', element: createElement(VisualDataTablePage) }], {
    initialEntries: ['/1'],
  });
  const page = createElement(ContextHolderProvier, null, createElement(RouterProvider, { router }));
  root.render(createElement(ThemeProvider, null, page));
  const field = () => [...box.querySelectorAll('input')].find(({ value }) => value === 'x' || value.startsWith('x'));
  while (!field()) await new Promise(requestAnimationFrame);
  // Work that follows the first drawing, such as the preview, should not fall into the times.
  await new Promise((resolve) => setTimeout(resolve, 500));
  const input = field()!;
  const times: number[] = [];
  for (let turn = 0; turn < 25; turn++) {
    await new Promise(requestAnimationFrame);
    const start = performance.now();
    // React shadows `value` on the input itself to track it. Setting it through the prototype goes
    // past that, so the event counts as a real change.
    const { set } = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!;
    set!.call(input, `x${turn}`);
    input.dispatchEvent(new Event('input', { bubbles: true }));
    box.getBoundingClientRect(); // with its layout
    times.push(performance.now() - start);
  }
  root.unmount();
  box.remove();
  return times;
}

figure('a letter in a step of a table with 100 steps', {
  async measure() {
    const [first = 0, ...others] = await typeLetters();
    // 24 times remain without the first, so index 12 is the upper of the two middle ones.
    const median = others.sort((one, other) => one - other)[12]!;
    return `${median.toFixed(1)} ms, the first one ${first.toFixed(1)} ms`;
  },
  goal: 'within 16 ms',
});
