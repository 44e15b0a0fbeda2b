const words = (text: string) => text.split(' ');

/** What every control takes. Its value and its choices come from the form itself. */
const COMMON = words(
  'value options id style disabled readOnly placeholder title size variant bordered status autoFocus',
);
const TEXT = words('allowClear maxLength minLength showCount prefix suffix addonBefore addonAfter type autoComplete');
const LIST = [
  ...words('allowClear showSearch mode maxCount maxTagCount maxTagTextLength maxTagPlaceholder notFoundContent open'),
  ...words('listHeight placement virtual tokenSeparators popupMatchSelectWidth optionFilterProp fieldNames loading'),
  ...words('prefix'),
];
const DATES = [
  ...words('allowClear allowEmpty picker locale format showTime showNow showWeek showHour showMinute showSecond open'),
  ...words(
    'use12Hours hourStep minuteStep secondStep hideDisabledOptions inputReadOnly changeOnScroll order separator',
  ),
  ...words('placement prefix'),
];

/**
 * The settings that an author may make for each control of the component library. The library has others, by which a
 * control becomes another element of the page, such as a frame with a document of its own.
 */
const SETTINGS = {
  input: TEXT,
  textArea: words('allowClear maxLength minLength showCount rows autoSize'),
  number: words(
    'min max step precision controls keyboard changeOnWheel stringMode decimalSeparator prefix suffix addonBefore addonAfter',
  ),
  switch: words('checkedChildren unCheckedChildren loading'),
  checkbox: words('children indeterminate'),
  select: LIST,
  treeSelect: [
    ...LIST,
    ...words(
      'treeData multiple treeCheckable treeCheckStrictly showCheckedStrategy treeNodeFilterProp treeNodeLabelProp',
    ),
    ...words('treeDefaultExpandAll treeDefaultExpandedKeys treeLine'),
  ],
  cascader: [...LIST, ...words('multiple changeOnSelect expandTrigger showCheckedStrategy')],
  transfer: words('titles showSearch showSelectAll selectAllLabels oneWay pagination locale listStyle'),
  date: DATES,
  colour: words('allowClear presets format mode trigger placement disabledAlpha disabledFormat'),
  slider: words('min max step marks dots included range reverse vertical keyboard tooltip'),
  radio: words('name optionType buttonStyle block'),
  checkboxes: words('name'),
  rate: words('count allowHalf allowClear tooltips keyboard'),
} as const;

/** A widget's settings for the control of the component library. Functions come from the page. */
export function controlProps(control: keyof typeof SETTINGS, props: object): Record<string, unknown> {
  const allowed: readonly string[] = [...COMMON, ...SETTINGS[control]];
  const given = Object.entries(props).filter(
    ([key, value]) => typeof value === 'function' || key.startsWith('aria-') || allowed.includes(key),
  );
  return Object.fromEntries(given);
}
