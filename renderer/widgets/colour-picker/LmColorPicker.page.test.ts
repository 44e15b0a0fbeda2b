/*
 * Drives the picker in a real browser page: a test builds one with its panel open, acts on it by
 * mouse, keyboard or hand-made pointer events, and compares the reported CSS texts, the value and
 * the DOM. Pickers share one stage element, which is emptied after each test. What the user does
 * must report through `onChange`, while `setValue` and `setCleared` must stay silent, so many
 * tests count the calls as well as reading the result.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { LmColorPicker } from './LmColorPicker';
import type { ColorPickerOptions } from './types';

const stage = document.createElement('div');
stage.style.cssText = 'position: absolute; left: 20px; top: 20px';
document.body.append(stage);
afterEach(() => stage.replaceChildren());

/**
 * The spy comes before the spread, so a test that passes its own `onChange` replaces it, and
 * `css()` then stays empty.
 */
function build(options: ColorPickerOptions = {}) {
  const onChange = vi.fn();
  const picker = new LmColorPicker(stage, { onChange, ...options });
  picker._popupEl.style.transition = 'none';
  picker.setOpen(true);
  // Looked up anew at each call, because a change of mode or format rebuilds the panel and leaves
  // old elements detached. The result can still be null at run time, which one test uses to show
  // that a part is absent.
  const part = (suffix: string) => picker._popupEl.querySelector<HTMLElement>(`.lm-color-picker-${suffix}`)!;
  const css = () => onChange.mock.calls.map(([, text]) => text);
  return { picker, part, css, onChange };
}

/** Presses at one place of an element, moves by pixels, and releases. Places are shares of its width and height. */
function drag(target: HTMLElement, x: number, y: number, ...moves: [dx: number, dy: number][]) {
  // Measured once, before the press: moves are therefore offsets from the point of the press and
  // don't add up.
  const { left, top, width, height } = target.getBoundingClientRect();
  const at = (dx: number, dy: number) => ({
    bubbles: true,
    cancelable: true,
    clientX: left + x * width + dx,
    clientY: top + y * height + dy,
  });
  target.dispatchEvent(new PointerEvent('pointerdown', at(0, 0)));
  // Sent to the document, so the drag goes on even if the pressed element has been removed by an
  // earlier move.
  for (const [dx, dy] of moves) document.dispatchEvent(new PointerEvent('pointermove', at(dx, dy)));
  document.dispatchEvent(new PointerEvent('pointerup'));
}

const stops = (picker: LmColorPicker) =>
  [...picker._popupEl.querySelectorAll<HTMLElement>('.lm-color-picker-gradient-stop')].map((stop) => stop.style.left);

/**
 * Written just as the picker writes gradients itself, so that it can be compared with `getValue()`
 * even after the owner's text has been dropped.
 */
const GRADIENT = 'linear-gradient(90deg, rgb(0, 0, 0) 0%, rgb(0, 0, 255) 50%, rgb(255, 255, 255) 100%)';

test('a drag in the palette reports colours that CSS knows, and setting one from outside reports nothing', async () => {
  await expectNoLeaks(async () => {
    const { picker, part, css } = build({ value: '#ff0000', allowClear: true, presets: ['#52c41a'] });
    // A click lands in the middle: half saturation and half brightness of red give 255 × 0.5 ≈ 128
    // (80) and 128 × 0.5 = 64 (40).
    await userEvent.click(part('palette'));
    expect(css()).toEqual(['#804040']);
    expect(CSS.supports('color', css()[0]!)).toBe(true);
    picker.setValue('#00ff00');
    picker.setValue(null);
    expect([css().length, picker.getValue()]).toEqual([1, '#00ff00']);
    picker.destroy();
    // A second call must do nothing.
    picker.destroy();
  });
});

test('the hue outlives black, and the hue bar brings colour to black, white and grey', () => {
  const { picker, part, css } = build({ value: '#0000ff' });
  // Starts at full saturation and brightness, goes far below the palette to black, and returns to
  // the start. Blue comes back only if the hue was kept while the colour was black.
  drag(part('palette'), 1, 0, [0, 999], [0, 0]);
  expect(css()).toEqual(['#0000ff', '#000000', '#0000ff']);
  // The middle of the hue bar is 180°, cyan. Grey keeps its brightness of about half, hence 80 and
  // not ff, while black goes to full brightness.
  for (const [start, expected] of [
    ['#000', '#00ffff'],
    ['#fff', '#00ffff'],
    ['#808080', '#008080'],
  ] as const) {
    picker.setValue(start);
    drag(part('hue-bar'), 0.5, 0.5);
    expect(picker.getValue()).toBe(expected);
  }
  picker.destroy();
});

