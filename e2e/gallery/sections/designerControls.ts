/*
 * Makes a sample form for each kind of control that a designer panel can hold, in three versions:
 * set, not set and disabled. The examples give a title, a value and extra settings per kind;
 * settings flattens them into schema items, and withAll derives the other two versions from such
 * items. In the end layOut turns each list into real controls, with a stub context in place of the
 * designer. Changes made in the controls go nowhere, as the callback is empty.
 */
import type { ControlKind } from '../../../renderer/charts/core/definition/Block';
import type { PanelContext, SchemaItem } from '../../../renderer/dashboard/designer-panels/contracts';
import { layOut } from '../../../renderer/dashboard/designer-panels/index';
import type { Sample, Say } from '../section';

/**
 * One context serves all the forms. The cast on options admits an object with just the few entries
 * given here.
 */
const context: PanelContext = {
  options: {
    type: 1,
    // Controls that ask for a dataset get a rejected promise, so they show how they look without
    // one.
    biDataConfig: () => Promise.reject(new Error('no dataset here')),
    // Nothing is uploaded: the picked file gets a blob address that works only while this page is
    // open.
    uploadImage: (file) => Promise.resolve(URL.createObjectURL(file)),
    // Null stands for a dialog that was closed without a choice.
    askTarget: () => Promise.resolve(null),
  } as PanelContext['options'],
  sources: [],
  // Both columns have the same name and differ in uuid and aggregate, so controls have to tell the
  // sum from the average by more than the name.
  fields: () => ({
    indexs: [{ name: '大区', uuid: 'region' }],
    columns: [
      { name: '销售额', uuid: 'amount', aggregate: 'sum' },
      { name: '销售额', uuid: 'mean', aggregate: 'avg' },
    ],
    selectors: [],
    filters: [],
    tooltips: [],
  }),
  preview: () => undefined,
};

/** Where a text says a value. */
const place = (name: string) => `\${${name}}`;

/**
 * The third part is merged into the schema item last, so it can add settings such as option or
 * type and even replace the ones worked out from the title and value.
 */
type Example = [title: string, value: unknown, more?: Partial<SchemaItem>];

