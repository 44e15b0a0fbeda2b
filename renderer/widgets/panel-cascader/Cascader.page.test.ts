/*
 * Drives a cascader in a browser page with real and synthetic events, then reads back its getters,
 * the visible field, the hidden input and the panel. `build` mounts a fresh stage and records the
 * instance in `built`, which the hook after each test empties. The lookup helpers search the whole
 * document, so only one cascader should stand in the page at a time.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { Cascader } from './Cascader';
import type { CascaderOptions, OptionItem } from './config';

/**
 * The label is the value in capitals, so `a1` is found in the page as `A1`. `more` is spread last
 * and can override both.
 */
const leaf = (value: string, more?: OptionItem): OptionItem => ({ value, label: value.toUpperCase(), ...more });
/**
 * A function, so that each cascader gets its own objects. `a3` is disabled for the tests of what
 * can't be chosen.
 */
const options = () => [
  leaf('a', { children: [leaf('a1'), leaf('a2'), leaf('a3', { disabled: true })] }),
  leaf('b', { children: [leaf('b1'), leaf('b2')] }),
  leaf('c'),
];

const built: Cascader[] = [];
afterEach(() => {
  // `splice(0)` empties the list as it hands it over, so the next test starts with none. A test
  // may have destroyed its cascader already, in which case this is a second call.
  for (const cascader of built.splice(0)) cascader.destroy();
  document.querySelector('main')?.remove();
});

/**
 * Mounts a cascader in place of the span. The elements are looked up at once, which works because
 * the cascader sets itself up within its constructor when the page has loaded.
 */
function build(given: CascaderOptions) {
  const stage = document.createElement('main');
  stage.innerHTML = '<span id="place" class="mine"></span>';
  document.body.append(stage);
  const cascader = new Cascader({ elem: '#place', options: options(), ...given });
  built.push(cascader);
  // The listener is added after construction, so the change made by an initial `value` isn't among
  // the recorded calls.
  const change = vi.fn();
  cascader.changeEvent((value) => change(value));
  return {
    cascader,
    change,
    field: stage.querySelector<HTMLElement>('.lm-cascader')!,
    carrier: stage.querySelector<HTMLInputElement>('input[type=hidden]')!,
  };
}

/**
 * Despite its type this is null while no panel is open, and the tests compare it with null.
 */
const panel = () => document.querySelector<HTMLElement>('.lm-popper:not([hidden])')!;
/**
 * Compares the whole text, so `A` doesn't find `A1`.
 */
const node = (label: string) =>
  [...document.querySelectorAll<HTMLElement>('.el-cascader-node')].find(({ textContent }) => textContent === label)!;
/**
 * The marks come in the order of this list, whatever their order in the class attribute.
 */
const marksOf = (label: string) =>
  ['is-checked', 'is-indeterminate', 'is-disabled'].filter((mark) =>
    node(label).querySelector('.el-checkbox__input, .el-radio__input')!.classList.contains(mark),
  );
const checkbox = (label: string) => node(label).querySelector<HTMLElement>('label')!;
const tags = () => [...document.querySelectorAll('.el-tag')].map(({ textContent }) => textContent);

test('one leaf: the choice closes the panel and stands in the field and the carrier', async () => {
  await expectNoLeaks(async () => {
    const { cascader, change, field, carrier } = build({ clearable: true });
    await userEvent.click(field);
    node('A').click();
    // `A3` is disabled, so this click must not reach the listener.
    node('A3').click();
    expect([change.mock.calls.length, panel()]).toEqual([0, panel()]);
    node('A2').click();
    expect([change.mock.calls, panel(), carrier.value]).toEqual([[['a2']], null, 'a2']);
    expect(field.querySelector('input')!.value).toBe('A / A2');
    await userEvent.click(field);
    // A point in the corner of the page lies outside the field and the panel, which closes it.
    await userEvent.click(document.documentElement, { position: { x: 1, y: 1 } });
    expect(panel()).toBeNull();
    await userEvent.hover(field);
    // With a value and `clearable`, a click on the arrow clears. It must not reach the container
    // too, or the panel would open.
    field.querySelector<HTMLElement>('.lm-cascader-icon-down')!.click();
    expect([cascader.getCheckedValues(), carrier.value, panel()]).toEqual([null, '', null]);
    // Done here and not left to the hook, so that it takes place within the callback given to
    // `expectNoLeaks`.
    cascader.destroy();
    document.querySelector('main')!.remove();
  });
});

