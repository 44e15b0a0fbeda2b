/*
 * Builds two forms that differ in layout and an editor for filter conditions. In a form, the items
 * are attached to the form's element first, and the controls then go into the items' control
 * containers. The name field alone is wired to validation; width and direction just show their
 * starting values. The condition editor gets its texts from the application's own locale files.
 */
import en from '../../../renderer/locales/en/chartshow.json';
import zh from '../../../renderer/locales/zh/chartshow.json';
import { LmRadioGroup } from '../../../renderer/widgets/choice/LmRadioGroup';
import { ConditionEditor } from '../../../renderer/widgets/conditions/ConditionEditor';
import { type FormOptions, LmForm } from '../../../renderer/widgets/form/LmForm';
import { LmFormItem } from '../../../renderer/widgets/form/LmFormItem';
import { LmInput } from '../../../renderer/widgets/input/LmInput';
import { LmInputNumber } from '../../../renderer/widgets/input/LmInputNumber';
import type { SectionFactory } from '../section';

export const forms: SectionFactory = (say) => {
  // A style in the options would replace the flex style as a whole, because the spread is shallow.
  const build = (options: FormOptions) => (holder: HTMLElement) => {
    const form = new LmForm(holder, { style: { flex: '1' }, ...options });
    const name = new LmFormItem(form.nativeElement, { form, label: say('名称', 'Name'), rules: [{ required: true }] });
    const input = new LmInput(name.controlContainer, {
      onInput: (text) => {
        // The item must have the new text before it validates, or the check would run on the
        // previous value.
        name.setValue(text);
        name.validate();
      },
    });
    // Runs once before anything is typed, so the required rule is checked against a field that has
    // no value yet.
    name.validate();
    const width = new LmFormItem(form.nativeElement, {
      form,
      label: say('宽度', 'Width'),
      extra: say('单位为像素', 'In pixels'),
    });
    const direction = new LmFormItem(form.nativeElement, { form, label: say('方向：', 'Direction:') });
    const directions = [say('横向', 'Landscape'), say('纵向', 'Portrait')];
    return [
      input,
      new LmInputNumber(width.controlContainer, { value: 300 }),
      new LmRadioGroup(direction.controlContainer, { options: directions, value: directions[0] }),
      form,
    ];
  };
  return {
    id: 'form',
    title: say('表单', 'Form'),
    samples: [
      { label: say('横向', 'Horizontal'), build: build({ labelWidth: 84 }) },
      { label: say('纵向', 'Vertical'), build: build({ layout: 'vertical' }) },
      {
        label: say('条件', 'Conditions'),
        wide: true,
        build: (holder) => {
          const editor = new ConditionEditor({
            prefix: 'gallery',
            // Looks up the key in both locale files and lets say pick between the two texts, so
            // the editor follows the gallery's language.
            t: (key) => say(zh[key as keyof typeof zh], en[key as keyof typeof en]),
            fields: [
              { name: say('大区', 'Region'), value: 'region', dataType: 3 },
              { name: say('金额', 'Amount'), value: 'amount', dataType: 2 },
              { name: say('下单日期', 'Order date'), value: 'day', dataType: 1 },
            ],
            // The column and data_type of the conditions below match the value and dataType of a
            // field above, such as amount with 2.
            template: (column = '') => ({ column, data_type: 3, type: 1, value: '', logic: 1 }),
            relativeDates: [{ name: say('本月初', 'Start of this month'), value: 'monthStart' }],
            groups: [
              {
                logic: 1,
                params: [
                  { column: 'region', data_type: 3, type: 2, value: say('华', 'East'), logic: 1 },
                  { column: 'amount', data_type: 2, type: 3, value: 1000, logic: 1 },
                ],
              },
              { logic: 2, params: [{ column: 'day', data_type: 1, type: 4, value: '2024-05-01' }] },
            ],
          });
          editor.el.style.flex = '1';
          // The editor takes no holder, so its element has to be added by hand.
          holder.append(editor.el);
          return editor;
        },
      },
    ],
  };
};
