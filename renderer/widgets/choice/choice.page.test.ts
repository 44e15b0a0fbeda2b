/*
 * Browser tests that drive the choice widgets with real clicks and keys, then compare the onChange
 * calls with the widget's value. They hold the widgets to one rule: the user's changes are
 * reported, the program's are not. Each test runs inside expectNoLeaks and destroys its widget
 * before the end.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { LmCheckbox } from './LmCheckbox';
import { LmCheckboxGroup } from './LmCheckboxGroup';
import { LmRadioGroup } from './LmRadioGroup';
import { LmSegmented } from './LmSegmented';
import { LmSwitch } from './LmSwitch';

/**
 * Option 3 is disabled, so the tests can show that arrow keys skip it and that a checked but
 * disabled value is still reported.
 */
const options = [
  { value: 1, label: 'one' },
  { value: 2, label: 'two' },
  { value: 3, label: 'three', disabled: true },
  { value: 4, label: 'four' },
];

/**
 * Finds a part by its whole text; the check boxes, radios and segments all have a label element as
 * their root.
 */
const item = (text: string) => [...document.querySelectorAll('label')].find((label) => label.textContent === text)!;

test.each([
  ['check box', LmCheckbox],
  ['switch', LmSwitch],
])('a %s reports the user and not the program', async (_case, Widget) => {
  await expectNoLeaks(async () => {
    const onChange = vi.fn();
    const widget = new Widget(document.body, { checked: true, onChange });
    await userEvent.click(widget.rootElement);
    expect([onChange.mock.calls.map(([checked]) => checked), widget.getChecked()]).toEqual([[false], false]);
    widget.setChecked(true);
    widget.setDisabled(true);
    // A click made by script on a disabled control must change nothing: the call count stays 1 and
    // the state stays true.
    widget.rootElement.click();
    expect([onChange.mock.calls.length, widget.getChecked()]).toEqual([1, true]);
    widget.destroy();
    // A second destroy must do no harm.
    widget.destroy();
  });
});

test.each([
  ['radios', LmRadioGroup, {}],
  ['buttons', LmRadioGroup, { optionType: 'button' as const }],
  ['segments', LmSegmented, {}],
])('one of several %s, by mouse and by arrow key', async (_case, Widget, look) => {
  await expectNoLeaks(async () => {
    const onChange = vi.fn();
    const group = new Widget<number>(document.body, { options, value: 1, onChange, ...look });
    await userEvent.click(item('two'));
    // From 2 the arrow passes the disabled 3 and lands on 4, hence the calls 2 and 4.
    await userEvent.keyboard('{ArrowRight}');
    expect([onChange.mock.calls, group.getValue()]).toEqual([[[2], [4]], 4]);
    group.setValue(1);
    // Still two calls after setValue(1), and exactly one input checked, so the earlier choice was
    // cleared.
    expect([onChange.mock.calls.length, document.querySelectorAll(':checked').length]).toEqual([2, 1]);
    group.destroy();
  });
});

test('a check box group reports the checked values in the order of its options', async () => {
  await expectNoLeaks(async () => {
    const onChange = vi.fn();
    // The values are given out of order on purpose: ticking 1 must report 1, 3, 4.
    const group = new LmCheckboxGroup<number>(document.body, { options, value: [4, 3], onChange });
    await userEvent.click(item('one'));
    expect(onChange.mock.calls).toEqual([[[1, 3, 4]]]);
    expect(item('one').matches('.lm-checkbox-wrapper-checked')).toBe(true);
    expect(item('one').lastElementChild!.textContent).toBe('one');
    group.destroy();
  });
});
