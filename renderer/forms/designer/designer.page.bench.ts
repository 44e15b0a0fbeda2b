/*
 * Measures how fast the designer is with a form of 300 fields: opening it, typing a title,
 * selecting a field and dragging one. Opening is set against `FormRender` with the same schema.
 * The other three share one designer, which `show` opens when it is first needed and the drag
 * closes at its end, so their order matters.
 */
import { createElement as h, type ReactNode, type RefObject } from 'react';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { bench, figure } from '../../../e2e/kit/bench';
import type { FormField, FormSchema } from '../../contracts/form';
import { translationsReady } from '../../shell/core/translations';
import { FormRender } from '../render/FormRender';
import { createFormInstance } from '../render/formInstance';
import { Canvas } from './canvas/Canvas';
import { DragArea } from './canvas/DragArea';
import { SettingsPanel } from './settings/SettingsPanel';
import { BuilderContext, createDesignerStore } from './store';

await translationsReady;

const kinds: Partial<FormField>[] = [
  { type: 'string', widget: 'input' },
  { type: 'string', widget: 'select', enum: ['甲', '乙', '丙'] },
  { type: 'string', widget: 'date', format: 'date' },
];
/**
 * The three kinds take turns, which makes 100 fields of each.
 */
const schema: FormSchema = {
  type: 'object',
  column: 3,
  properties: Object.fromEntries(
    Array.from({ length: 300 }, (_, place) => [`field${place}`, { ...kinds[place % 3], title: `字段 ${place}` }]),
  ),
};

function open(element: ReactNode): Root {
  const box = document.body.appendChild(document.createElement('div'));
  box.style.height = '700px';
  const root = createRoot(box);
  // Without `flushSync` React could render after `open` has returned, and the time measured would
  // miss it.
  flushSync(() => root.render(element));
  return root;
}
const close = (root: Root) => {
  root.unmount();
  document.body.replaceChildren();
};

/**
 * Each call makes a store of its own, so what is done in one designer doesn't reach the next.
 */
function designer() {
  const store = createDesignerStore({ schema });
  const canvas: RefObject<HTMLDivElement | null> = { current: null };
  const area = h(DragArea, { canvas, children: [h(Canvas, { key: 1, ref: canvas }), h(SettingsPanel, { key: 2 })] });
  return { store, element: h(BuilderContext, { value: store }, area) };
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
// The texts are there before anything is measured.
for (const element of [designer().element, h(FormRender, { form: createFormInstance(), schema })]) {
  const first = open(element);
  await pause(500);
  close(first);
}

bench('the designer opens a form of 300 fields', {
  run: () => open(designer().element),
  baseline: () => open(h(FormRender, { form: createFormInstance(), schema })),
  after: close,
  rounds: 7,
  goal: 'at most 1.3 times what the form itself needs',
});

const typing = designer();
let root: Root | undefined;
let letters = 0;
const show = () => {
  root ??= open(typing.element);
  return typing.store.getState();
};

bench('a letter is typed into the title of one of 300 fields', {
  run() {
    const { updateElementProps } = show();
    // A new number makes a new title each time; the same one again might leave nothing to draw.
    letters += 1;
    flushSync(() => updateElementProps(['field7'], { title: `标题 ${letters}` }, { isTyping: true }));
  },
  goal: 'at most 16 ms, one frame',
});

bench('another one of 300 fields is selected', {
  run() {
    const { setSelectedPath } = show();
    letters += 1;
    // Goes round among the first 30 fields. The counter grows by one per call, so two selections
    // in a row never hit the same field.
    flushSync(() => setSelectedPath([`field${letters % 30}`]));
  },
  goal: 'at most 16 ms, one frame',
});

figure('the longest pause while one of 300 fields follows the pointer', {
  async measure() {
    show();
    await pause(500); // what the selections before have left to draw
    const slot = document.querySelector<HTMLElement>('.sb-sortable-slot')!;
    const { left, top } = slot.getBoundingClientRect();
    let longest = 0;
    // Sends one event and waits for the next frame. During a drag `DragArea` asks for its own
    // frame while the event is dispatched, so its work comes before this callback and is counted
    // in the time.
    const send = async (type: string, target: EventTarget, x: number, y: number) => {
      const event = { bubbles: true, cancelable: true, isPrimary: true, button: 0, clientX: x, clientY: y };
      const start = performance.now();
      target.dispatchEvent(new PointerEvent(type, event));
      await new Promise((resolve) => requestAnimationFrame(() => queueMicrotask(() => resolve(undefined))));
      longest = Math.max(longest, performance.now() - start);
    };
    await send('pointerdown', slot, left + 20, top + 20);
    // The first move stays at the press point. The second is 8 and 6 pixels away, a distance of
    // 10, which passes the 6 that the pointer sensor asks for and starts the drag.
    for (let step = 0; step < 60; step += 1)
      await send('pointermove', document, left + 20 + step * 8, top + 20 + step * 6);
    await send('pointerup', document, left + 500, top + 380);
    if (root) close(root);
    // Makes `show` open the page anew the next time, with the same store and so with the field
    // where it was dropped.
    root = undefined;
    return `${Math.round(longest)} ms`;
  },
  goal: 'at most 50 ms',
});
