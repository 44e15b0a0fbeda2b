import { LmRadioGroup } from '../../../renderer/widgets/choice/LmRadioGroup';
import { type FormOptions, LmForm } from '../../../renderer/widgets/form/LmForm';
import { LmFormItem } from '../../../renderer/widgets/form/LmFormItem';
import { LmInput } from '../../../renderer/widgets/input/LmInput';
import { LmInputNumber } from '../../../renderer/widgets/input/LmInputNumber';
import type { SectionFactory } from '../section';

export const forms: SectionFactory = (say) => {
  const build = (options: FormOptions) => (holder: HTMLElement) => {
    const form = new LmForm(holder, { style: { flex: '1' }, ...options });
    const name = new LmFormItem(form.nativeElement, { form, label: say('名称', 'Name'), rules: [{ required: true }] });
    const input = new LmInput(name.controlContainer, {
      onInput: (text) => {
        name.setValue(text);
        name.validate();
      },
    });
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
    ],
  };
};
