/*
 * Drives the font control in a real browser: one test edits members and checks the record reported
 * after each change, the other loads stored fonts and reads what the widgets show. `build` appends
 * a control and returns a spy that gets only the reported values. The control sits in a shared
 * variable that `size` and `sign` read, so `build` has to run before them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { setLang } from '../toolkit';
import { FontStyle } from './FontStyle';

let control: FontStyle | undefined;
afterEach(() => control?.destroy());

function build(font: unknown) {
  const changed = vi.fn();
  control = new FontStyle({ key: 'textStyle', default: font });
  control.on('config_update', ({ value }) => changed(value));
  document.body.append(control.el);
  return changed;
}

const size = () => control!.el.querySelector<HTMLInputElement>('.lm-input-number-input')!;
const sign = (text: string) => [...control!.el.querySelectorAll('button')].find((one) => one.textContent === text)!;

test('a font holds what its author has set: all else goes on following the theme', async () => {
  setLang('zh');
  const changed = build({ color: { mode: 'auto' } });
  await userEvent.fill(size(), '20');
  expect(changed).toHaveBeenLastCalledWith({ color: { mode: 'auto' }, fontSize: 20 });
  await userEvent.click(sign('B'));
  // The first click reports 'bold' and the second 'normal', which stays in the record as a choice
  // of its own. Only a missing value takes a member out.
  await userEvent.click(sign('B'));
  expect(changed).toHaveBeenLastCalledWith({ color: { mode: 'auto' }, fontSize: 20, fontWeight: 'normal' });
  await userEvent.fill(size(), '');
  expect(changed).toHaveBeenLastCalledWith({ color: { mode: 'auto' }, fontWeight: 'normal' });
  await userEvent.click(control!.el.querySelector('[title="跟随主题"]')!);
  expect(changed).toHaveBeenLastCalledWith({});
});

test.each([
  ['zh', '黑体'],
  ['en', '黑体'],
  ['zh', 'SimHei'],
])('in %s, a font that was saved as "%s" is known', (language, family) => {
  setLang(language);
  build({ fontFamily: family, fontSize: '18px', fontWeight: 700 });
  expect(control!.el.querySelector('.lm-select')!.textContent).toContain(language === 'zh' ? '黑体' : 'SimHei');
  expect(size().value).toBe('18');
  expect(sign('B').getAttribute('aria-pressed')).toBe('true');
  setLang('zh');
});
