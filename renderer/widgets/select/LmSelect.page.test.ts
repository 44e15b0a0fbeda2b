/*
 * Checks the select in a real browser through clicks, keys and scrolling. `build` puts one into a
 * shared stage and writes its changes and its opening and closing into a single list, so their
 * order can be tested as well. The small helpers below query the page anew at each call, because
 * the rows are redrawn while a test runs. Whatever is pushed to `built` is destroyed after the
 * test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { LmSelect as ReportSelect } from '../report/LmSelect';
import { LmSelect, type SelectMode, type SelectOption, type SelectOptions } from './LmSelect';

/**
 * The values 1 and '1' differ only in type, so a loose comparison would mix them up. 'ab' is the
 * value of Cherry but part of the label 'xaby', which shows that a search looks at labels.
 */
const fruits: SelectOption[] = [
  { value: 1, label: 'Apple' },
  { value: '1', label: 'xaby' },
  { value: 'ab', label: 'Cherry', disabled: true },
  { value: 4, label: 'Date' },
];
/**
 * The padding gives all labels up to 999 the same length. Values begin at 0, so a falsy value has
 * to count as a real choice.
 */
const numbered = (count: number) =>
  Array.from({ length: count }, (_, value) => ({ value, label: `Option ${String(value).padStart(3, '0')}` }));

const stage = document.createElement('div');
stage.style.width = '300px';
document.body.append(stage);
const built: { destroy(): void }[] = [];
afterEach(() => {
  // Some tests have destroyed their select already, so a second call must do no harm.
  for (const widget of built.splice(0)) widget.destroy();
});

function build<Value, Mode extends SelectMode = undefined>(options: SelectOptions<Value, Mode>) {
  const events: unknown[] = [];
  // The given options come last: a test with its own handler replaces the recording one, and that
  // event is then missing from `events`.
  const select = new LmSelect<Value, Mode>(stage, {
    onChange: (value) => events.push(value),
    onDropdownVisibleChange: (open) => events.push(open ? 'open' : 'closed'),
    ...options,
  });
  built.push(select);
  return { select, root: select.rootElement, events };
}

/**
 * The list hangs outside the select's root, so the whole document is searched. With no list open
 * this is null in spite of its type, and tests rely on that.
 */
const list = () => document.querySelector<HTMLElement>('.lm-select-dropdown:not([hidden])')!;
const rows = () => [...list().querySelectorAll<HTMLElement>('.lm-select-item')];
const row = (label: string) => rows().find(({ textContent }) => textContent === label)!;
const labels = (elements: Iterable<Element>) => [...elements].map(({ textContent }) => textContent);
const tags = (root: HTMLElement) => labels(root.querySelectorAll('.lm-select-selection-item-tag'));

test('a choice closes the list and is reported, also the same one again', async () => {
  await expectNoLeaks(async () => {
    const { select, root, events } = build({ options: fruits, value: '1', placeholder: 'Fruit', allowClear: true });
    expect(root.querySelector('.lm-select-selection-item')!.textContent).toBe('xaby');
    // The chosen 'xaby' closes the list and is reported again. 'Cherry' is disabled, so the list
    // stays open and 'Apple' needs no new click on the root.
    for (const label of ['xaby', 'Cherry', 'Apple']) {
      if (!list()) await userEvent.click(root);
      row(label).click();
    }
    expect(events).toEqual(['open', 'closed', '1', 'open', 'closed', 1]);
    await userEvent.click(root.querySelector('.lm-select-clear-icon')!);
    // Clearing reports undefined and must not open the list.
    expect([events.at(-1), select.getValue(), list()]).toEqual([undefined, undefined, null]);
    expect(root.querySelector<HTMLElement>('.lm-select-selection-placeholder')!.offsetWidth).toBeGreaterThan(0);
    select.setValue(4);
    // Setting a value from code reports nothing, so there are still seven events. The placeholder
    // stays in the tree behind the value, which is why its text follows 'Date'.
    expect([events.length, root.textContent]).toEqual([7, 'DateFruit']);
    select.destroy();
    select.destroy();
  });
});