test('single and back restores the gradient, unless a colour was set in between', async () => {
  const { picker, part } = build({ value: GRADIENT, mode: ['single', 'gradient'] });
  const modes = () => picker._popupEl.querySelectorAll<HTMLElement>('.lm-color-picker-mode-switch-btn');
  // Single mode takes over the first stop, which is black.
  modes()[0]!.click();
  expect(picker.getValue()).toBe('#000000');
  modes()[1]!.click();
  expect(picker.getValue()).toBe(GRADIENT);
  modes()[0]!.click();
  // A colour chosen in single mode drops the remembered gradient, so the next switch starts from
  // two even stops.
  drag(part('palette'), 1, 0);
  modes()[1]!.click();
  expect(stops(picker)).toEqual(['0%', '100%']);
  picker.destroy();
});

test('a stop that is pulled 41 px off goes while more than two remain', () => {
  const { picker, part, onChange } = build({ value: GRADIENT });
  const stop = (index: number) => part('gradient-bar').children[index] as HTMLElement;
  // Exactly 40 px is still within the limit, so the stop stays.
  drag(stop(1), 0.5, 0.5, [0, 40]);
  expect(stops(picker)).toEqual(['0%', '50%', '100%']);
  // The first move removes the stop and ends the drag. Without that end, the second move would
  // shift the stop that took over its index.
  drag(stop(1), 0.5, 0.5, [0, 41], [5, 60]);
  expect(stops(picker)).toEqual(['0%', '100%']);
  // Two stops are the least that a gradient can have, so the same pull removes nothing now.
  drag(stop(1), 0.5, 0.5, [0, 41]);
  expect(stops(picker)).toEqual(['0%', '100%']);

  onChange.mockClear();
  // A press on the bare bar adds a stop in the colour found there: a quarter of the way from black
  // to white is 255 × 0.25 ≈ 64, or 40 in hex.
  drag(part('gradient-bar'), 0.25, 0.5);
  expect(stops(picker)).toEqual(['0%', '25%', '100%']);
  expect(onChange.mock.calls[0]![0].getColors()[1].color.toHexString()).toBe('#404040');
  picker.destroy();
});

test('an 8-digit hex gives an opaque colour where alpha is off, and other text waits', async () => {
  const { picker, part, css } = build({ disabledAlpha: true });
  const field = part('hex-input').querySelector('input')!;
  // Five digits are no colour, so nothing may be reported yet.
  await userEvent.fill(field, 'ff000');
  expect(css()).toEqual([]);
  await userEvent.fill(field, 'FF000080');
  expect(css()).toEqual(['#ff0000']);
  expect(part('alpha-bar')).toBeNull();
  picker.destroy();
});

test('a cleared colour shows no text, and the next one is opaque', async () => {
  const onClear = vi.fn();
  const { picker, part, css } = build({ value: '#1677ff', allowClear: true, showText: true, onClear });
  part('clear').click();
  expect(onClear).toHaveBeenCalledOnce();
  expect(picker.rootElement.textContent).toBe('');
  const alpha = part('alpha-input').querySelector('input')!;
  // The first colour after a cleared one is made opaque whatever alpha was entered, so the field
  // goes back to 100%. The same entry works the second time.
  await userEvent.fill(alpha, '50%');
  expect([css().at(-1), alpha.value]).toEqual(['#1677ff', '100%']);
  await userEvent.fill(alpha, '50');
  expect(picker.rootElement.textContent).toBe('#1677FF,50%');
  picker.destroy();
});

test('an owner that gives back each colour disturbs neither the hue of black nor what follows a cleared colour', () => {
  const css: string[] = [];
  // Runs only after `build` has returned, so `picker` is set by then although it is declared
  // further down.
  const onChange: ColorPickerOptions['onChange'] = (_colour, text) => {
    css.push(text);
    picker.setValue(text);
  };
  const { picker, part } = build({ value: '#0000ff', allowClear: true, onChange });
  drag(part('palette'), 1, 0, [0, 999], [0, 0]);
  part('clear').click();
  drag(part('palette'), 1, 0);
  // The last entry is opaque although the owner gave back the transparent text before it: the
  // picker still knew that its colour was cleared.
  expect(css).toEqual(['#0000ff', '#000000', '#0000ff', 'rgba(0, 0, 255, 0)', '#0000ff']);
  picker.destroy();
});

test('a format shows its own fields', async () => {
  const onFormatChange = vi.fn();
  const { picker, part } = build({ value: '#1677ff', onFormatChange });
  await userEvent.click(part('format-select'));
  const list = [...picker._popupEl.querySelectorAll<HTMLElement>('[role=menuitem], [role=option]')];
  await userEvent.click(list.find((item) => item.textContent === 'RGB')!);
  expect(onFormatChange).toHaveBeenCalledExactlyOnceWith('rgb');
  const fields = [...part('rgb-input').querySelectorAll('input')];
  expect(fields.map((field) => field.value)).toEqual(['22', '119', '255']);
  // 200 is c8 in hex; the other two channels stay as they were.
  await userEvent.fill(fields[0]!, '200');
  expect(picker.getValue()).toBe('#c877ff');
  // The fraction is rounded to 20, or 14 in hex, and the field shows the rounded number once it is
  // left.
  await userEvent.fill(fields[0]!, '20.4');
  await userEvent.tab();
  expect([picker.getValue(), fields[0]!.value]).toEqual(['#1477ff', '20']);
  expect(picker._popupEl.hidden).toBe(false);
  picker.destroy();
});

