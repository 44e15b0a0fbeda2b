/*
 * Checks in a real page that a form row shows and clears its error at the right time, for rules
 * that answer at once and for one that answers late.
 */
import { expect, test } from 'vitest';
import { expectNoLeaks } from '../base/leakCheck';
import { LmForm } from './LmForm';
import { LmFormItem } from './LmFormItem';

test('a row shows its first error until it gets another value', async () => {
  await expectNoLeaks(() => {
    const form = new LmForm(document.body, { labelWidth: 90 });
    const item = new LmFormItem(form.nativeElement, {
      label: '名称',
      form,
      rules: [{ required: true }],
      initialValue: '',
    });
    const root = item.rootElement;
    const explain = root.querySelector<HTMLElement>('.lm-form-item-explain')!;
    expect(root.querySelector<HTMLElement>('.lm-form-item-label')!.style.width).toBe('90px');
    // The star comes from the required rule, and the colon is added because the label has none.
    expect(root.querySelector('.lm-form-item-label')!.textContent).toBe('*名称:');
    expect(explain.hidden).toBe(true);

    expect(item.validate()).toEqual(['名称是必填项']);
    expect([root.matches('.lm-form-item-has-error'), explain.textContent]).toEqual([true, '名称是必填项']);
    item.setValue('report');
    expect([root.matches('.lm-form-item-has-error'), explain.hidden]).toEqual([false, true]);
    expect(item.validate()).toBeUndefined();
    // The form destroys its registered rows. The second call must do no harm.
    form.destroy();
    form.destroy();
    expect(form.items.size).toBe(0);
  });
});

test('a late answer about an older value shows nothing', async () => {
  // Replaced when the validator runs, so the test decides when the answer arrives.
  let answer = (_text: string) => {};
  const validator = () => new Promise<string>((resolve) => (answer = resolve));
  const item = new LmFormItem(document.body, { rules: [{ validator }] });
  const result = item.validate();
  item.setValue('new');
  answer('taken');
  // The caller still gets the errors of the value that was checked; only the row ignores them.
  expect(await result).toEqual(['taken']);
  expect(item.rootElement.matches('.lm-form-item-has-error')).toBe(false);
  item.destroy();
});