test('the keyboard alone opens, filters, skips what is disabled and chooses', async () => {
  const { root, events } = build({ options: fruits, showSearch: true });
  await userEvent.tab();
  expect(root.contains(document.activeElement)).toBe(true);
  // Capital letters find the small ones in 'xaby'.
  await userEvent.keyboard('{Enter}AB');
  expect(labels(rows())).toEqual(['xaby']);
  // With the search emptied, three steps end on 'Date', the third option that can be chosen,
  // because Cherry is passed over.
  await userEvent.keyboard('{Backspace}{Backspace}{ArrowDown}{ArrowDown}{ArrowDown}');
  expect(list().querySelector('.lm-select-item-active')!.textContent).toBe('Date');
  // One step past the last option leads round to the first, so Enter chooses 1.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(events).toEqual(['open', 'closed', 1]);
  // The choice has closed the list, so these keys must open it again before they can search.
  await userEvent.keyboard(' nothing');
  expect(list().querySelector('.lm-select-item-empty')!.textContent).toBe('暂无数据');
  await userEvent.keyboard('{Escape}');
  expect(list()).toBeNull();
});

test('an input method searches with whole words only', async () => {
  const searched: string[] = [];
  const { root } = build({
    options: [{ value: 1, label: '上海' }],
    showSearch: true,
    placeholder: 'City',
    onSearch: (text) => searched.push(text),
  });
  await userEvent.click(root);
  const session = cdp() as unknown as { send(method: string, values: object): Promise<void> };
  // Leaves the letters as an unfinished composition: no search may start, but the placeholder must
  // give way to them.
  await session.send('Input.imeSetComposition', { text: 'shang', selectionStart: 5, selectionEnd: 5 });
  expect([labels(rows()), searched]).toEqual([['上海'], []]);
  expect(root.querySelector<HTMLElement>('.lm-select-selection-placeholder')!.hidden).toBe(true);
  // Completes the composition, which makes exactly one search.
  await session.send('Input.insertText', { text: '上' });
  expect([labels(rows()), searched]).toEqual([['上海'], ['上']]);
});

test('a long list may go on scrolling while it fades, or after others took its place', () => {
  const { select, root } = build<number, undefined>({ options: numbered(500), value: 400 });
  root.click();
  // Fetched before the list closes, since afterwards the helper may no longer find it.
  const viewport = list().querySelector('.lm-select-virtual-list')!;
  root.click();
  viewport.scrollTop = 0;
  viewport.dispatchEvent(new Event('scroll'));
  expect(viewport.querySelector('.lm-select-item')!.textContent).toBe('Option 000');
  root.click();
  const replaced = list().querySelector('.lm-select-virtual-list')!;
  select.setOptions(numbered(3));
  // The old viewport belongs to 500 options that are gone. Its late event must not draw them over
  // the three new rows.
  replaced.dispatchEvent(new Event('scroll'));
  expect(labels(rows())).toEqual(['Option 000', 'Option 001', 'Option 002']);
});

test('from 101 options on only the rows in view are drawn', async () => {
  // 100 options are all drawn, and so are 101 with `virtual` off. Only 101 with it on are cut down
  // to 12 rows.
  for (const [count, virtual, drawn] of [
    [100, true, 100],
    [101, false, 101],
    [101, true, 12],
  ] as const) {
    const { select, root } = build({ options: numbered(count), virtual });
    await userEvent.click(root);
    expect(rows()).toHaveLength(drawn);
    // The last select stays open for the scrolling below.
    if (drawn !== 12) select.destroy();
  }
  const viewport = list().querySelector('.lm-select-virtual-list')!;
  viewport.scrollTop = 320;
  // The scroll event comes later, hence the polling. Rows are 32px high, so 320px puts row 10 at
  // the top, and drawing begins two rows before it, at 8. The holder is moved down by 8 × 32 =
  // 256px to match.
  await expect.poll(() => rows()[0]!.textContent).toBe('Option 008');
  expect(rows().at(-1)!.textContent).toBe('Option 019');
  expect(list().querySelector<HTMLElement>('.lm-select-virtual-holder')!.offsetTop).toBe(256);

  await userEvent.keyboard('{ArrowUp}');
  // One step up from the first option goes to the last, which had not been drawn until then.
  expect(list().querySelector('.lm-select-item-active')!.textContent).toBe('Option 100');
});

test('groups keep their headers while one of their options is found', async () => {
  const options = [
    { label: 'First', options: fruits.slice(0, 2) },
    { label: 'Second', options: numbered(200) },
    { value: 'plain', label: 'Plain' },
  ];
  const { root } = build({ options, showSearch: true, value: 'plain' });
  await userEvent.click(root);
  // 2 and 200 options in the groups and one beside them. Headers do not count as rows.
  expect(rows()).toHaveLength(203);
  await userEvent.keyboard('aby');
  expect(labels(list().children)).toEqual(['First', 'xaby']);
});

