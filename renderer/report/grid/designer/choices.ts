import type { AggregationName } from '../../../kernel/aggregation';
import { CompareType, LogicType, type OrderCode, StrFilterType } from '../../../kernel/conditions';
import { DateTimeType } from '../../../kernel/relativeDates';
import type { OfferedText } from '../../../widgets/conditions/operators';
import '../texts';

/** An entry of a choice list. Names are shown in the display language by the widgets that list them. */
export interface Choice<Value = number> {
  name: string;
  value: Value;
}

const choices = <Value>(entries: readonly (readonly [name: string, value: Value])[]): Choice<Value>[] =>
  entries.map(([name, value]) => ({ name, value }));

// ---- kinds of cells
export const cellTypeDict: Readonly<Record<number, string>> = { 2: '数据单元格', 5: '公式单元格', 6: '普通单元格' };
export const dataTypeDict: Readonly<Record<string, 'text' | 'number' | 'date'>> = {
  文本: 'text',
  数值: 'number',
  日期: 'date',
};
export const cellDataTypeDict: Readonly<Record<string, string>> = {
  text: '文本',
  string: '文本',
  number: '数值',
  date: '日期',
};
export const valueTypeDict: Readonly<Record<string, 'image' | 'barcode' | 'qrcode'>> = {
  图片: 'image',
  条形码: 'barcode',
  二维码: 'qrcode',
};
/** By name, and by the codes of older cells. */
export const cellValueTypeDict: Readonly<Record<string, string>> = {
  image: '图片',
  2: '图片',
  barcode: '条形码',
  12: '条形码',
  qrcode: '二维码',
  3: '二维码',
};
/** The kinds that have a dialog for number formats. */
export const formatKey: readonly string[] = ['文本', '数值', '日期'];

const grouping = (...titles: string[]) => titles.map((title) => ({ key: title, title }));
export const report_grouping = grouping('分组', '汇总', '列表');
export const default_report_grouping = grouping('默认');

// ---- expansion
/** @public */
export const cellExpansonDict: Readonly<Record<string, string>> = {
  none: '不扩展',
  down: '向下扩展',
  right: '向右扩展',
  both: '双向扩展',
};
/** @public */
export const tcellExpansonDict: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(cellExpansonDict).map(([expansion, title]) => [title, expansion]),
);
/** @public */
export const cellExpansons = choices(Object.entries(tcellExpansonDict));
/** A list only grows in one direction. @public */
export const listCellExpansons = cellExpansons.filter(({ value }) => value !== 'both');

// ---- what bound cells show
interface Compute {
  title: string;
  value: string;
  /** Whether it means something for texts and dates, too. */
  isForAll: boolean;
}
/** In the order in which authors look for them, with the names that templates have for them. Reports offer not all. */
const COMPUTES: Readonly<Record<AggregationName | 'counta', Compute | undefined>> = {
  sum: { title: '求和', value: 'sum', isForAll: false },
  mean: { title: '平均值', value: 'avg', isForAll: false },
  max: { title: '最大值', value: 'max', isForAll: true },
  min: { title: '最小值', value: 'min', isForAll: true },
  count: { title: '计数', value: 'count', isForAll: true },
  counta: { title: '非空计数', value: 'counta', isForAll: true },
  dcount: { title: '去重计数', value: 'distinctcount', isForAll: true },
  head: { title: '第一个', value: 'first', isForAll: true },
  tail: { title: '最后一个', value: 'tail', isForAll: true },
  sumEmpty: undefined,
  meanEmpty: undefined,
  weightMean: undefined,
};
const computes = Object.values(COMPUTES).filter((one) => one !== undefined);
const offered = (list: readonly Compute[]) => choices(list.map(({ title, value }) => [title, value] as const));
export const numberComputes = offered(computes);
export const strComputes = offered(computes.filter(({ isForAll }) => isForAll));
export const mergesDict = choices([
  ['合并', 1],
  ['不合并', 0],
]);
export const orderDict = choices([
  ['升序', 'asc'],
  ['降序', 'desc'],
]);
export const headFunDict = choices([
  ['筛选', 1],
  ['排序', 2],
]);

