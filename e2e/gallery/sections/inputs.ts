/*
 * Shows text inputs, number inputs and rich text editors in their various states. The text helper
 * makes one input from a sample's options, while numbers makes a row of them, one for each set of
 * options it is given. Neither adds defaults, so what a sample states is all that its widget
 * receives. The report name declared at the top is reused as the starting text in many samples.
 */
import { icon, SEARCH_OUTLINED_SVG } from '../../../renderer/widgets/base/icons';
import { type InputOptions, LmInput } from '../../../renderer/widgets/input/LmInput';
import { type InputNumberOptions, LmInputNumber } from '../../../renderer/widgets/input/LmInputNumber';
import { LmRichText } from '../../../renderer/widgets/rich-text/LmRichText';
import type { SectionFactory } from '../section';

export const inputs: SectionFactory = (say) => {
  const text = (options: InputOptions) => (holder: HTMLElement) => new LmInput(holder, options);
  const numbers =
    (...options: InputNumberOptions[]) =>
    (holder: HTMLElement) =>
      options.map((option) => new LmInputNumber(holder, option));
  // Has 4 characters in Chinese and 11 in English, so it exceeds the maxLength of 3 in the sample
  // for texts that are too long in either language.
  const name = say('销售日报', 'Daily sales');
  return {
    id: 'input',
    title: say('输入框', 'Input'),
    samples: [
      { label: say('占位', 'Placeholder'), build: text({ placeholder: say('请输入报表名称', 'Name of the report') }) },
      { label: say('可清除', 'Clearable'), build: text({ defaultValue: name, allowClear: true }) },
      { label: say('前缀', 'Prefix'), build: text({ prefix: '#', defaultValue: '1677ff', size: 'small' }) },
      {
        label: say('后缀', 'Suffix'),
        build: text({
          suffix: icon(SEARCH_OUTLINED_SVG),
          placeholder: say('搜索字段', 'Search fields'),
          size: 'large',
        }),
      },
      { label: say('密码', 'Password'), build: text({ type: 'password', defaultValue: 'secret' }) },
      { label: say('计数', 'Count'), build: text({ showCount: true, maxLength: 10, defaultValue: name }) },
      { label: say('超长', 'Too long'), build: text({ showCount: true, maxLength: 3, defaultValue: name }) },
      { label: say('禁用', 'Disabled'), build: text({ disabled: true, defaultValue: name, allowClear: true }) },
      { label: say('错误', 'Error'), build: text({ status: 'error', defaultValue: name }) },
      { label: say('警告', 'Warning'), build: text({ status: 'warning', defaultValue: name, prefix: '@' }) },
      { label: say('填充', 'Filled'), build: text({ variant: 'filled', defaultValue: name }) },
      { label: say('无边框', 'Borderless'), build: text({ variant: 'borderless', defaultValue: name }) },
      {
        label: say('附加', 'Addons'),
        build: text({ addonBefore: 'https://', addonAfter: '.com', defaultValue: 'example' }),
      },
      {
        label: say('数字', 'Number'),
        build: numbers(
          { defaultValue: 3 },
          { defaultValue: 3, size: 'small' },
          { defaultValue: 10, max: 10 },
          {
            defaultValue: 50,
            // The formatter and the parser must undo each other: 50 is shown as 50% and read back
            // as 50. Null becomes an empty text, because the template would otherwise print null%.
            formatter: (value) => (value === null ? '' : `${value}%`),
            parser: (t) => t.replace('%', ''),
          },
        ),
      },
      {
        label: say('数字状态', 'Number states'),
        build: numbers(
          { defaultValue: 3, disabled: true },
          { defaultValue: 3, status: 'error' },
          { placeholder: say('数量', 'Count'), controls: false },
          { defaultValue: 1.5, step: 0.5, precision: 1, size: 'large' },
        ),
      },
      {
        label: say('富文本', 'Rich text'),
        wide: true,
        build: (holder) => {
          // The name is inserted into the markup as it stands, so a name containing < or & would
          // be read as HTML. Both editors get the same string, and the second one is disabled.
          const value = `<p>${say('本月销售额', 'Sales of this month')} <b style="color: #c8553d">${name}</b></p>`;
          return [new LmRichText(holder, { value }), new LmRichText(holder, { value, disabled: true })];
        },
      },
    ],
  };
};
