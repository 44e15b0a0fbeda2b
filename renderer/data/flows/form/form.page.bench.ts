/*
 * Measures in a browser page how long the node form takes to open, to answer typing, to handle a
 * list of 1000 elements and to open its picker on a large sample. The field and list fixtures are
 * built once when the module loads, so the measurements don't pay for building them. One case is
 * compared with a baseline of plain inputs; the others report a figure of their own, either a
 * longest task or the time until something appears.
 */
import { createElement as h, type ReactNode, useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { page, userEvent } from 'vitest/browser';
import { bench, figure, longestTask } from '../../../../e2e/kit/bench';
import type { FieldSchema } from '../../../contracts/flow';
import { ThemeProvider } from '../../../shell/core/theme';
import { i18n, translationsReady } from '../../../shell/core/translations';
import { show } from '../../../shell/ui/testUi';
import { NodeForm } from './NodeForm';

// Texts have to be there before anything is drawn; otherwise the first measurement could include
// the wait for them.
await translationsReady;
await i18n.loadNamespaces('pages/flowForm');

const text = '第一张来自 {{12.data[0].大区}}';
const earlier = [{ id: 12, num: 1, title: '订单', sample: { data: [{ 大区: '华东' }] } }];
/**
 * Keys run from f0 to f199. No params are given, so setFormValue falls back to each default, the
 * text with the reference.
 */
const fields = Array.from(
  { length: 200 },
  (_, place): FieldSchema => ({ key: `f${place}`, type: 'str', default: text }),
);
const form = h(NodeForm, { nodeId: 1, fields, dynamicFields: [], earlier });
const Inputs = () => fields.map(({ key }) => h('label', { key }, key, h('input', { defaultValue: text })));

function draw(content: ReactNode): Root {
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  // Without flushSync, render would only schedule the work, and draw could return before the form
  // stood in the document.
  flushSync(() => root.render(h(ThemeProvider, null, content)));
  document.body.getBoundingClientRect(); // with its layout
  return root;
}
const remove = (root: Root) => {
  root.unmount();
  document.body.replaceChildren();
};

bench('a form of 200 texts with a reference opens', {
  run: () => draw(form),
  baseline: () => draw(h(Inputs)),
  after: remove,
  goal: 'at most 3 times the time of 200 plain inputs with labels',
});

figure('a key in one of 200 texts', {
  async measure() {
    show(form);
    await page.getByRole('textbox', { name: 'f3', exact: true }).click();
    return longestTask(() => userEvent.keyboard('abc'));
  },
  goal: 'no task above 50 ms',
});

const lines: FieldSchema = {
  key: 'lines',
  type: 'list',
  children: [
    { key: 'name', type: 'str' },
    { key: 'places', type: 'list', children: [{ key: 'place', type: 'str' }] },
  ],
};
const elements = Array.from({ length: 1000 }, (_, place) => ({ name: `n${place}`, places: [{ place: 'a' }] }));
const list = h(NodeForm, { nodeId: 1, fields: [lines], dynamicFields: [], params: { lines: elements }, earlier });

const settings = () => page.getByRole('button', { name: '设置' }).first().click();
const add = () => page.getByRole('button', { name: '+ 添加配置项' }).click();
const pause = () => new Promise((resolve) => setTimeout(resolve, 500));

// Each act has been done before: the very first time its code is still being compiled, whatever the list holds.
figure('a list of 1000 elements opens', {
  async measure() {
    remove(draw(list));
    // Set when the component renders, so that the list can be mounted inside the measured span on
    // a page that is already drawn.
    let open = () => {};
    show(
      h(() => {
        const [isOpen, setOpen] = useState(false);
        open = () => setOpen(true);
        return isOpen && list;
      }),
    );
    await pause(); // the page with its theme stands
    return longestTask(async () => {
      open();
      await pause();
    });
  },
  goal: 'no task above 50 ms',
});

for (const [name, act] of [
  ['takes a new element', add],
  ['opens an element beside its tree', settings],
] as const) {
  figure(`a list of 1000 elements ${name}`, {
    async measure() {
      show(list);
      await act();
      await userEvent.keyboard('{Escape}');
      await pause();
      return longestTask(async () => {
        await act();
        await pause();
      });
    },
    goal: 'no task above 50 ms',
  });
}

figure('the picker opens on a sample of 10 MB', {
  async measure() {
    const row = (id: number) => ({ id, name: 'x'.repeat(100), tags: ['a', 'b'] });
    // The names alone come to 80,000 × 100 = 8 million characters.
    const sample = { data: Array.from({ length: 80_000 }, (_, id) => row(id)) };
    show(
      h(NodeForm, { nodeId: 1, fields: fields.slice(0, 1), dynamicFields: [], earlier: [{ ...earlier[0]!, sample }] }),
    );
    const field = page.getByRole('textbox', { name: 'f0', exact: true });
    // A trial click waits until the field can be clicked but doesn't click it, so this wait stays
    // outside the measured time.
    await field.click({ trial: true });
    const start = performance.now();
    (field.element() as HTMLElement).focus();
    // Looks once per frame, so the result can be about a frame too long.
    while (!document.querySelector('.yqt-picker-row')) await new Promise(requestAnimationFrame);
    return `${Math.round(performance.now() - start)} ms`;
  },
  goal: 'at most 100 ms',
});
