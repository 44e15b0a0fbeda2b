/*
 * Times three things in a browser page: opening a form of 300 fields, typing one letter into it,
 * and changing a price in a table of 200 rows. The first two are set against a plain antd form
 * with the same mix of controls. The top-level code runs in order: the translations are awaited,
 * one form is opened and closed beforehand, and then the benches are declared. The typing benches
 * share `inputs`, which keeps one mounted form per key, and `count`, which makes successive texts
 * differ.
 */
import { DatePicker, Form, Input, Select } from 'antd';
import { createElement as h, type ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { bench } from '../../../e2e/kit/bench';
import type { FormField, FormSchema } from '../../contracts/form';
import { translationsReady } from '../../shell/core/translations';
import { FormRender } from './FormRender';
import { createFormInstance } from './formInstance';

await translationsReady;

const options = ['甲', '乙', '丙'].map((value) => ({ value, label: value }));
const Day = ({ id }: { id?: string }) => h(DatePicker, { id, style: { width: '100%' } });
const kinds = ['input', 'select', 'day'];
/**
 * The place decides the kind by `place % 3`, here and in `plainForm`, so both forms get 100
 * inputs, 100 selects and 100 date pickers in the same order.
 */
const names = Array.from({ length: 300 }, (_, place) => `field${place}`);

const large: FormSchema = {
  type: 'object',
  column: 3,
  properties: Object.fromEntries(
    names.map((name, place): [string, FormField] => [
      name,
      { type: 'string', title: name, widget: kinds[place % 3], ...(place % 3 === 1 && { props: { options } }) },
    ]),
  ),
};

function open(element: ReactNode): Root {
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  // `flushSync` has React commit before `open` returns. A bare `render` would just schedule the
  // work, and the time would miss it.
  flushSync(() => root.render(element));
  return root;
}

const close = (root: Root) => {
  root.unmount();
  // Empties the whole body, so a box that `inputOf` has mounted would go as well.
  document.body.replaceChildren();
};

const controls = [() => h(Input), () => h(Select, { options }), () => h(Day)];
const plainForm = () =>
  h(
    Form,
    { layout: 'vertical' },
    names.map((name, place) => h(Form.Item, { key: name, name, label: name }, controls[place % 3]!())),
  );
const ownForm = (schema: FormSchema) =>
  h(FormRender, { form: createFormInstance(), schema, widgets: { day: Day as never } });

// The texts are there before anything is measured.
const first = open(ownForm(large));
await new Promise((resolve) => setTimeout(resolve, 500));
close(first);

bench('a form of 300 fields opens', {
  run: () => open(ownForm(large)),
  baseline: () => open(plainForm()),
  after: close,
  rounds: 7,
  goal: "at most 1.3 times what the library's form alone needs",
});

/** Types a letter and waits until everything that follows from it is drawn. */
function typeInto(input: HTMLInputElement, text: string): void {
  // React puts its own `value` property on an input that it controls. Setting through that one
  // would make the text look known already, and the input event would be ignored.
  const { set } = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!;
  flushSync(() => {
    set!.call(input, text);
    input.dispatchEvent(new Event('input', { bubbles: true }));
  });
  // Reading a rectangle forces style and layout to be computed now, so they count in the time.
  document.body.getBoundingClientRect();
}

let count = 0;
const inputs = new Map<string, HTMLInputElement>();
async function inputOf(key: string, element: () => ReactNode, place = 0): Promise<HTMLInputElement> {
  // The first call for a key mounts the form and waits; later calls return the same input and
  // ignore `element` and `place`.
  if (!inputs.has(key)) {
    const box = document.createElement('div');
    document.body.append(box);
    createRoot(box).render(element());
    await new Promise((resolve) => setTimeout(resolve, 1500));
    inputs.set(
      key,
      box.querySelectorAll<HTMLInputElement>('input[type=text], .ant-input, .ant-input-number-input')[place]!,
    );
  }
  return inputs.get(key)!;
}

bench('one letter in 300 fields', {
  run: async () => typeInto(await inputOf('own', () => ownForm(large)), `text ${count++}`),
  baseline: async () => typeInto(await inputOf('plain', plainForm), `text ${count++}`),
  goal: "at most 1.2 times what the library's form alone needs",
});

const number = (title: string, more: Partial<FormField> = {}): FormField => ({ type: 'number', title, ...more });
const formula = (text: string, ...sources: string[]): Partial<FormField> => ({
  readOnly: true,
  reactions: {
    dependencies: sources.map((name) => ({ source: `rows[].${name}`, property: 'value', name })),
    fulfill: { state: { value: `{{ ${text} }}` } },
  },
});
/**
 * One price sets off a chain: with a price of 10 and a count of 2, `amount` is 20, `tax` is 1.2
 * and `all` is 21.2.
 */
const table: FormSchema = {
  type: 'object',
  properties: {
    rows: {
      type: 'array',
      widget: 'tableList',
      default: Array.from({ length: 200 }, (_, place) => ({ price: place, count: 2 })),
      items: {
        type: 'object',
        properties: {
          price: number('单价'),
          count: number('数量'),
          amount: number('金额', formula('$deps.price * $deps.count', 'price', 'count')),
          tax: number('税额', formula('$fn.ROUND($deps.amount * 0.06, 2)', 'amount')),
          all: number('含税', formula('$deps.amount + $deps.tax', 'amount', 'tax')),
        },
      },
    },
  },
};

bench('a price in a table of 200 rows with three formulas', {
  run: async () => typeInto(await inputOf('table', () => ownForm(table)), String(count++)),
  goal: 'shows in the next frame but one (33 ms)',
});
