/*
 * Shows the colour picker in its sizes, with text, with gradients and presets, and without alpha.
 * Each sample hands its option sets to one helper, which puts a picker per set into the holder.
 */
import { LmColorPicker } from '../../../renderer/widgets/colour-picker/LmColorPicker';
import type { ColorPickerOptions } from '../../../renderer/widgets/colour-picker/types';
import type { SectionFactory } from '../section';

export const colours: SectionFactory = (say) => {
  const pickers =
    (...options: ColorPickerOptions[]) =>
    (holder: HTMLElement) =>
      options.map((option) => new LmColorPicker(holder, option));
  // The last entry has eight digits: its 80 is an alpha of 128/255, about half transparent. The
  // slice(3) below starts at '#52c41a' and keeps this entry.
  const colors = ['#f5222d', '#fa8c16', '#fadb14', '#52c41a', '#1677ff', '#722ed1', '#00000080'];
  const gradient = 'linear-gradient(90deg, #1677ff 0%, #52c41a 50%, #fadb14 100%)';
  // Presets come in two forms below: labelled groups with their own colours, and the plain list.
  return {
    id: 'colour',
    title: say('颜色', 'Colour'),
    samples: [
      { label: say('尺寸', 'Sizes'), build: pickers({ size: 'small' }, {}, { size: 'large' }, { disabled: true }) },
      {
        label: say('文字', 'With text'),
        build: pickers({ showText: true }, { showText: true, value: '#1677ff80', format: 'rgb' }),
      },
      {
        label: say('渐变与预设', 'Gradient, presets'),
        build: pickers({
          value: gradient,
          mode: ['single', 'gradient'],
          allowClear: true,
          allowAuto: true,
          presets: [
            { label: say('推荐', 'Recommended'), colors },
            { label: say('最近', 'Recent'), colors: colors.slice(3), defaultOpen: false },
          ],
        }),
      },
      { label: say('不透明', 'Opaque only'), build: pickers({ disabledAlpha: true, format: 'hsb', presets: colors }) },
    ],
  };
};
