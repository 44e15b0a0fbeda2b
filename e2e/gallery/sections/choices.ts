/*
 * Builds the gallery section that shows switches, check boxes, radio groups and segmented controls
 * in their looks and states. Small curried helpers take the options of a sample up front and
 * return a builder, so no widget exists until that builder is called with a holder element. The
 * radio, segmented and check box group samples draw on one shared list of periods, so their looks
 * can be compared on the same choices.
 */
import { type CheckboxOptions, LmCheckbox } from '../../../renderer/widgets/choice/LmCheckbox';
import { LmCheckboxGroup } from '../../../renderer/widgets/choice/LmCheckboxGroup';
import { LmRadioGroup, type RadioGroupOptions } from '../../../renderer/widgets/choice/LmRadioGroup';
import { LmSegmented, type SegmentedOptions } from '../../../renderer/widgets/choice/LmSegmented';
import { LmSwitch, type SwitchOptions } from '../../../renderer/widgets/choice/LmSwitch';
import type { SectionFactory } from '../section';

export const choices: SectionFactory = (say) => {
  // The month is disabled, so each group made from this list also shows a choice that cannot be
  // taken beside the selected one.
  const periods = [
    { value: 'day', label: say('按日', 'Day') },
    { value: 'week', label: say('按周', 'Week') },
    { value: 'month', label: say('按月', 'Month'), disabled: true },
  ];
  // One widget is made per argument, in order and in the same holder; an empty object shows the
  // widget with its defaults.
  const switches =
    (...options: SwitchOptions[]) =>
    (holder: HTMLElement) =>
      options.map((option) => new LmSwitch(holder, option));
  const boxes =
    (...options: CheckboxOptions[]) =>
    (holder: HTMLElement) =>
      options.map((option) => new LmCheckbox(holder, option));
  // The options of the sample are spread last and win over the defaults: radios({}) starts on
  // 'day', and a sample with its own value would replace that.
  const radios = (options: RadioGroupOptions<string>) => (holder: HTMLElement) =>
    new LmRadioGroup(holder, { options: periods, value: 'day', ...options });
  const segments = (options: SegmentedOptions<string>) => (holder: HTMLElement) =>
    new LmSegmented(holder, { options: periods, value: 'week', ...options });
  return {
    id: 'choice',
    title: say('开关与选择', 'Switches and choices'),
    samples: [
      {
        label: say('开关', 'Switch'),
        build: switches({ checked: true }, {}, { size: 'small', checked: true }, { size: 'small' }),
      },
      {
        label: say('开关状态', 'Switch states'),
        build: switches({ checked: true, disabled: true }, { disabled: true }, { checked: true, loading: true }),
      },
      {
        label: say('复选框', 'Check box'),
        build: boxes(
          { children: say('显示合计', 'Show totals'), checked: true },
          { children: say('合并单元格', 'Merge cells') },
          { children: say('全部', 'All'), indeterminate: true },
          { children: say('禁用', 'Disabled'), checked: true, disabled: true },
        ),
      },
      {
        label: say('复选框组', 'Check box group'),
        // The value is a list here, as several boxes can be ticked, where the radio group takes a
        // single string.
        build: (holder) => new LmCheckboxGroup(holder, { options: periods, value: ['week'] }),
      },
      { label: say('单选', 'Radio'), build: radios({}) },
      { label: say('按钮式', 'Buttons'), build: radios({ optionType: 'button' }) },
      { label: say('实心按钮', 'Solid buttons'), build: radios({ optionType: 'button', buttonStyle: 'solid' }) },
      { label: say('小号按钮', 'Small buttons'), build: radios({ optionType: 'button', size: 'small' }) },
      { label: say('分段器', 'Segmented'), build: segments({}) },
      { label: say('小号分段器', 'Small segmented'), build: segments({ size: 'small' }) },
      { label: say('通栏分段器', 'Block segmented'), build: segments({ block: true }) },
      { label: say('禁用分段器', 'Disabled segmented'), build: segments({ disabled: true }) },
    ],
  };
};
