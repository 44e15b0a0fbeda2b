/*
 * Defines the shape of a problem and the wording of its message. The Chinese templates are
 * themselves the keys for `displayText`: `say` translates a template first and fills in the values
 * afterwards, so a value never affects the lookup. A placeholder without a value stays as it is,
 * and braces within a value are not filled again.
 */
import { displayText, extendDisplayTexts } from '../../../../widgets/base/texts';

export type RefCategory = 'binding' | 'formula' | 'group' | 'tree' | 'paging' | 'warn' | 'drill' | 'param';

/** A name in the template that leads nowhere. */
export interface ReportRefProblem {
  /** "error": the report may fail; "warn": its numbers may be wrong. */
  severity: 'error' | 'warn';
  category: RefCategory;
  /** Empty for query parameters. */
  sheetName: string;
  cellLabel: string;
  refKind: 'source' | 'field' | 'cell';
  /**
   * As the template spells it, such as `list!B2`. Empty where something is lacking instead of
   * lost, as with a measure without an aggregate.
   */
  badValue: string;
  sourceName?: string;
  /** What there is instead. */
  available?: readonly string[];
  message: string;
}

export const REF_CATEGORY_LABEL: Record<RefCategory, string> = {
  binding: '数据绑定',
  formula: '公式',
  group: '分组',
  tree: '树形报表',
  paging: '分页',
  warn: '预警',
  drill: '穿透',
  param: '查询参数',
};

const MOST_NAMES = 8;
/**
 * Kept by the array itself, not by its contents: a list must not change once it has been through
 * `truncate`, or its old text comes back.
 */
const lists = new WeakMap<readonly string[], string>();

/** The first names, and how many there are. Thousands of problems may share a list. */
export function truncate(names: readonly string[]): string {
  let text = lists.get(names);
  if (text === undefined) {
    // An empty list reads 无.
    const shown = names.slice(0, MOST_NAMES).join(displayText('、')) || displayText('无');
    text = names.length > MOST_NAMES ? say('{names} 等 {count} 个', { names: shown, count: names.length }) : shown;
    lists.set(names, text);
  }
  return text;
}

/** A text with its values, which may hold anything. */
export const say = (chinese: string, values: Readonly<Record<string, string | number>>): string =>
  displayText(chinese).replace(/\{(\w+)\}/g, (whole, name: string) => String(values[name] ?? whole));

// A key must match the template passed to `say` to the letter, placeholders included. Translations
// may put the placeholders in another order, as the one for a missing field does with `value` and
// `source`, because they are filled by name.
extendDisplayTexts({
  数据绑定: 'Binding',
  公式: 'Formula',
  树形报表: 'Tree',
  分页: 'Paging',
  预警: 'Warning',
  穿透: 'Drill-through',
  查询参数: 'Query parameters',
  无: 'None',
  未命名: 'without a name',
  '{names} 等 {count} 个': '{names} and others, {count} in all',
  '{label}：{message}': '{label}: {message}',
  '单元格 {cell}': 'Cell {cell}',
  '单元格 {cell} 的公式': 'Formula of cell {cell}',
  '单元格 {cell} 的预警': 'Warning of cell {cell}',
  '单元格 {cell} 的预警(列 {column})': 'Warning of cell {cell} (column {column})',
  '单元格 {cell} 穿透参数「{key}」': 'Cell {cell}, drill-through parameter "{key}"',
  '分组 {range}': 'Group {range}',
  '树形报表 {member}': 'Tree report, {member}',
  '分页(perGroup)': 'Paging (perGroup)',
  '参数「{name}」': 'Parameter "{name}"',
  '{label} 关联数据表': '{label}, its data sheet',
  '{label} 取值(实际)列': '{label}, column of the values',
  '{label} 显示列': '{label}, shown column',
  '{label} 过滤': '{label}, filter',
  '{label} 关联数据表参数': '{label}, parameter of its data sheet',
  '{label}：引用的数据源「{value}」已不存在（现有：{list}）':
    '{label}: the data source "{value}" is gone (there are: {list})',
  '{label}：字段「{value}」不在数据源「{source}」中（现有：{list}）':
    '{label}: the data source "{source}" has no field "{value}" (there are: {list})',
  '{label} 角色为度量(measure)但缺少聚合方式 aggregate，转换时会报错':
    '{label} is a measure without an aggregate, which fails when the report is made',
  '{label}：关联的数据表参数「{value}」不存在（现有参数：{list}）':
    '{label}: there is no parameter "{value}" of the data sheet (there are: {list})',
});
