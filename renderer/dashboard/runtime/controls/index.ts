/*
 * Lists the controls that a dashboard can hold, tying each type key to the class behind it, a
 * Chinese and an English name and a group. The list has no logic of its own. DateFilter,
 * PanelFilter and Radio come from dispatch, where fields of the record decide which class is
 * built; the other entries name their class directly. The tests in looks.page.test.ts build a
 * ChartFactory from this list and go through every type in it, so a new entry is drawn and checked
 * there without further work.
 */
import type { DashboardType } from '../types';
import { Navigation } from './buttons/Navigation';
import { ResetButton, SearchButton } from './buttons/QueryButton';
import { CheckBox } from './choice/ChoiceList';
import { TextDropDown, TextMultiple } from './choice/DropDown';
import { MultiplePanel, SinglePanel } from './choice/Panel';
import {
  YearList,
  YearMonthDayList,
  YearMonthDayPanel,
  YearMonthList,
  YearMonthPanel,
  YearPanel,
} from './date/DateControl';
import { YearMonthDayRange, YearMonthRange } from './date/DateRange';
import { QuickDate } from './date/QuickDate';
import { DateFilter, PanelFilter, Radio } from './dispatch';
import { NumberRange } from './number/NumberRange';
import { NumberSlider } from './number/NumberSlider';
import { DropdownSelector } from './selector/DropdownSelector';
import { PanelSelector } from './selector/PanelSelector';
import { RadioSelector } from './selector/RadioSelector';
import { InputFilter } from './text/InputFilter';
import { CascaderFilter } from './tree/CascaderFilter';
import { TimeFilter } from './tree/TimeFilter';
import { TreeFilter } from './tree/TreeFilter';

/**
 * Keys keep their exact spelling and case, which need not be that of the class: textMultiple
 * stands for TextMultiple. An entry from dispatch yields a widget of another class that keeps the
 * key it was asked for in _originalType. A DateFilter with the granularity month and the mode
 * list, for example, is a YearMonthList, and a pair that the map doesn't know falls back to
 * YearMonthDayRange. The group doesn't tell which entries dispatch: DateFilter and PanelFilter are
 * in standsForOthers, but Radio is among the filters. Both names are finished texts, not keys to
 * be translated.
 */
export const controlTypes: readonly DashboardType[] = [
  {
    type: 'InputFilter',
    module: InputFilter,
    displayName: '输入框过滤',
    displayNameEn: 'Text filter',
    group: 'filters',
  },
  {
    type: 'NumberRange',
    module: NumberRange,
    displayName: '数值区间',
    displayNameEn: 'Number range',
    group: 'filters',
  },
  // The odd spelling is stored.
  {
    type: 'numberSilder',
    module: NumberSlider,
    displayName: '数值滑块',
    displayNameEn: 'Number slider',
    group: 'filters',
  },
  { type: 'TextDropDown', module: TextDropDown, displayName: '下拉单选', displayNameEn: 'Drop-down', group: 'filters' },
  {
    type: 'textMultiple',
    module: TextMultiple,
    displayName: '下拉多选',
    displayNameEn: 'Drop-down with several choices',
    group: 'filters',
  },
  { type: 'CheckBox', module: CheckBox, displayName: '复选框', displayNameEn: 'Check boxes', group: 'filters' },
  { type: 'Radio', module: Radio, displayName: '单选框', displayNameEn: 'Radio buttons', group: 'filters' },
  {
    type: 'SinglePanel',
    module: SinglePanel,
    displayName: '单选面板',
    displayNameEn: 'Buttons for one choice',
    group: 'filters',
  },
  {
    type: 'MultiplePanel',
    module: MultiplePanel,
    displayName: '多选面板',
    displayNameEn: 'Buttons for several choices',
    group: 'filters',
  },
  {
    type: 'PanelFilter',
    module: PanelFilter,
    displayName: '选项面板',
    displayNameEn: 'Buttons',
    group: 'standsForOthers',
  },
  { type: 'YearList', module: YearList, displayName: '年份下拉', displayNameEn: 'Year, from a list', group: 'filters' },
  {
    type: 'YearPanel',
    module: YearPanel,
    displayName: '年份面板',
    displayNameEn: 'Year, from buttons',
    group: 'filters',
  },
  {
    type: 'YearMonthList',
    module: YearMonthList,
    displayName: '年月下拉',
    displayNameEn: 'Month, from a list',
    group: 'filters',
  },
  {
    type: 'YearMonthPanel',
    module: YearMonthPanel,
    displayName: '年月面板',
    displayNameEn: 'Month, from a calendar',
    group: 'filters',
  },
  {
    type: 'YearMonthDayList',
    module: YearMonthDayList,
    displayName: '日期下拉',
    displayNameEn: 'Day, from a list',
    group: 'filters',
  },
  {
    type: 'YearMonthDayPanel',
    module: YearMonthDayPanel,
    displayName: '日期面板',
    displayNameEn: 'Day, from a calendar',
    group: 'filters',
  },
  {
    type: 'YearMonthRange',
    module: YearMonthRange,
    displayName: '年月区间',
    displayNameEn: 'Range of months',
    group: 'filters',
  },
  {
    type: 'YearMonthDayRange',
    module: YearMonthDayRange,
    displayName: '日期区间',
    displayNameEn: 'Range of days',
    group: 'filters',
  },
  {
    type: 'DateFilter',
    module: DateFilter,
    displayName: '日期过滤',
    displayNameEn: 'Date filter',
    group: 'standsForOthers',
  },
  { type: 'QuickDate', module: QuickDate, displayName: '快捷日期', displayNameEn: 'Quick dates', group: 'filters' },
  { type: 'TreeFilter', module: TreeFilter, displayName: '树形过滤', displayNameEn: 'Tree filter', group: 'filters' },
  {
    type: 'CascaderFilter',
    module: CascaderFilter,
    displayName: '级联过滤',
    displayNameEn: 'Cascading filter',
    group: 'filters',
  },
  {
    type: 'TimeFilter',
    module: TimeFilter,
    displayName: '时间树过滤',
    displayNameEn: 'Tree of dates',
    group: 'filters',
  },
  {
    type: 'DropdownSelector',
    module: DropdownSelector,
    displayName: '下拉维度选择器',
    displayNameEn: 'Dimension, from a drop-down',
    group: 'selectors',
  },
  {
    type: 'PanelSelector',
    module: PanelSelector,
    displayName: '面板维度选择器',
    displayNameEn: 'Dimension, from buttons',
    group: 'selectors',
  },
  {
    type: 'RadioSelector',
    module: RadioSelector,
    displayName: '单选维度选择器',
    displayNameEn: 'Dimension, from radio buttons',
    group: 'selectors',
  },
  {
    type: 'SearchButton',
    module: SearchButton,
    displayName: '查询按钮',
    displayNameEn: 'Query button',
    group: 'buttons',
  },
  {
    type: 'ResetButton',
    module: ResetButton,
    displayName: '重置按钮',
    displayNameEn: 'Reset button',
    group: 'buttons',
  },
  { type: 'Navigation', module: Navigation, displayName: '导航', displayNameEn: 'Navigation', group: 'navigation' },
];