test('several leaves: a parent is checked in part, then as a whole, then not at all', async () => {
  const { cascader, field, carrier } = build({ props: { multiple: true }, value: ['a1'] });
  await userEvent.click(field);
  expect(marksOf('A')).toEqual(['is-indeterminate']);
  checkbox('A').click();
  // `A3` is disabled: it isn't checked along with its parent, nor does it keep `A` from counting
  // as wholly checked.
  expect([cascader.getCheckedValues(), marksOf('A'), marksOf('A2')]).toEqual([
    ['a1', 'a2'],
    ['is-checked'],
    ['is-checked'],
  ]);
  expect([carrier.value, tags()]).toEqual(['["a1","a2"]', ['A / A1', 'A / A2']]);
  checkbox('A').click();
  // An empty list takes the attribute away, where an empty single choice leaves an empty string.
  expect([cascader.getCheckedValues(), marksOf('A'), carrier.hasAttribute('value')]).toEqual([[], [], false]);
});

test('any node on its own: one, or several without those below', async () => {
  const one = build({ props: { checkStrictly: true } });
  await userEvent.click(one.field);
  checkbox('A').click();
  // A choice in this mode leaves the panel open, since a node below might still be wanted.
  expect([one.cascader.getCheckedValues(), panel() === null]).toEqual(['a', false]);
  one.cascader.destroy();
  // The hook removes one `main` only, so the first stage has to go before the second is built.
  document.querySelector('main')!.remove();

  const several = build({ props: { checkStrictly: true, multiple: true } });
  await userEvent.click(several.field);
  checkbox('B').click();
  node('B2').click();
  // `B` and `B2` are checked independently of each other, and `B1` stays without a mark.
  expect([several.cascader.getCheckedValues(), marksOf('B1')]).toEqual([['b', 'b2'], []]);
  expect(node('B').matches('.in-checked-path')).toBe(true);
});

test('at the limit all that is not checked is locked', async () => {
  const { cascader, field } = build({ props: { multiple: true }, maxSize: 2, value: ['a1'] });
  await userEvent.click(field);
  node('B').click();
  node('B1').click();
  // `a1` and `b1` already fill the limit of 2, so this click changes nothing.
  node('B2').click();
  expect([cascader.getCheckedValues(), marksOf('B2'), marksOf('C'), marksOf('B')]).toEqual([
    ['a1', 'b1'],
    ['is-disabled'],
    ['is-disabled'],
    ['is-indeterminate'],
  ]);
  // Unchecking `B1` frees a place, which `C` then takes.
  node('B1').click();
  node('C').click();
  expect(cascader.getCheckedValues()).toEqual(['a1', 'c']);
  // Wanted nodes are gathered in tree order, a1, b2, c, and cut to two. So `c` is dropped although
  // it was named first.
  cascader.setValue(['c', 'b2', 'a1']);
  expect(cascader.getCheckedValues()).toEqual(['a1', 'b2']);
});

test('children are asked for once for each expansion', async () => {
  // Holds the answer function of the latest request, so that the test decides when items arrive.
  let resolve: (items: OptionItem[]) => void = () => {};
  const lazyLoad = vi.fn((_node: unknown, answer: typeof resolve) => {
    resolve = answer;
  });
  const { field } = build({ options: [], value: 'y', props: { lazy: true, lazyLoad } });
  // The value `y` was given before any node existed. It is applied once the root items are there.
  resolve([leaf('x'), leaf('y', { leaf: true })]);
  expect(field.querySelector('input')!.value).toBe('Y');
  await userEvent.click(field);
  node('X').click();
  node('X').click();
  // Both requests have level 0: the first is for the root, the second for `X`. The second click on
  // `X` asks for nothing.
  expect(lazyLoad.mock.calls.map(([asked]) => (asked as { level: number }).level)).toEqual([0, 0]);
  resolve([leaf('z', { leaf: true })]);
  node('Z').click();
  expect(field.querySelector('input')!.value).toBe('X / Z');
});

