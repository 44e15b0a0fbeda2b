/*
 * Shows the slider as a single value, a range, with marks, with a number input, disabled and
 * upright, each built from its options by one helper.
 */
import { LmSlider, type SliderOptions } from '../../../renderer/widgets/slider/LmSlider';
import type { SectionFactory } from '../section';

export const sliders: SectionFactory = (say) => {
  // An upright slider needs a height of its own, while a level one grows to fill the row. The
  // style comes last, so it would replace any style given in the options.
  const slider = (options: SliderOptions) => (holder: HTMLElement) =>
    new LmSlider(holder, { ...options, style: options.vertical ? { height: '120px' } : { flex: '1' } });
  // Keys are positions on the scale, so the middle label sits at 50.
  const marks = { 0: '0', 50: say('一半', 'Half'), 100: '100' };
  return {
    id: 'slider',
    title: say('滑块', 'Slider'),
    samples: [
      { label: say('单值', 'Single'), build: slider({ value: 30 }) },
      { label: say('范围', 'Range'), build: slider({ range: true, value: [20, 60] }) },
      { label: say('刻度', 'Marks'), build: slider({ value: 30, marks }) },
      { label: say('数字输入', 'Number input'), build: slider({ value: 0.3, max: 1, step: 0.1, inputNumber: true }) },
      { label: say('禁用', 'Disabled'), build: slider({ value: 30, disabled: true }) },
      { label: say('竖向', 'Vertical'), build: slider({ value: 30, vertical: true, marks }) },
    ],
  };
};