/** Settings of each kind, with a value that an author has set. The compiler names a kind that has none. */
const examples = (say: Say): Record<ControlKind, Example[]> => {
  // Values are numbers here, while the select example holds the string '2', so that sample also
  // shows a stored text matched against a numeric choice.
  const option = [
    { name: say('实线', 'Solid'), value: 1 },
    { name: say('虚线', 'Dashed'), value: 2 },
  ];
  const weights = [
    { name: say('常规', 'Regular'), value: 'normal' },
    { name: say('加粗', 'Bold'), value: 'bold' },
  ];
  // Field references are written with place, which turns 大区 into a dollar sign and the name in
  // braces. The label text example joins its parts into one string: the word for "custom", the
  // separator, then a paragraph with both references and a colon between them.
  return {
    input: [
      [say('文字', 'Text'), say('销售额', 'Sales'), { tip: say('显示在图表上方', 'Above the chart') }],
      [say('数字', 'Number'), 12, { type: 'number' }],
    ],
    select: [[say('线型', 'Line'), '2', { option }]],
    radio: [[say('方式', 'Way'), 1, { option }]],
    checkboxes: [[say('时间', 'Times'), [2], { option }]],
    switch: [
      [
        say('显示', 'Shown'),
        true,
        { children: [{ title: say('线宽', 'Width'), key: 'width', widget: 'slider', default: 40, show: true }] },
      ],
    ],
    slider: [[say('大小', 'Size'), 24]],
    colorPicker: [[say('颜色', 'Colour'), '#e4572e', { allowAuto: true }]],
    fontStyle: [
      [say('文字样式', 'Font'), { fontFamily: 'serif', fontSize: '20px', fontWeight: 'bold', color: '#e4572e' }],
    ],
    iconToggle: [[say('加粗', 'Bold'), 'bold', { type: 'fontWeight', option: weights }]],
    picture: [[say('图片', 'Picture'), '/static/logo.svg']],
    builtInPicture: [
      [say('背景图片', 'Ground'), '/static/backImgs/waves.svg'],
      [say('容器背景', 'Frame'), '/static/chartBackImgs/corners.svg', { pkey: 'style' }],
    ],
    tableStyle: [[say('表格样式', 'Table style'), 2]],
    gradient: [[say('渐变', 'Gradient'), 'linear-gradient(90deg, #4478e0 0%, #e4572e 100%)']],
    radius: [[say('圆角', 'Corners'), '4px 12px']],
    seriesColors: [
      [
        say('系列颜色', 'Series colours'),
        [
          { seriesName: 'a', color: '#e4572e', colorStops: [] },
          { seriesName: 'b', color: { mode: 'auto' }, colorStops: [] },
        ],
      ],
    ],
    rangeColors: [[say('按值着色', 'Colours by value'), { colorGroup: ['#84c69b', '#ffd166', '#e4572e'] }]],
    colourSteps: [
      [
        say('色阶', 'Steps'),
        [
          { color: '#84c69b', value: 0 },
          { color: '#e4572e', value: 50 },
        ],
        { extent: { min: 0, max: 100 } },
      ],
    ],
    pictures: [[say('多张图片', 'Pictures'), ['/static/logo.svg']]],
    icon: [[say('图标', 'Icon'), 'fa-truck']],
    customIcon: [[say('自定义图标', 'Own icon'), { type: 2, name: '/static/logo.svg' }]],
    iconSetting: [[say('按钮图标', 'Icon of a button'), { open: true, type: 2, icon: '/static/logo.svg' }]],
    fieldText: [
      [
        say('标签内容', 'Label text'),
        say('自定义', 'Custom').concat('**/*<p>'.concat(place('大区'), ': ', place('销售额(求和)'), '</p>')),
      ],
    ],
    fieldMarkup: [[say('提示内容', 'Hint'), `<p>${place('大区')}</p>`]],
    richContent: [[say('富文本', 'Rich text'), '<b>Aa</b>']],
    toolbar: [[say('工具栏', 'Toolbar'), [{ type: 1 }, { type: 4, text: say('前几项', 'First ones') }]]],
    seriesLabel: [
      [
        say('系列标签', 'Labels of series'),
        [{ name: '销售额(求和)', show: true }],
        { group: [{ title: say('显示', 'Shown'), key: 'show', widget: 'switch', default: true }] },
      ],
    ],
    tabPages: [[say('页签', 'Pages'), [{ title: say('概览', 'Overview'), type: 'a', icon: {} }]]],
    tabItems: [[say('标签页', 'Tabs'), [{ title: say('明细', 'Details'), id: 'a', order: 0 }]]],
    customButtons: [[say('自定义按钮', 'Own buttons'), [{ name: say('首页', 'Home') }]]],
    target: [[say('跳转目标', 'Target'), { reportName: say('销售总览', 'Sales overview') }]],
    region: [[say('地区', 'Region'), [{ value: '510000', label: '四川省' }]]],
    sizePair: [[say('间距', 'Distances'), [400, 200, '#fff']]],
    userText: [[say('水印文字', 'Watermark'), place('username')]],
    params: [[say('查询参数', 'Query parameters'), {}]],
    date: [[say('日期', 'Date'), '2026-05-01']],
    optionList: [
      [
        say('选项', 'Choices'),
        [
          { name: say('未完成', 'Open'), value: 0 },
          { name: say('已完成', 'Done'), value: 1 },
        ],
      ],
    ],
    filterScope: [[say('控制范围', 'Filters'), [{ id: 'a', name: say('趋势', 'Trend'), filed: '大区', isuse: true }]]],
    eventEditor: [
      [
        say('点击事件', 'Clicks'),
        [
          { position: 1, eventType: 1 },
          { position: 2, eventType: 3, content: { reportName: '销售总览' } },
        ],
      ],
    ],
    totals: [
      [
        say('合计', 'Totals'),
        [{ TotalName: say('小计', 'Subtotal'), TotalSelection: '大区', backgroundColor: '#ffe7ba' }],
        { option: [{ title: say('名称', 'Name'), key: 'TotalName', widget: 'input' }] as never },
      ],
    ],
    columnWidth: [[say('列宽', 'Widths'), 1, { option }]],
    columnAlign: [[say('对齐', 'Alignment'), 2, { option }]],
    headerGroups: [[say('表头分组', 'Header groups'), []]],
    stackGroups: [[say('堆叠', 'Stacks'), [], { noIndexs: true }]],
    markLine: [
      [
        say('参考线', 'Lines'),
        [{ title: say('目标', 'Goal'), color: '#e4572e', valueType: '固定值', fixedValue: 100 }],
        { option: [{ title: say('标题', 'Title'), key: 'title', widget: 'input' }] as never },
      ],
    ],
    axisValue: [[say('轴上位置', 'Place on the axis'), 100]],
  };
};

/**
 * The key joins kind and title, as in 'slider大小', so two examples of one kind need different
 * titles. It changes with the language, because the title does.
 */
const settings = (say: Say): SchemaItem[] =>
  Object.entries(examples(say)).flatMap(([widget, list]) =>
    list.map(([title, value, more]) => ({ title, key: widget + title, widget, default: value, ...more })),
  );

/**
 * Copies the items and leaves the given ones as they are. The children are spread last, so their
 * changed copies win over the originals; in the disabled form, the slider nested in the switch is
 * disabled as well.
 */
const withAll = (items: SchemaItem[], change: (item: SchemaItem) => Partial<SchemaItem>): SchemaItem[] =>
  items.map((item) => ({
    ...item,
    ...change(item),
    ...(item.children && { children: withAll(item.children, change) }),
  }));

/** Every control as it stands in a panel. */
export const controlSamples = (say: Say): Sample[] => {
  // The items are made once, together with the section, and building a sample again reuses them;
  // only the controls are new.
  const form = (label: string, items: SchemaItem[]): Sample => ({
    label,
    build(holder) {
      const built = layOut(items, context, () => {});
      // As wide as a panel.
      built.el.style.width = '260px';
      holder.append(built.el);
      // The result of layOut is handed back as it is, so the caller holds the built form itself
      // and not just its element.
      return built;
    },
  });
  // Each form calls settings anew and so has its own value objects. In the second, default is set
  // to undefined on purpose: the key is present and overwrites the example's value, where leaving
  // it out would keep it. Colour pickers get the automatic mode instead, and switches stay on.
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
