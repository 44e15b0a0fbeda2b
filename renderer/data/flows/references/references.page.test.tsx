/*
 * Drives two reference texts inside a real form with keyboard, clipboard, focus and drop events.
 * After each action the tests compare two things: the string that the form reports through
 * onChange, and the chips drawn in the box. The form keeps getting the initial values as its
 * params, so it has to hold by itself what was typed. Checks poll where the page may still be
 * catching up with an event.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { NodeForm } from '../form/NodeForm';
import type { StepOutput } from '../form/types';

/**
 * The chips show "3.订单", from num and title, while the stored text begins with the id:
 * "{{12.no}}". The list has two elements, so the name in it can be meant as "[*]", "[0]" or "[1]".
 */
const order = { id: 12, num: 3, title: '订单', sample: { no: 'A1', items: [{ name: 'x' }, { name: 'y' }] } };

/** Two texts, with their latest values. */
function showTexts(values: { a?: string; b?: string } = {}, earlier: StepOutput[] = [order]) {
  fakeServer({});
  // Both keys start as texts, so a field that was never changed can be compared too; each change
  // is then merged into this same object.
  const typed = { a: '', b: '', ...values };
  const fields = ['a', 'b'].map((key) => ({ key, label: key, type: 'str' }));
  const form = (known: StepOutput[]) => (
    <NodeForm
      nodeId={1}
      fields={fields}
      dynamicFields={[]}
      params={values}
      earlier={known}
      onChange={(next) => Object.assign(typed, next)}
    />
  );
  show(form(earlier));
  return typed;
}
/**
 * Without exact, a name matches as a part of longer ones, and "a" would find other boxes.
 */
const text = (name: string) => page.getByRole('textbox', { name, exact: true });
const chips = (name: string) =>
  [...text(name).element().querySelectorAll('.yqt-reference')].map((chip) => chip.textContent);

test('typed and pasted references become pieces that go as a whole, and come back with undo', async () => {
  const typed = showTexts({ a: '共 {{12.no}}' });
  await expect.poll(() => chips('a')).toEqual(['3.订单 · no']);
  await text('a').click();
  // A doubled opening brace or bracket types a single one, so this enters "，{{12.items[0].name}}".
  await userEvent.keyboard('{End}，{{{{12.items[[0].name}}');
  await expect.poll(() => chips('a')).toEqual(['3.订单 · no', '3.订单 · items[0].name']);
  expect(typed.a).toBe('共 {{12.no}}，{{12.items[0].name}}');

  await userEvent.keyboard('{Backspace}');
  await expect.poll(() => typed.a).toBe('共 {{12.no}}，');
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.poll(() => typed.a).toBe('共 {{12.no}}，{{12.items[0].name}}');

  await userEvent.keyboard('{Home}{ArrowRight}{ArrowRight}{ArrowRight}!'); // two characters, one reference
  await expect.poll(() => typed.a).toBe('共 {{12.no}}!，{{12.items[0].name}}');

  // Cutting puts the stored text on the clipboard, not the chip labels; that is why the paste into
  // the other field can turn it into references again.
  await userEvent.keyboard('{Control>}ax{/Control}');
  await expect.poll(() => typed.a).toBe('');
  await text('b').click();
  await userEvent.keyboard('{Control>}v{/Control}');
  await expect.poll(() => typed.b).toBe('共 {{12.no}}!，{{12.items[0].name}}');
  expect(chips('b')).toHaveLength(2);

  await userEvent.click(text('b').element().querySelector('.yqt-reference')!); // the cursor goes behind it
  await userEvent.keyboard('?');
  await expect.poll(() => typed.b).toBe('共 {{12.no}}?!，{{12.items[0].name}}');
});

