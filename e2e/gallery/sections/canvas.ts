/*
 * Shows the pickers and selects in two surroundings that can upset them: a dark board scaled by a
 * CSS transform, and a toolbar beside an editable cell. The same few options feed the different
 * widgets. Each build returns the widgets it made, so that the gallery can destroy them; the plain
 * elements around them stay in the holder.
 */
import { h } from '../../../renderer/widgets/base/h';
import { LmCascader } from '../../../renderer/widgets/cascader/LmCascader';
import { LmColorPicker } from '../../../renderer/widgets/colour-picker/LmColorPicker';
import { Select } from '../../../renderer/widgets/dashboard-select/Select';
import { LmDatePicker } from '../../../renderer/widgets/dates/LmDatePicker';
import { LmRangePicker } from '../../../renderer/widgets/dates/LmRangePicker';
import { LmTimePicker } from '../../../renderer/widgets/dates/LmTimePicker';
import { LmDropdown } from '../../../renderer/widgets/dropdown/LmDropdown';
import { LmSelect } from '../../../renderer/widgets/select/LmSelect';
import { LmTreeSelect } from '../../../renderer/widgets/tree-select/LmTreeSelect';
import type { SectionFactory } from '../section';

/** Widgets where they stand in the client: on a dark canvas of any scale, and in the toolbar of a sheet. */
export const canvas: SectionFactory = (say) => {
  const cities = [say('上海', 'Shanghai'), say('杭州', 'Hangzhou'), say('广州', 'Guangzhou')];
  // Carries value, label, title and key at once, so that the same objects serve the selects, the
  // cascader and the tree select, the last two as children of a region.
  const options = cities.map((label) => ({ value: label, label, title: label, key: label }));
  const regions = [
    { value: 'east', label: say('华东', 'East'), title: say('华东', 'East'), key: 'east', children: options },
  ];

  const filters = (scale: number) => (holder: HTMLElement) => {
    // Only the board is marked dark, whatever the mode of the page around it, and its colours come
    // from the theme's variables.
    const board = h('div').attr('data-theme', 'dark');
    board.css({ display: 'grid', gridTemplateColumns: 'repeat(3, 130px)', gap: '8px', padding: '12px' });
    // Three columns of 130, two gaps of 8 and twice 12 of padding make the 430 pixels.
    board.css({ background: 'var(--lm-color-bg-container)', color: 'var(--lm-color-text)', width: '430px' });
    board.css({ transform: `scale(${scale})`, transformOrigin: '0 0', height: '160px', boxSizing: 'border-box' });
    // A transform does not change the room an element takes in the layout, so the holder gets the
    // scaled height itself: 80px at 0.5 and 400px at 2.5. Without it the large board would cover
    // the next sample.
    holder.style.height = `${160 * scale}px`;
    holder.append(board.el);
    // This one is not given a holder and has to be added by hand. It is added before the others
    // are made, so it comes first in the grid though last in the returned list.
    const dashboardSelect = new Select(
      {},
      cities.map((name) => ({ name, value: name })),
    );
    board.child(dashboardSelect.el);
    return [
      new LmSelect(board.el, { options, value: options[0]!.value, showSearch: true, allowClear: true }),
      new LmSelect(board.el, { options, mode: 'multiple', value: [options[0]!.value], maxTagCount: 'responsive' }),
      new LmCascader(board.el, { options: regions }),
      new LmTreeSelect(board.el, { treeData: regions, treeCheckable: true, treeDefaultExpandAll: true }),
      new LmDatePicker(board.el, { value: '2024-05-17' }),
      new LmRangePicker(board.el, {}),
      new LmTimePicker(board.el, { defaultValue: '08:30:00' }),
      new LmColorPicker(board.el, {}),
      dashboardSelect,
    ];
  };

  return {
    id: 'canvas',
    title: say('画布与工具栏', 'Canvas and toolbar'),
    samples: [
      ...[0.5, 1, 2.5].map((scale) => ({ label: `${scale * 100} %`, wide: true, build: filters(scale) })),
      {
        label: say('工具栏', 'Toolbar'),
        wide: true,
        build: (holder) => {
          const bar = h('div').css({ display: 'flex', gap: '8px', width: '100%' }).el;
          // The handlers below only set styles on this cell and do not focus it again. Going on
          // typing after a choice therefore depends on the widgets leaving the focus and the caret
          // here.
          const cell = h('div').attr({ contenteditable: true, role: 'textbox', 'aria-label': say('单元格', 'Cell') });
          cell.css({ border: '1px solid var(--lm-color-border)', padding: '4px 8px', width: '300px' });
          cell.innerText(say('选择字体后继续输入', 'Choose a font and go on typing'));
          holder.append(bar, cell.el);
          const fonts = ['Arial', 'Georgia', 'Courier New'].map((value) => ({ value, label: value }));
          const sizes = [12, 14, 18, 24].map((key) => ({ key, label: String(key) }));
          return [
            new LmSelect(bar, {
              options: fonts,
              value: 'Arial',
              style: { width: '140px' },
              onChange: (family) => cell.css('fontFamily', family),
            }),
            new LmDropdown(bar, {
              items: sizes,
              children: say('字号', 'Size'),
              // The keys are the sizes themselves, so 18 becomes 18px.
              onClick: ({ key }) => cell.css('fontSize', `${key}px`),
            }),
            new LmColorPicker(bar, { onChange: (_colour, css) => cell.css('color', css) }),
          ];
        },
      },
    ],
  };
};
