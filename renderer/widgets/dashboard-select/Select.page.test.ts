/*
 * Drives the dashboard select in a real browser, by mouse, by keyboard and through its methods.
 * The tests look for the list in the whole document, since it does not hang inside the box, and so
 * they destroy what they build before the next test counts lists.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { Select } from './Select';

const items = [
  { name: 'All', value: '*' },
  { name: 'East', value: '3' },
  { name: 'West', value: 7 },
];
const lists = () => document.querySelectorAll<HTMLElement>('.lm-options-box');
const rowsOf = (list: HTMLElement) => list.querySelectorAll('li');

test('a click on an item chooses it; a press elsewhere closes the list', async () => {
  await expectNoLeaks(async () => {
    const select = new Select({ columnName: 'Region' }, items, null, 5);
    const change = vi.fn();
    select.on('change', change);
    document.body.append(select.el.el);
    await userEvent.click(select.el.el);
    const [list] = lists();
    // "All" is marked without any click, because the constructor chooses the first item.
    expect([...list!.querySelectorAll('.active')].map(({ textContent }) => textContent)).toEqual(['All']);
    await userEvent.hover(rowsOf(list!)[1]!);
    // Hovering adds a mark to the row under the pointer and leaves the chosen row its own.
    expect(list!.querySelectorAll('.active')).toHaveLength(2);
    await userEvent.click(rowsOf(list!)[2]!);
    expect(change).toHaveBeenCalledExactlyOnceWith(items[2]);
    expect([select.getValue(), select.inputEl.val(), list!.matches('.lm-hide')]).toEqual([7, 'West', true]);

    await userEvent.click(select.el.el);
    await userEvent.click(document.documentElement, { position: { x: 1, y: 1 } });
    expect(list!.matches('.lm-hide')).toBe(true);
    select.destroy();
  });
});

test('values are set by number or text, and shown as they are when no item has them', () => {
  const select = new Select({}, items);
  const shown = (value: unknown) => {
    select.setValue(value);
    return select.inputEl.val();
  };
  // The number 3 finds the item whose value is the text "3". "other" belongs to no item and is
  // shown itself, and null empties the box.
  expect([3, 7, 'other', null].map(shown)).toEqual(['East', 'West', 'other', '']);
  // The new format takes effect with the next `update`, which then passes over "All" and chooses
  // "East".
  select.setFormatConfig({ allShow: 1 });
  select.update(items);
  expect([select.getValue(), select.inputEl.val()]).toEqual(['3', 'East']);
  select.destroy();
});

test('in a canvas of half the size the list is as wide as the box on the screen', async () => {
  const canvas = document.createElement('div');
  canvas.style.cssText = 'transform: scale(0.5); transform-origin: 0 0';
  document.body.append(canvas);
  for (let redraw = 0; redraw < 50; redraw++) {
    const select = new Select({}, items);
    select.setStyle({ width: '240px', fontSize: '' });
    canvas.replaceChildren(select.el.el);
    if (redraw === 49) {
      await userEvent.click(select.el.el);
      // 240px at half scale are 120px on the screen, which is the width the list must have, since
      // it lies outside the scaled canvas.
      expect([select.getScalen(), lists()[0]!.offsetWidth]).toEqual([0.5, 120]);
    }
    select.destroy();
  }
  // Fifty builds must leave no list behind in the page.
  expect(lists()).toHaveLength(0);
  canvas.remove();
});

test('the keyboard alone opens and chooses', async () => {
  const select = new Select({}, items);
  document.body.append(select.el.el);
  await userEvent.tab();
  await userEvent.keyboard('{Enter}{ArrowDown}{ArrowDown}{Enter}');
  expect([select.getValue(), lists()[0]!.hidden]).toEqual(['3', true]);
  select.destroy();
});

test('a long list opens at the choice, and a refresh leaves it where the user is', async () => {
  const many = Array.from({ length: 5000 }, (_, value) => ({ name: `Customer ${value}`, value }));
  const select = new Select({}, many);
  select.setStyle({ width: '160px' });
  document.body.append(select.el.el);
  select.setValue(3000);
  await userEvent.click(select.el.el);
  const shown = () => [...rowsOf(lists()[0]!)].filter((row) => row.getBoundingClientRect().height > 0);
  expect(shown().find(({ ariaSelected }) => ariaSelected === 'true')!.textContent).toBe('Customer 3000');
  expect(shown().length).toBeLessThan(20);
  // Faster than the pictures of a busy machine.
  const press = () => new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true });
  // The first press lands on the chosen row 3000 itself, so twenty presses end at 3019.
  for (let step = 0; step < 20; step++) document.activeElement!.dispatchEvent(press());
  // `update` goes back to the first item and `setValue` then chooses 3000 again. The cursor must
  // still be at 3019 when Enter is pressed.
  select.update(many);
  select.setValue(3000);
  await userEvent.keyboard('{Enter}');
  expect(select.getValue()).toBe(3019);
  select.destroy();
});
