/*
 * Shows pickers for days, months, years, times and ranges, along with the touch and inline forms.
 * Three helpers turn options into builders, one for each desktop picker, and samples that need
 * several widgets or the touch picker build them directly. Dates are fixed strings, so the preset
 * values look the same on any day.
 */
import { type DatePickerOptions, LmDatePicker } from '../../../renderer/widgets/dates/LmDatePicker';
import { LmMobileDatePicker } from '../../../renderer/widgets/dates/LmMobileDatePicker';
import { LmRangePicker, type RangePickerOptions } from '../../../renderer/widgets/dates/LmRangePicker';
import { LmTimePicker, type TimePickerOptions } from '../../../renderer/widgets/dates/LmTimePicker';
import type { SectionFactory } from '../section';

export const dates: SectionFactory = (say) => {
  // The text of a value follows the picker and its format: '2024-05-17' for a day, '2024-05' for a
  // month, '2024-05-17 08:30' with a time.
  const date = (options: DatePickerOptions) => (holder: HTMLElement) => new LmDatePicker(holder, options);
  const range = (options: RangePickerOptions) => (holder: HTMLElement) => new LmRangePicker(holder, options);
  const time = (options: TimePickerOptions) => (holder: HTMLElement) => new LmTimePicker(holder, options);
  // getDay gives 0 for Sunday and 6 for Saturday, the only days that 6 divides without remainder.
  // The preset 2024-05-17 is a Friday, so it is not itself disabled.
  const isWeekend = (day: Date) => day.getDay() % 6 === 0;
  return {
    id: 'date',
    title: say('日期与时间', 'Dates and times'),
    samples: [
      { label: say('日期', 'Day'), build: date({ value: '2024-05-17', allowClear: true, disabledDate: isWeekend }) },
      { label: say('月份', 'Month'), build: date({ picker: 'month', value: '2024-05' }) },
      { label: say('年份', 'Year'), build: date({ picker: 'year' }) },
      {
        label: say('状态', 'States'),
        // Each entry adds to a common value and width and would win over them, being spread last.
        // The cast gives the entries their type, since an array literal that map is called on has
        // no other source for it.
        build: (holder) =>
          (
            [
              { size: 'small' },
              { size: 'large', status: 'error' },
              { disabled: true },
              { variant: 'filled' },
            ] as DatePickerOptions[]
          ).map((options) => new LmDatePicker(holder, { value: '2024-05-17', style: { width: '140px' }, ...options })),
      },
      {
        label: say('日期范围', 'Range of days'),
        build: range({
          value: ['2024-05-08', '2024-06-12'],
          shortcuts: [{ text: say('第二季度', '2nd quarter'), value: ['2024-04-01', '2024-06-30'] }],
        }),
      },
      {
        label: say('月份范围', 'Range of months'),
        build: range({ picker: 'month', defaultValue: ['2024-03', '2025-02'] }),
      },
      { label: say('时间', 'Time'), build: time({ defaultValue: '08:30:00' }) },
      { label: say('时和分', 'Hours, minutes'), build: time({ format: 'HH:mm', minuteStep: 15 }) },
      {
        label: say('日期和时间', 'Day and time'),
        build: date({ format: 'yyyy-MM-dd HH:mm', value: '2024-05-17 08:30', min: '2024-05-06' }),
      },
      {
        label: say('时间范围', 'Range with times'),
        build: range({ format: 'yyyy-MM-dd HH:mm', value: ['2024-05-08 06:00', '2024-05-12 22:00'] }),
      },
      {
        label: say('触屏', 'Touch screen'),
        // The touch picker is handed its title, button texts and placeholder here, so they follow
        // the language of the gallery.
        build: (holder) =>
          new LmMobileDatePicker(holder, {
            title: say('开始时间', 'Start'),
            confirmText: say('确定', 'OK'),
            cancelText: say('取消', 'Cancel'),
            placeholder: say('请选择日期', 'Choose a date'),
            precision: 'datetime',
          }),
      },
      { label: say('内嵌', 'Inline'), build: date({ open: true, value: '2024-05-17' }) },
      { label: say('内嵌月份', 'Inline, months'), build: date({ open: true, picker: 'month', value: '2024-05' }) },
    ],
  };
};
