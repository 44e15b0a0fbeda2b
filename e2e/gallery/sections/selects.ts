/*
 * Lays out the select widgets in their modes, sizes, looks and states, with the touch and
 * dashboard variants at the end. The samples draw on the same small city list, its grouped form,
 * or a generated list of ten thousand customers. Two small helpers turn options into builders, one
 * for any select and one for multiple choice with a default selection. Samples that compare
 * variants return a list of widgets instead of a single one.
 */
import { Select } from '../../../renderer/widgets/dashboard-select/Select';
import { LmMobileSelect } from '../../../renderer/widgets/mobile/LmMobileSelect';
import { LmSelect, type SelectMode, type SelectOptions } from '../../../renderer/widgets/select/LmSelect';
import type { SectionFactory } from '../section';

export const selects: SectionFactory = (say) => {
  // Several samples rely on the order and the values: the first two cities form the first group,
  // and values such as 'hz' or 'cd' are named as selections. Beijing is disabled so that a list
  // shows an option that can't be picked.
  const cities = [
    { value: 'sh', label: say('上海', 'Shanghai') },
    { value: 'hz', label: say('杭州', 'Hangzhou') },
    { value: 'bj', label: say('北京', 'Beijing'), disabled: true },
    { value: 'gz', label: say('广州', 'Guangzhou') },
    { value: 'cd', label: say('成都', 'Chengdu') },
  ];
  // The slices split the list after two entries: Shanghai and Hangzhou fall under the first
  // heading, the remaining three under the second.
  const groups = [
    { label: say('华东', 'East'), options: cities.slice(0, 2) },
    { label: say('其他', 'Others'), options: cities.slice(2) },
  ];
  // Values count from 0 and labels from 1, so the sample that selects 4999 shows customer 5000,
  // halfway down the list. A selection that deep also shows how the list opens away from its
  // start.
  const many = Array.from({ length: 10_000 }, (_, index) => ({
    value: index,
    label: say(`客户 ${index + 1}`, `Customer ${index + 1}`),
  }));
  const placeholder = say('请选择城市', 'Choose a city');
  // Options come first and the holder later, so nothing is created until the gallery builds the
  // sample. The type parameters carry through, which ties the type of the value to that of the
  // options and the mode.
  const select =
    <Value, Mode extends SelectMode = undefined>(options: SelectOptions<Value, Mode>) =>
    (holder: HTMLElement) =>
      new LmSelect(holder, options);
  // The sample's own options are spread last and replace the defaults as a whole. An empty
  // defaultValue therefore gives an empty select showing its placeholder, not one with the two
  // default cities.
  const several = (options: Partial<SelectOptions<string, 'multiple'>>) =>
    select<string, 'multiple'>({ mode: 'multiple', options: cities, defaultValue: ['sh', 'hz'], ...options });
  return {
    id: 'select',
    title: say('选择器', 'Select'),
    samples: [
      { label: say('单选', 'Single'), build: select({ options: cities, placeholder }) },
      {
        label: say('搜索与清除', 'Search, clear'),
        build: select({ options: cities, value: 'hz', showSearch: true, allowClear: true }),
      },
      {
        label: say('分组', 'Groups'),
        build: select({ options: groups, placeholder, showCheckIcon: true, value: 'cd' }),
      },
      { label: say('一万项', '10,000 options'), build: select({ options: many, value: 4999, showSearch: true }) },
      { label: say('多选', 'Several'), build: several({ placeholder, allowClear: true }) },
      { label: say('多选占位', 'Several, empty'), build: several({ placeholder, defaultValue: [] }) },
      {
        label: say('自适应标签', 'Responsive'),
        build: several({
          defaultValue: ['sh', 'hz', 'gz', 'cd'],
          maxTagCount: 'responsive',
          style: { width: '220px' },
        }),
      },
      { label: say('多选小号', 'Several, small'), build: several({ size: 'small', maxTagCount: 1 }) },
      {
        label: say('大小', 'Sizes'),
        // One select per size goes into the same holder, and the list of them is returned so that
        // each can be reached later. The constant assertion keeps the sizes as literal types,
        // which the option requires.
        build: (holder) =>
          (['small', 'middle', 'large'] as const).map(
            (size) => new LmSelect(holder, { options: cities, value: 'sh', size, style: { width: '120px' } }),
          ),
      },
      {
        label: say('外观', 'Looks'),
        build: (holder) =>
          (['filled', 'borderless', 'underlined'] as const).map(
            (variant) => new LmSelect(holder, { options: cities, value: 'sh', variant, style: { width: '120px' } }),
          ),
      },
      {
        label: say('状态', 'States'),
        // Error and warning change the status of a select that still works, while the third one is
        // disabled altogether.
        build: (holder) => [
          new LmSelect(holder, { options: cities, value: 'sh', status: 'error', style: { width: '120px' } }),
          new LmSelect(holder, { options: cities, value: 'sh', status: 'warning', style: { width: '120px' } }),
          new LmSelect(holder, { options: cities, value: 'sh', disabled: true, style: { width: '120px' } }),
        ],
      },
      { label: say('多选禁用', 'Several, disabled'), build: several({ disabled: true }) },
      {
        label: say('加载中', 'Loading'),
        build: select({ options: cities.slice(0, 2), placeholder, loading: true }),
      },
      {
        label: say('触屏', 'Touch screen'),
        // The second select picks by value, so 3 and 4 stand for customers 4 and 5.
        build: (holder) => [
          new LmMobileSelect(holder, { options: cities, placeholder, title: say('城市', 'City'), allowClear: true }),
          new LmMobileSelect(holder, { options: many, value: [3, 4], mode: 'multiple', showSearch: true }),
        ],
      },
      {
        label: say('仪表板', 'Dashboard'),
        build: (holder) => {
          // This widget wants its items with a name where the others have a label. The disabled
          // mark is not carried over, so Beijing is an ordinary item here.
          const items = cities.map(({ label, value }) => ({ name: label, value }));
          const dashboardSelect = new Select({ columnName: say('城市', 'City') }, items);
          dashboardSelect.setStyle({ width: '160px' });
          dashboardSelect.wrapperEl.css({
            height: '32px',
            border: '1px solid var(--lm-color-border)',
            borderRadius: '6px',
          });
          // Unlike the other selects, this one is not given a holder, so its element is placed by
          // hand.
          holder.append(dashboardSelect.el.el);
          return dashboardSelect;
        },
      },
    ],
  };
};
