/*
 * Drives the select with real taps and typing, once for a single value and once for several.
 * `build` makes a select on the page body and records what onChange reports in `events`, which the
 * tests compare with the text of the row. The lookups search the whole document, since the sheet
 * hangs outside the select's root, so they suit one open sheet at a time.
 */
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import type { SelectMode } from '../select/LmSelect';
import { LmMobileSelect, type MobileSelectOptions } from './LmMobileSelect';

const options = Array.from({ length: 300 }, (_, value) => ({ value, label: `Customer ${value}` }));

/**
 * Emptied after each test, also after one that failed halfway. The leak test destroys its select
 * itself, so destroy() runs twice there and has to bear it.
 */
const built: { destroy(): void }[] = [];
afterEach(() => {
  for (const select of built.splice(0)) select.destroy();
});

function build<Mode extends SelectMode = undefined>(given: MobileSelectOptions<number, Mode>) {
  const events: unknown[] = [];
  const select = new LmMobileSelect<number, Mode>(document.body, {
    options,
    onChange: (value) => events.push(value),
    ...given,
  });
  built.push(select);
  return { select, root: select.rootElement, events };
}

/**
 * Holds just the rows that the virtual list has in the page at that moment, far fewer than the 300
 * options.
 */
const rows = () => [...document.querySelectorAll<HTMLElement>('.lm-mobile-select-item')];
// Looked up at the press: the list makes its rows anew while it scrolls to the chosen one.
const tap = (label: string) => {
  const list = document.querySelector<HTMLElement>('.lm-mobile-select-list')!;
  return page.elementLocator(list).getByText(label, { exact: true }).click();
};
const state = () => document.querySelector('.lm-mobile-select-state')!.textContent;
const closed = () => expect.poll(() => document.querySelector('.lm-mobile-popup')).toBeNull();

test('one tap chooses one value, and the first row takes it back', async () => {
  await expectNoLeaks(async () => {
    const { select, root, events } = build({ value: 200, allowClear: true, placeholder: 'Any' });
    expect(root.textContent).toBe('Customer 200');
    await userEvent.click(root);
    await expect.poll(() => rows().some((row) => row.textContent === 'Customer 200')).toBe(true);
    expect(rows()[0]!.offsetHeight).toBe(44);
    await tap('Customer 199');
    await closed();
    await userEvent.click(root);
    // The list first scrolls to the chosen row by itself.
    await expect.poll(() => rows().some((row) => row.textContent === 'Customer 199')).toBe(true);
    // Customer 199 stands at place 200, after the row for none, so that first row is only drawn
    // again once the list is back at its top.
    document.querySelector('.lm-mobile-select-list')!.scrollTop = 0;
    await expect.poll(() => rows()[0]!.textContent).toBe('Any');
    await tap('Any');
    await closed();
    expect([events, root.textContent]).toEqual([[199, undefined], 'Any']);
    select.destroy();
  });
});

test('several values count when they are confirmed, also when the options arrive meanwhile', async () => {
  const { select, root, events } = build({ mode: 'multiple', options: [], loading: true, showSearch: true });
  await userEvent.click(root);
  expect(state()).toBe('加载中');
  select.setOptions(options);
  select.setLoading(false);
  await tap('Customer 1');
  await userEvent.fill(document.querySelector('.lm-mobile-select-search')!, 'R 29');
  // The search ignores case: "R 29" finds Customer 29 and Customer 290 to 299, which makes 1 + 10
  // rows.
  expect(rows()).toHaveLength(11);
  await tap('Customer 299');
  // A value set from outside must not disturb the taps made so far: 5 is replaced by 1 and 299 on
  // confirming.
  select.setValue([5]);
  expect(events).toEqual([]);
  await userEvent.click(document.querySelector('.lm-mobile-popup-confirm')!);
  expect([events, root.textContent]).toEqual([[[1, 299]], 'Customer 1、Customer 299']);
});
