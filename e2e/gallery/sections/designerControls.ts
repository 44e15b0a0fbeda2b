import type { PanelContext, SchemaItem } from '../../../renderer/dashboard/designer-panels/contracts';
import { layOut } from '../../../renderer/dashboard/designer-panels/index';
import type { Sample, Say } from '../section';

const context: PanelContext = {
  options: {
    type: 1,
    biDataConfig: () => Promise.reject(new Error('no dataset here')),
    uploadImage: (file) => Promise.resolve(URL.createObjectURL(file)),
  } as PanelContext['options'],
  sources: [],
  fields: () => ({ indexs: [], columns: [], selectors: [], filters: [], tooltips: [] }),
  preview: () => undefined,
};

/** A setting of each kind, with a value that an author has set. */
const settings = (say: Say): SchemaItem[] => {
  const option = [
    { name: say('实线', 'Solid'), value: 1 },
    { name: say('虚线', 'Dashed'), value: 2 },
  ];
  const item = (widget: string, title: string, value: unknown, more: Partial<SchemaItem> = {}): SchemaItem => ({
    title,
    key: widget + title,
    widget,
    default: value,
    ...more,
  });
  return [
    item('input', say('文字', 'Text'), say('销售额', 'Sales'), { tip: say('显示在图表上方', 'Above the chart') }),
    item('input', say('数字', 'Number'), 12, { type: 'number' }),
    item('select', say('线型', 'Line'), '2', { option }),
    item('radio', say('方式', 'Way'), 1, { option }),
    item('checkboxes', say('时间', 'Times'), [2], { option }),
    item('switch', say('显示', 'Shown'), true, {
      children: [item('slider', say('线宽', 'Width'), 40, { show: true })],
    }),
    item('colorPicker', say('颜色', 'Colour'), '#e4572e', { allowAuto: true }),
    item('fontStyle', say('文字样式', 'Font'), {
      fontFamily: 'serif',
      fontSize: '20px',
      fontWeight: 'bold',
      color: '#e4572e',
    }),
    item('picture', say('图片', 'Picture'), '/static/logo.svg'),
    item('builtInPicture', say('背景图片', 'Ground'), '/static/backImgs/waves.svg'),
    item('builtInPicture', say('容器背景', 'Frame'), '/static/chartBackImgs/corners.svg', { pkey: 'style' }),
    item('tableStyle', say('表格样式', 'Table style'), 2),
  ];
};

const withAll = (items: SchemaItem[], change: (item: SchemaItem) => Partial<SchemaItem>): SchemaItem[] =>
  items.map((item) => ({
    ...item,
    ...change(item),
    ...(item.children && { children: withAll(item.children, change) }),
  }));

/** Every control as it stands in a panel. */
export const controlSamples = (say: Say): Sample[] => {
  const form = (label: string, items: SchemaItem[]): Sample => ({
    label,
    build(holder) {
      const built = layOut(items, context, () => {});
      holder.style.width = '260px';
      holder.append(built.el);
      return built;
    },
  });
  return [
    form(say('已设置', 'Set'), settings(say)),
    form(
      say('未设置，跟随主题', 'Not set, follows the theme'),
      withAll(settings(say), ({ widget }) => ({
        default: widget === 'colorPicker' ? { mode: 'auto' } : widget === 'switch' ? true : undefined,
      })),
    ),
    form(
      say('已禁用', 'Disabled'),
      withAll(settings(say), () => ({ disabled: true })),
    ),
  ];
};