test('a search lists what can be chosen, and surplus tags are counted', async () => {
  const { cascader, field } = build({
    props: { multiple: true },
    filterable: true,
    debounce: 0,
    collapseTags: true,
    minCollapseTagsNumber: 0,
    value: ['a1', 'b1', 'c'],
  });
  // A minimum of 0 still shows one tag, and the other two of the three are counted.
  expect(tags()).toEqual(['A / A1', '+ 2']);
  const search = field.querySelector<HTMLInputElement>('.el-cascader__search-input')!;
  await userEvent.type(search, 'a ');
  const found = () => [...document.querySelectorAll<HTMLElement>('.el-cascader__suggestion-list > li')];
  // Polled, because the search runs from a timer even with a `debounce` of 0. `A3` is missing as
  // it is disabled.
  await expect.poll(() => found().map(({ textContent }) => textContent)).toEqual(['A / A1', 'A / A2']);
  found()[1]!.click();
  // `a2` comes last, since additions keep the order of checking and not that of the tree.
  expect([found()[1]!.matches('.is-checked'), cascader.getCheckedValues()]).toEqual([true, ['a1', 'b1', 'c', 'a2']]);
  await userEvent.type(search, '?');
  await expect.poll(() => found().map(({ textContent }) => textContent)).toEqual(['无匹配数据']);
  cascader.close();
  expect(search.value).toBe('');
});

test('a search begins anew behind a chosen path, and does not open the panel after the user has left', async () => {
  const { cascader, field } = build({ filterable: true, debounce: 50, value: 'a1' });
  const search = field.querySelector('input')!;
  await userEvent.click(search);
  // The click selected the text of the chosen path, so this letter replaces it.
  await userEvent.keyboard('b');
  expect(search.value).toBe('b');
  await userEvent.keyboard('{Escape}');
  expect(search.value).toBe('A / A1');
  // With fake timers any search still pending would run at `runAllTimers`. Leaving the field while
  // the panel is closed must have cancelled it.
  vi.useFakeTimers();
  search.focus();
  search.value = 'b';
  search.dispatchEvent(new InputEvent('input'));
  search.blur();
  vi.runAllTimers();
  vi.useRealTimers();
  expect([cascader.showPanel, search.value]).toEqual([false, 'A / A1']);
});

test('values as whole paths, and what is refused', () => {
  const { cascader } = build({ props: { strictMode: true }, value: ['b', 'b2'] });
  expect(cascader.getCheckedValues()).toEqual(['b', 'b2']);
  expect(() => cascader.setValue('b2')).toThrow('严格模式');
  // The old choice is cleared before the value is checked, so a refused value leaves nothing
  // chosen.
  expect(cascader.getCheckedValues()).toBeNull();
  expect(() => new Cascader({ elem: '#nothing' })).toThrow('elem');
  expect(() => build({ maxSize: -1 })).toThrow('maxSize');
});

test('fixed items stay when the rest is cleared', () => {
  // `a3` is disabled, yet it can be set from code because of `disabledFixed`.
  const { cascader } = build({ props: { multiple: true }, disabledFixed: true, value: ['a1', 'a3'] });
  cascader.clearCheckedNodes();
  expect(cascader.getCheckedValues()).toEqual(['a3']);
  cascader.clearCheckedNodes(true);
  expect(cascader.getCheckedValues()).toEqual([]);
});

test('the keyboard alone opens, goes through the menus and chooses', async () => {
  const { cascader } = build({});
  await userEvent.tab();
  // Enter opens, Down goes to `A`, Right to `A1`, Down to `A2`, and the last Enter chooses it.
  await userEvent.keyboard('{Enter}{ArrowDown}{ArrowRight}{ArrowDown}{Enter}');
  expect([cascader.getCheckedValues(), panel()]).toEqual(['a2', null]);
  cascader.destroy();
  document.querySelector('main')!.remove();

  const several = build({ props: { multiple: true } });
  await userEvent.tab();
  // Two steps down reach `B`. Enter checks all its leaves and leaves the panel open for Escape to
  // close.
  await userEvent.keyboard('{Enter}{ArrowDown}{ArrowDown}{Enter}{Escape}');
  expect([several.cascader.getCheckedValues(), panel()]).toEqual([['b1', 'b2'], null]);
});