test.each([
  ['transparent', 'rgba(0, 0, 0, 0)'],
  ['red', 'rgb(255, 0, 0)'],
  ['var(--lm-color-error)', 'rgb(200, 30, 63)'],
  ['#FFF', 'rgb(255, 255, 255)'],
  ['#f0af', 'rgb(255, 0, 170)'],
])('the saved colour %s shows as it is and stays as it was written', (value, shown) => {
  const { picker, css } = build({ value });
  const swatch = picker.rootElement.querySelector('.lm-color-picker-color-block')!;
  // The swatch shows what the browser makes of the colour, while the value remains the owner's own
  // text.
  expect([getComputedStyle(swatch).backgroundColor, picker.getValue()]).toEqual([shown, value]);
  expect(css()).toEqual([]);
  picker.destroy();
});

test('a gradient of named colours keeps them when one of its stops changes', () => {
  const { picker, part, css } = build({ value: 'linear-gradient(red, blue)' });
  // The top left corner is white and goes into the first stop, which is active at the start. Blue
  // must survive as the second.
  drag(part('palette'), 0, 0);
  expect(css()).toEqual(['linear-gradient(rgb(255, 255, 255) 0%, rgb(0, 0, 255) 100%)']);
  picker.destroy();
});

test('a gradient that is chosen from the presets can be edited as one', () => {
  const { picker, part, css } = build({ mode: ['single', 'gradient'], presets: [GRADIENT] });
  // The picker starts in single mode, so the preset must also bring up the gradient bar with its
  // stops.
  part('presets-color').click();
  expect([css(), stops(picker)]).toEqual([[GRADIENT], ['0%', '50%', '100%']]);
  picker.destroy();
});

test('a gradient keeps its direction, and after no colour comes one that is seen', () => {
  const { picker, part, css } = build({ value: GRADIENT.replace('90deg', '180deg') });
  drag(part('palette'), 1, 0);
  expect(css()[0]).toMatch(/^linear-gradient\(180deg, /);
  // The bar runs from left to right whatever the angle of the value, so that its markers match the
  // colours beneath them.
  expect(part('gradient-bar').style.backgroundImage).toMatch(/^linear-gradient\(90deg, /);
  picker.setCleared();
  // The one call is from the drag before: clearing from outside reports nothing.
  expect([picker.getValue(), css().length]).toEqual(['', 1]);
  drag(part('hue-bar'), 0.5, 0.5);
  expect(picker.getValue()).toBe('#00ffff');
  picker.setValue('transparent');
  drag(part('palette'), 0, 0);
  expect(picker.getValue()).toBe('#ffffff');
  picker.destroy();
});

test('the keyboard goes into the panel and back', async () => {
  const { picker, part } = build({ mode: ['single', 'gradient'] });
  picker.setOpen(false);
  const trigger = picker.rootElement.querySelector<HTMLElement>('.lm-color-picker-trigger')!;
  trigger.focus();
  await userEvent.keyboard('{Enter}');
  // Enter has put the focus on the first mode button. Tab goes to the second, and the focus must
  // return to it after the switch has rebuilt the panel.
  await userEvent.keyboard('{Tab}{Enter}');
  expect(picker.getValue()).toMatch(/^linear-gradient/);
  expect(document.activeElement!.textContent).toBe('渐变');
  part('format-select').querySelector<HTMLElement>('.lm-select')!.focus();
  await userEvent.keyboard('{Enter}{ArrowDown}{ArrowDown}{Enter}');
  // Choosing a format also rebuilds the panel, so the focus has to be in the new select.
  expect(part('format-select').contains(document.activeElement)).toBe(true);
  expect(part('rgb-input')).not.toBeNull();
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(trigger);
});

test('the owner decides whether a controlled picker is open', async () => {
  const onOpenChange = vi.fn();
  const { picker } = build({ open: false, onOpenChange });
  // `build` asks to open, but the owner holds `open` at false: the wish is reported once and the
  // panel stays hidden.
  expect([onOpenChange.mock.calls, picker._popupEl.hidden]).toEqual([[[true]], true]);
  picker.destroy();
});

test('a preset is checked while it is the colour', async () => {
  const onChangeComplete = vi.fn();
  const { picker, part, css } = build({ presets: ['#f5222d', '#1677ff'], onChangeComplete });
  // No value was given, so the default colour is the one that matches.
  expect(part('presets-color-checked').getAttribute('aria-label')).toBe('#1677ff');
  await userEvent.click(part('presets-color'));
  expect(css()).toEqual(['#f5222d']);
  expect(part('presets-color-checked').getAttribute('aria-label')).toBe('#f5222d');
  expect(onChangeComplete).toHaveBeenCalledOnce();
  picker.destroy();
});