test('several values: a limit, tags that can be removed, and the list stays open', async () => {
  const { select, root, events } = build({ mode: 'multiple', options: numbered(5), maxCount: 2, hideSelected: true });
  await userEvent.click(root);
  // The third click goes past `maxCount` and reports nothing.
  for (const label of ['Option 003', 'Option 001', 'Option 000']) await userEvent.click(row(label));
  expect(events).toEqual(['open', [3], [3, 1]]);
  // The two chosen options are hidden from the five.
  expect(rows()).toHaveLength(3);
  // While the field holds a letter, Backspace takes only that letter. In the empty field, the next
  // one takes the last value.
  await userEvent.keyboard('x{Backspace}');
  expect(select.getValue()).toEqual([3, 1]);
  await userEvent.keyboard('{Backspace}');
  await userEvent.click(root.querySelector('.lm-select-selection-item-remove')!);
  expect(events.slice(3)).toEqual([[3], []]);
});

test('tags without room are counted', async () => {
  const options = numbered(5);
  const { root } = build({ mode: 'multiple', options, value: [0, 1, 2, 3, 4], maxTagCount: 2 });
  expect(tags(root)).toEqual(['Option 000', 'Option 001', '+3']);

  // As wide as the letters of this machine make it.
  const tag = root.querySelector<HTMLElement>('.lm-select-selection-item-tag')!.offsetWidth;
  const fitting = build({ mode: 'multiple', options, value: [0, 1, 2, 3, 4], maxTagCount: 'responsive' }).root;
  for (const [width, shown] of [
    [3 * tag + 40, ['Option 000', 'Option 001', '+3']],
    [7 * tag, ['Option 000', 'Option 001', 'Option 002', 'Option 003', 'Option 004']],
    [90, ['+5']],
  ] as const) {
    fitting.style.width = `${width}px`;
    await expect.poll(() => tags(fitting)).toEqual(shown);
    // The tags must stay on one line, whatever the width.
    expect(fitting.offsetHeight).toBe(32);
  }
});

test('of every size it grows with its tags, and its text lies as far inside as that of other fields', () => {
  const options = numbered(5);
  for (const [size, inset] of [
    ['small', 7],
    ['middle', 11],
    ['large', 11],
  ] as const) {
    const { root } = build({ options, value: 0, size });
    const text = root.querySelector('.lm-select-selection-item')!;
    // The extra pixel is the border, outside the inset.
    expect(text.getBoundingClientRect().left - root.getBoundingClientRect().left, size).toBe(inset + 1);
    const several = build({ mode: 'multiple', options, value: [0, 1, 2, 3, 4], size }).root;
    // The content must not be taller than the box, or tags on further lines would stick out.
    expect(several.scrollHeight, size).toBeLessThanOrEqual(several.offsetHeight);
  }
  expect(getComputedStyle(build({ options, disabled: true }).root).cursor).toBe('not-allowed');
});

test('while it loads, the list says so and keeps what it has', async () => {
  const { select, root } = build<number>({ options: [], loading: true });
  await userEvent.click(root);
  expect(list().textContent).toBe('加载中');
  select.setOptions(numbered(2));
  // The notice stays in front of the options until loading ends.
  expect(list().textContent).toBe('加载中Option 000Option 001');
  select.setLoading(false);
  expect(list().textContent).toBe('Option 000Option 001');
});

test('options that arrive while the list opens are shown in it', async () => {
  const { select, root } = build<number>({
    options: [],
    onDropdownVisibleChange: (open) => {
      // Runs in the middle of opening, so the list must show these options and not the empty set
      // it began with.
      if (open) select.setOptions(numbered(3));
    },
  });
  await userEvent.click(root);
  expect(rows()).toHaveLength(3);
  expect(stage).toHaveProperty('_lmSelect', select);
});

test('the report engine’s select translates its labels and marks its list', () => {
  const onChange = vi.fn();
  // Only the building of the select should see this language. The label is checked after the key
  // is removed, so it must have been translated by then.
  localStorage.setItem('i18nextLng', 'en');
  const select = new ReportSelect(stage, {
    options: [{ value: '删除', label: '删除' }],
    value: '删除',
    classNames: { popup: 'a  b' },
    onChange,
  });
  localStorage.removeItem('i18nextLng');
  // Made without `build`, so it has to be added by hand to be cleaned up.
  built.push(select);
  expect(select.rootElement.textContent).toBe('Delete');
  // The two spaces in the given class names must still give two separate classes.
  expect(document.querySelector('.lm-select-dropdown.lm-report-sheet-popup.a.b')).not.toBeNull();
});