// ---- pictures and codes
export const scaleTypeDict = choices([
  ['拉伸', 1],
  ['平铺', 2],
  ['填充', 3],
  ['适应', 4],
]);
/** The names are those that the code generator knows. */
export const barcodeTypeDict = choices([
  ['CODE128', 1],
  ['CODE39', 2],
  ['EAN13', 3],
  ['EAN8', 4],
  ['UPC', 5],
  ['ITF14', 6],
]);
export const codeTypeDict = choices([['QRCode', 1]]);

// ---- number formats, by the codes of a cell's format
export const quantile = choices([
  ['无', 0],
  ['千分位', 1],
  ['万分位', 2],
]);
export const multiplying = choices([
  ['无', 0],
  ['千', 1],
  ['万', 2],
  ['百万', 3],
  ['亿', 4],
  ['%', 5],
]);
export const decimal = choices([
  ['默认', 0],
  ['0', 5],
  ['0.0', 1],
  ['0.00', 2],
  ['0.000', 3],
  ['0.0000', 4],
]);
/** Patterns of dates. */
export const date = choices(
  ['yyyy-MM-dd', 'yyyy/MM/dd', 'yyyy年MM月dd日', 'yyyy-MM', 'yyyy', 'MM-dd', 'yyyy-MM-dd HH:mm:ss', 'HH:mm:ss'].map(
    (pattern) => [pattern, pattern] as const,
  ),
);

// ---- looks
/** @public */
export const fontSizem = choices(
  [9, 10, 11, 12, 13, 14, 16, 18, 20, 22, 24, 28, 36, 48].map((size) => [`${size}`, size]),
);
export const border_style = choices([
  ['细线', 'thin'],
  ['中等线', 'medium'],
  ['粗线', 'thick'],
  ['虚线', 'dashed'],
  ['点线', 'dotted'],
  ['双线', 'double'],
]);
export const horizontally = choices([
  ['左对齐', 'left'],
  ['居中', 'center'],
  ['右对齐', 'right'],
]);
export const centerVertically = choices([
  ['顶端对齐', 'top'],
  ['垂直居中', 'middle'],
  ['底端对齐', 'bottom'],
]);
/** Pixels of the lines in a diagonal header, by their style. */
export const slashLineWidthDict = choices([
  ['细线', 1],
  ['中等线', 2],
  ['粗线', 3],
]);

// ---- conditions
export const logicDict = choices([
  ['且', LogicType.And],
  ['或', LogicType.Or],
]);
const conditions = <Code extends number>(names: Readonly<Record<Code, string>>) =>
  choices(Object.entries<string>(names).map(([code, name]) => [name, Number(code)]));
export const filter_condition = conditions<OrderCode>({
  [CompareType.Equal]: '等于',
  [CompareType.NoEqual]: '不等于',
  [CompareType.GreaterThan]: '大于',
  [CompareType.GreaterEqual]: '大于等于',
  [CompareType.LessThan]: '小于',
  [CompareType.LessEqual]: '小于等于',
  [CompareType.Null]: '为空',
  [CompareType.NoNull]: '不为空',
});
export const str_filter_condition = conditions<OfferedText>({
  [StrFilterType.Match]: '等于',
  [StrFilterType.Contain]: '包含',
  [StrFilterType.Null]: '为空',
  [StrFilterType.StartWith]: '开头是',
  [StrFilterType.EndWith]: '结尾是',
  [StrFilterType.NoMatch]: '不等于',
  [StrFilterType.NoContain]: '不包含',
  [StrFilterType.NoNull]: '不为空',
  [StrFilterType.NoStartWith]: '开头不是',
  [StrFilterType.NoEndWith]: '结尾不是',
});
export const timeTypeDict = choices([
  ['固定日期', 1],
  ['动态日期', 2],
]);
export const dateTimeTypeDict = choices(Object.entries(DateTimeType));
