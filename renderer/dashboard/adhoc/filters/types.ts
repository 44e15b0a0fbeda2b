import { FieldType } from '../../../contracts/widget';
import type { TextKey } from '../texts';

/** The kinds of filter controls that a dashboard can have, each with how it looks and how it reads its field. */

export type Presentation =
  | 'input'
  | 'dropdown'
  | 'panel'
  | 'list'
  | 'numberSlider'
  | 'numberRange'
  | 'dateList'
  | 'datePanel'
  | 'dateRange'
  | 'quickDate'
  | 'selectorDropdown'
  | 'selectorPanel'
  | 'selectorRadio';
export type SelectionMode = 'single' | 'multiple' | 'range';

/** What a control gets of its field: the values to choose from, their smallest and largest, or a name alone. */
type Binding = 'none' | 'dimension' | 'measure' | 'both';

export interface FilterType {
  presentation: Presentation;
  selectionMode: SelectionMode;
  label: TextKey;
  binds: Binding;
}

const row = (
  presentation: Presentation,
  selectionMode: SelectionMode,
  label: TextKey,
  binds: Binding = 'both',
): FilterType => ({ presentation, selectionMode, label, binds });

/** By the type of the widget, as it is saved. Of several types for one choice, the first is what a new control gets. */
export const FILTER_TYPES: Readonly<Record<string, FilterType>> = {
  InputFilter: row('input', 'single', 'searchBox', 'dimension'),
  TextDropDown: row('dropdown', 'single', 'dropdown'),
  textMultiple: row('dropdown', 'multiple', 'dropdown'),
  SinglePanel: row('panel', 'single', 'choicePanel'),
  MultiplePanel: row('panel', 'multiple', 'choicePanel'),
  Radio: row('list', 'single', 'choiceList'),
  CheckBox: row('list', 'multiple', 'choiceList'),
  numberSilder: row('numberSlider', 'single', 'numberSlider', 'measure'),
  NumberRange: row('numberRange', 'range', 'numberRange', 'dimension'),
  YearMonthDayList: row('dateList', 'single', 'dayList', 'none'),
  YearMonthList: row('dateList', 'single', 'monthList', 'none'),
  YearList: row('dateList', 'single', 'yearList', 'none'),
  YearMonthDayPanel: row('datePanel', 'single', 'dayPanel', 'none'),
  YearMonthPanel: row('datePanel', 'single', 'monthPanel', 'none'),
  YearPanel: row('datePanel', 'single', 'yearPanel', 'none'),
  YearMonthDayRange: row('dateRange', 'range', 'dayRange', 'none'),
  YearMonthRange: row('dateRange', 'range', 'monthRange', 'none'),
  QuickDate: row('quickDate', 'single', 'quickDate', 'none'),
  // They show each field that they have, so that one is enough.
  DropdownSelector: row('selectorDropdown', 'single', 'dropdownSelector', 'dimension'),
  PanelSelector: row('selectorPanel', 'multiple', 'panelSelector', 'dimension'),
  RadioSelector: row('selectorRadio', 'single', 'radioSelector', 'dimension'),
};

export const USUAL_TYPE = 'TextDropDown';

export const filterTypeOf = (type: string | undefined): FilterType =>
  Object.hasOwn(FILTER_TYPES, type ?? '') ? FILTER_TYPES[type!]! : FILTER_TYPES[USUAL_TYPE]!;

/** The type of the widget for a choice of looks; one that has no such mode gets its only one. */
export function typeFor(presentation: Presentation, mode: SelectionMode): string {
  const types = Object.entries(FILTER_TYPES).filter(([, type]) => type.presentation === presentation);
  const found = types.find(([, type]) => type.selectionMode === mode) ?? types[0];
  return found?.[0] ?? USUAL_TYPE;
}

/** What suits a field, by its type. The first one is what a new control gets. */
export const PRESENTATIONS: Readonly<Record<FieldType, readonly Presentation[]>> = {
  [FieldType.date]: ['dateRange', 'datePanel', 'dateList', 'quickDate'],
  [FieldType.number]: ['numberRange', 'numberSlider', 'dropdown', 'list'],
  [FieldType.text]: ['dropdown', 'panel', 'list', 'input'],
};

const LINE = { width: 320, height: 48 };
/** With its title beside it. */
const CALENDAR = { width: 400, height: 320 };
/** How large a control begins: some are a calendar that is always open. */
export const controlSize = (type: string): typeof LINE =>
  filterTypeOf(type).presentation === 'datePanel' ? CALENDAR : LINE;

const SELECTORS: readonly Presentation[] = ['selectorDropdown', 'selectorPanel', 'selectorRadio'];
/** They tell the widgets linked with them what was chosen, as a click in a chart does. */
export const isSelector = (presentation: Presentation): boolean => SELECTORS.includes(presentation);

/** Whether readers choose from the values of the field. */
export const isChoice = (presentation: Presentation): boolean =>
  ['dropdown', 'panel', 'list'].includes(presentation) || isSelector(presentation);

/** Whether its author decides if readers may choose several values. */
export const hasModes = (presentation: Presentation): boolean => ['dropdown', 'panel', 'list'].includes(presentation);

/** What a presentation has, where its author can't choose, or what stays of the author's choice. */
export function modeFor(presentation: Presentation, wanted: SelectionMode): SelectionMode {
  if (hasModes(presentation)) return wanted === 'multiple' ? 'multiple' : 'single';
  return filterTypeOf(typeFor(presentation, 'single')).selectionMode;
}