test('a template with hundreds of references is pasted at once, and taken back at once', async () => {
  const typed = showTexts({ a: 'ab' });
  await text('a').click();
  await userEvent.keyboard('{End}{ArrowLeft}');
  // Three references on each of 100 lines make 300 chips. Replacing them takes more normalizing
  // steps than Slate allows by default, which is why the editor overrides shouldNormalize.
  const template = '{{12.no}}，{{12.items}}{{12.no}}\n'.repeat(100);
  const data = new DataTransfer();
  data.setData('text/plain', template);
  text('a')
    .element()
    .dispatchEvent(new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true }));
  await expect.poll(() => typed.a).toBe(`a${template}b`);
  expect(chips('a')).toHaveLength(300);
  await userEvent.keyboard('!');
  await expect.poll(() => typed.a).toBe(`a${template}!b`);
  // The first undo takes back the "!", the second the whole paste: its 300 replacements must share
  // one history step with the inserted text.
  await userEvent.keyboard('{Control>}zz{/Control}');
  await expect.poll(() => typed.a).toBe('ab');
});

test('the picker leaves the focus in the text until the user goes there', async () => {
  const typed = showTexts({ a: 'ab' });
  await expect.element(text('a')).toBeVisible();
  // Focus without a mouse press puts the cursor at the end of the text, so the "c" typed below
  // gives "abc".
  (text('a').element() as HTMLElement).focus();
  await expect.element(page.getByRole('option', { name: 'items' })).toBeVisible();
  await userEvent.keyboard('c');
  expect(typed.a).toBe('abc');
  await userEvent.keyboard('{Alt>}{ArrowDown}{/Alt}');
  await expect.element(page.getByRole('textbox', { name: '搜索字段' })).toHaveFocus();
  await userEvent.keyboard('name{Enter}');
  await userEvent.keyboard('{ArrowDown}{Enter}'); // "[*]", then the first element
  await expect.poll(() => typed.a).toBe('abc{{12.items[0].name}}');
  await userEvent.keyboard('d');
  await expect.poll(() => typed.a).toBe('abc{{12.items[0].name}}d');
  // The body is made tall enough for the click at y 700 to land on it, outside the form.
  document.body.style.height = '800px';
  await userEvent.click(document.body, { position: { x: 900, y: 700 } });
  await expect.poll(() => page.getByRole('option').elements().length).toBe(0);
});

test('a text far down stays in view when it gets the focus', async () => {
  showTexts();
  await expect.element(text('b')).toBeVisible();
  (text('b').element().closest('.yqt-flow-form') as HTMLElement).style.paddingTop = '3000px';
  text('b').element().scrollIntoView({ block: 'center' });
  const place = window.scrollY;
  // Makes sure that the page really is scrolled; at 0 the comparison at the end would prove
  // little.
  expect(place).toBeGreaterThan(1000);
  await text('b').click();
  await expect.element(page.getByRole('option', { name: 'items' })).toBeVisible();
  expect(window.scrollY).toBe(place);
});

test('a reference to a step that is gone says so and stays as it was stored', async () => {
  // The spaces inside the first reference matter: a change in the other field must not rewrite it
  // as "{{99.x}}".
  const typed = showTexts({ a: '{{ 99.x }} {{12.no}}' });
  await expect.poll(() => chips('a')).toEqual(['失效：99.x', '3.订单 · no']);
  await text('b').click();
  await userEvent.keyboard('x');
  expect(typed.a).toBe('{{ 99.x }} {{12.no}}');
});

test('a text that is dropped lands where it is dropped', async () => {
  const typed = showTexts({ a: '{{12.no}}' });
  await expect.poll(() => chips('a')).toHaveLength(1);
  const box = text('a').element();
  const data = new DataTransfer();
  data.setData('text/plain', '前{{12.items}}');
  const { left, top } = box.getBoundingClientRect();
  // Offset 0 in the box itself means before its first child, which is place 0 in the stored text,
  // so the result doesn't depend on fonts or layout.
  vi.spyOn(document, 'caretPositionFromPoint').mockReturnValue({
    offsetNode: box,
    offset: 0,
  } as unknown as CaretPosition);
  box.dispatchEvent(new DragEvent('drop', { dataTransfer: data, bubbles: true, clientX: left, clientY: top }));
  await expect.poll(() => typed.a).toBe('前{{12.items}}{{12.no}}');
});

test('without earlier steps a reference is text', async () => {
  const typed = showTexts({ a: '{{12.no}}' }, []);
  await text('a').click();
  await userEvent.keyboard('{End}!');
  await expect.poll(() => typed.a).toBe('{{12.no}}!');
  expect(chips('a')).toEqual([]);
});
