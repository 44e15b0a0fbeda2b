/*
 * Runs the slider in a real browser page and checks the values it reports, its handles, track,
 * tooltip, marks and number input. Most tests build a slider on one shared stage of fixed width,
 * act on it by mouse, keyboard or method call, then compare getValue() and the recorded callbacks.
 * Mouse gestures go through drag(), which turns slider values into screen points. Each test
 * destroys its slider, and the stage is emptied after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { LmSlider, type SliderOptions } from './LmSlider';

const stage = document.createElement('div');
// The stage stands away from the page's corner, so a value counted from the window's edge instead
// of the rail's would come out wrong.
stage.style.cssText = 'position: absolute; left: 50px; top: 80px; width: 200px';
document.body.append(stage);
// Clears the stage even when a test fails before its destroy(), so that the next test finds no
// foreign handles.
afterEach(() => stage.replaceChildren());

/**
 * The given options are spread last, so a test can replace the margin or the callbacks. The spies
 * are new on each call and hold the calls of one slider.
 */
function build(options: SliderOptions) {
  const onChange = vi.fn();
  const onChangeComplete = vi.fn();
  // A scale of 200 px: two pixels for each of the hundred steps.
  const slider = new LmSlider(stage, { onChange, onChangeComplete, style: { margin: '0' }, ...options });
  return { slider, root: slider.rootElement, onChange, onChangeComplete };
}

const handles = () => [...stage.querySelectorAll<HTMLElement>('.lm-slider-handle')];

const session = cdp() as unknown as { send(method: string, values: object): Promise<void> };

/** A real mouse, which the page sees as pointer events: pressed at the first value, then moved over the others. */
async function drag(...values: number[]) {
  // The mouse commands count from the outer page while the rail's box counts from the test's own
  // frame, so the frame's offset and scale are added. Without a frame the offset is 0 and the
  // scale is 1.
  const frame = window.frameElement?.getBoundingClientRect() ?? { left: 0, top: 0, width: innerWidth };
  const scale = frame.width / innerWidth;
  const box = stage.querySelector('.lm-slider-rail')!.getBoundingClientRect();
  const at = (value: number) => ({
    x: frame.left + (box.left + (value / 100) * box.width) * scale,
    y: frame.top + (box.top + 2) * scale,
    button: 'left',
    buttons: 1,
  });
  await session.send('Input.dispatchMouseEvent', { type: 'mousePressed', clickCount: 1, ...at(values[0]!) });
  // With a single value this loop does nothing, and the drag is a plain press and release in one
  // place.
  for (const value of values.slice(1))
    await session.send('Input.dispatchMouseEvent', { type: 'mouseMoved', ...at(value) });
  await session.send('Input.dispatchMouseEvent', { type: 'mouseReleased', clickCount: 1, ...at(values.at(-1)!) });
}

// At 80 the low end passes 60, so the pair becomes [60, 80] and the drag holds the upper end. The
// move to 90 then changes that one, and 60 stays.
test('a low handle that is dragged across the high one goes on as the high one', async () => {
  await expectNoLeaks(async () => {
    const { slider, onChange, onChangeComplete } = build({ range: true, value: [20, 60] });
    await drag(20, 40, 80, 90);
    expect(onChange.mock.calls.flat()).toEqual([
      [40, 60],
      [60, 80],
      [60, 90],
    ]);
    // Three moves make three changes but one completion, with the last pair.
    expect(onChangeComplete.mock.calls).toEqual([[[60, 90]]]);
    slider.destroy();
    // The second call must do no harm, as an owner may clean up twice.
    slider.destroy();
  });
});

// The nearer end moves: 50 is 10 from 60 and 30 from 20, so the high end goes there. With both
// ends at 50 the low one is taken to 70 and the pair is put in order again.
test.each([
  [[20, 60], 30, [30, 60]],
  [[20, 60], 50, [20, 50]],
  [[50, 50], 70, [50, 70]],
])('on %j a press on the rail at %d gives %j', async (value, place, expected) => {
  const { slider, onChangeComplete } = build({ range: true, value });
  await drag(place);
  expect(slider.getValue()).toEqual(expected);
  expect(onChangeComplete).toHaveBeenCalledOnce();
  // A press on the rail is no drag, so the tooltip stays hidden as it was made.
  expect(stage.querySelector<HTMLElement>('.lm-slider-tooltip')!.hidden).toBe(true);
  slider.destroy();
});

test('a range that is given from its end is shown from its beginning', () => {
  const { slider } = build({ range: true });
  slider.setValue([60, 20]);
  expect([slider.getValue(), stage.querySelector<HTMLElement>('.lm-slider-track')!.style.width]).toEqual([
    [20, 60],
    '40%',
  ]);
  slider.destroy();
});

// The first gesture tries the rail and the second the handle, because each has its own check for a
// disabled slider.
test('a disabled slider does not move', async () => {
  const { slider, onChange } = build({ value: 50, disabled: true });
  await drag(10);
  await drag(50, 80);
  expect([slider.getValue(), onChange.mock.calls.length]).toEqual([50, 0]);
  slider.destroy();
});

// 0.2 + 0.1 is 0.30000000000000004 in floating point, and 0.3 must come out. The last arrow key
// finds the value already at 1, so it completes nothing.
test('the arrow keys step without a rest in the last place', async () => {
  const { slider, onChangeComplete } = build({ value: 0.2, max: 1, step: 0.1 });
  handles()[0]!.focus();
  await userEvent.keyboard('{ArrowRight}{End}{ArrowRight}');
  expect(onChangeComplete.mock.calls.flat()).toEqual([0.3, 1]);
  slider.destroy();
});

test('the number input shows the bound for a number beyond it, and an empty one changes nothing', async () => {
  await expectNoLeaks(async () => {
    const { slider, root, onChangeComplete } = build({ value: 30, step: 10, inputNumber: true });
    const field = root.querySelector<HTMLInputElement>('input')!;
    await userEvent.fill(field, '150');
    await userEvent.keyboard('{Enter}');
    expect([field.value, slider.getValue(), onChangeComplete.mock.calls]).toEqual(['100', 100, [[100]]]);
    await userEvent.clear(field);
    await userEvent.tab();
    expect(slider.getValue()).toBe(100);
    slider.setValue(20);
    expect(field.value).toBe('20');
    slider.destroy();
  });
});

// On the scale from 20 to 60 the value 30 lies at 10 / 40 = 25% and the mark 50 at 30 / 40 = 75%.
test('new bounds keep the value, and the marks follow them', () => {
  const { slider } = build({ value: 30, inputNumber: true, marks: { 50: 'Half' } });
  slider.setScale({ min: 20, max: 60 });
  const mark = stage.querySelector<HTMLElement>('.lm-slider-mark-text')!;
  expect([slider.getValue(), handles()[0]!.style.left, mark.style.left]).toEqual([30, '25%', '75%']);
  // One dot and one row of labels: the marks of the former scale must be gone.
  expect(stage.querySelectorAll('.lm-slider-dot, .lm-slider-marks')).toHaveLength(2);
  slider.destroy();
});

// A mark may be a string, an object with a label, or an object without one, which shows its own
// number.
test('marks stand at their numbers with their labels', () => {
  const { slider } = build({ marks: { 0: '0', 50: { label: 'Half' }, 100: {} } });
  const labels = [...stage.querySelectorAll<HTMLElement>('.lm-slider-mark-text')];
  expect(labels.map((label) => [label.textContent, label.style.left])).toEqual([
    ['0', '0%'],
    ['Half', '50%'],
    ['100', '100%'],
  ]);
  slider.destroy();
});
