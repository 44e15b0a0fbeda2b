/*
 * Builds the designer's four preset palette groups and finds the icon of a widget by its name.
 * Each palette entry pairs a widget with a title, a type, an icon and, where needed, a starting
 * schema whose option texts come from the translator. The groups are also built once while the
 * module loads, with String in place of the translator, to fill a map of icons. Because of that
 * early run, building the groups must not depend on loaded translations. Widgets outside these
 * groups get their icon from the render registry.
 */
import {
  AlignLeftOutlined,
  ApartmentOutlined,
  BgColorsOutlined,
  CalendarOutlined,
  CheckCircleOutlined,
  CheckSquareOutlined,
  ClockCircleOutlined,
  ContainerOutlined,
  CreditCardOutlined,
  DownSquareOutlined,
  FieldTimeOutlined,
  FileSearchOutlined,
  FileTextOutlined,
  FolderOpenOutlined,
  FontSizeOutlined,
  InsertRowBelowOutlined,
  LinkOutlined,
  MinusOutlined,
  NodeIndexOutlined,
  NumberOutlined,
  PaperClipOutlined,
  PartitionOutlined,
  PercentageOutlined,
  PictureOutlined,
  PoweroffOutlined,
  ProfileOutlined,
  ScheduleOutlined,
  SlidersOutlined,
  StarOutlined,
  SwapOutlined,
  TableOutlined,
  TeamOutlined,
  UnorderedListOutlined,
  UserOutlined,
} from '@ant-design/icons';
import type { TFunction } from 'i18next';
import type { ReactNode } from 'react';
import type { FormField } from '../../../contracts/form';
import type zh from '../../../locales/zh/pages/formDesigner.json';
import { widgetDefinition } from '../../render/registry';
import type { PaletteItemRecord } from '../store';
import type { PaletteGroup } from './groups';

/**
 * The widget name must be a key of the widget texts in the Chinese locale, so an entry without a
 * text there fails type checking. The type is a plain string, since palette types such as range,
 * void and link stand beside the usual schema types.
 */
const item = (
  widget: keyof typeof zh.widget,
  title: string,
  type: string,
  icon: ReactNode,
  defaultSchema?: Partial<FormField>,
): PaletteItemRecord => ({ widget, title, type, icon, defaultSchema });

/**
 * Both helpers are functions so that each palette entry gets its own empty properties object. With
 * one shared constant, a field added in place to one list would turn up in the others.
 */
const rows = () => ({ items: { type: 'object' as const, properties: {} } });
const group = () => ({ properties: {} });

/** The palette's own groups, with first options in the author's language. Registered widgets bring theirs, which come after these. */
export function defaultPaletteGroups(t: TFunction): PaletteGroup[] {
  // The number may be a text such as 1-1, which the nested options below use.
  const option = (number: number | string) => t('setting.newOption', { number });
  const names = [1, 2, 3].map(option);
  // Value and label of an option are the same translated text, so the author's language at build
  // time also decides the values. Several entries share these arrays, so code that changes a
  // schema in place has to copy them first.
  const choices = { enum: names, enumNames: names };
  // Unlike the flat choices, tree nodes keep a value that doesn't depend on the language:
  // leaf('1-2') has the value 1-2 and a translated label.
  const leaf = (number: number | string) => ({ label: option(number), value: String(number) });
  // Two top nodes, 1 with the children 1-1 and 1-2, and 2 without any, so that nesting shows at
  // once.
  const tree = [{ ...leaf(1), children: [leaf('1-1'), leaf('1-2')] }, leaf(2)];
  return [
    {
      key: 'base',
      title: 'Base',
      items: [
        item('input', '单行文本', 'string', <FontSizeOutlined />),
        item('textArea', '多行文本', 'string', <AlignLeftOutlined />),
        item('inputNumber', '数字', 'number', <NumberOutlined />),
        item('select', '下拉单选', 'string', <DownSquareOutlined />, choices),
        item('multiSelect', '下拉多选', 'array', <UnorderedListOutlined />, choices),
        item('radio', '单选框', 'string', <CheckCircleOutlined />, choices),
        item('checkboxes', '多选框', 'array', <CheckSquareOutlined />, choices),
        item('switch', '开关', 'boolean', <PoweroffOutlined />),
        item('date', '日期', 'string', <CalendarOutlined />, { format: 'date' }),
        item('dateRange', '日期范围', 'range', <ScheduleOutlined />, { format: 'date' }),
        item('time', '时间', 'string', <ClockCircleOutlined />, { format: 'time' }),
        item('timeRange', '时间范围', 'range', <FieldTimeOutlined />, { format: 'time' }),
        item('rate', '评分', 'number', <StarOutlined />),
        item('slider', '滑块', 'number', <SlidersOutlined />, { min: 0, max: 100 }),
        item('percentSlider', '百分比滑块', 'string', <PercentageOutlined />),
        item('color', '颜色', 'string', <BgColorsOutlined />),
      ],
    },
    {
      key: 'advanced',
      title: 'Advanced',
      items: [
        item('upload', '附件', 'array', <PaperClipOutlined />),
        item('imageUpload', '图片', 'array', <PictureOutlined />),
        item('richText', '富文本', 'string', <FileTextOutlined />),
        item('cascader', '级联选择', 'array', <ApartmentOutlined />, { props: { options: tree } }),
        item('treeSelect', '树选择', 'string', <PartitionOutlined />, { props: { options: tree } }),
        item('transfer', '穿梭框', 'array', <SwapOutlined />, choices),
        item('departmentPicker', '部门', 'string', <TeamOutlined />),
        item('employeePicker', '人员', 'string', <UserOutlined />),
        item('uniqueCheckInput', '查重文本', 'string', <FileSearchOutlined />),
        item('urlInput', '网址', 'string', <LinkOutlined />),
      ],
    },
    {
      key: 'layout',
      title: 'Layout',
      items: [
        item('collapse', '分组', 'object', <ContainerOutlined />, group()),
        item('subInline', '行内分组', 'object', <ProfileOutlined />, group()),
        item('divider', '分割线', 'void', <MinusOutlined />),
        item('tableList', '表格', 'array', <TableOutlined />, rows()),
        item('drawerList', '抽屉列表', 'array', <InsertRowBelowOutlined />, rows()),
        item('tabList', '标签页列表', 'array', <FolderOpenOutlined />, rows()),
        item('cardList', '卡片列表', 'array', <CreditCardOutlined />, rows()),
      ],
    },
    {
      key: 'business',
      title: '业务控件',
      items: [
        item('linkedFormPicker', '关联表单', 'link', <NodeIndexOutlined />, {
          // Its value is a record, which this one widget shows.
          type: 'object',
          widgetType: 'field',
          props: {
            placeholder: t('setting.chooseLinked'),
            linkedForm: { formId: '', displayField: '', displayFields: [] },
          },
        }),
      ],
    },
  ];
}

/**
 * String returns the translation key and ignores the number, which does no harm here because
 * titles and schemas are thrown away and only the icons are kept. If a widget stood in two groups,
 * the later icon would win.
 */
const ICONS = new Map(
  defaultPaletteGroups(String as never).flatMap(({ items }) => items.map(({ widget, icon }) => [widget, icon])),
);

/**
 * A built-in icon goes before a registered one. The registry is asked at call time, so widgets
 * registered after this module loaded are found too. The result is undefined if neither place has
 * an icon.
 */
export const widgetIcon = (widget: string): ReactNode => ICONS.get(widget) ?? widgetDefinition(widget)?.palette?.icon;
