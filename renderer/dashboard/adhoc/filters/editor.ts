import type { FilterEffect } from '../../../contracts/dashboard';
import { type ChartOptionV2, FieldType } from '../../../contracts/widget';
import { isGiven, recordOf, recordsIn } from '../../../kernel/records';
import { t } from '../texts';
import type { SourceField } from './binding';
import {
  FILTER_TYPES,
  filterTypeOf,
  isChoice,
  isSelector,
  modeFor,
  PRESENTATIONS,
  type Presentation,
  type SelectionMode,
  typeFor,
  USUAL_TYPE,
} from './types';

export interface CustomOption {
  name: string;
  value: unknown;
}

/** What an author sets of a filter control, in the words of its dialog. */
export interface FilterEditor {
  controlType: string;
  presentation: Presentation;
  selectionMode: SelectionMode;
  required: boolean;
  /** What an empty value does: nothing, or it filters by what is empty. */
  filterEmpty: string;
  valueSource: 'dataset' | 'custom';
  customOptions: readonly CustomOption[];
  defaultMode: 'none' | 'first' | 'static';
  /** Of a search box. */
  defaultValue: string;
  min: number;
  max: number;
  /** 0 as the data come, 1 ascending, 2 descending. */
  sort: number;
  placeholder: string;
  matchMode: string;
}

const numberOf = (value: unknown, fallback: number): number =>
  isGiven(value) && Number.isFinite(Number(value)) ? Number(value) : fallback;

/** The list of an author's own values: each once, and none without a value. */
export function normalizeCustomOptions(given: unknown): CustomOption[] {
  const options = recordsIn(given).flatMap(({ name, value }): CustomOption[] => {
    const own = typeof value === 'string' ? value.trim() : value;
    const shown = String(name ?? '').trim();
    return isGiven(own) ? [{ name: shown || String(own), value: own }] : [];
  });
  return [...new Map(options.toReversed().map((option) => [String(option.value), option])).values()].toReversed();
}

/** One value a line: "name=value", or the value alone. */
export const writeCustomOptions = (options: readonly CustomOption[]): string =>
  options.map(({ name, value }) => (name === String(value) ? name : `${name}=${value}`)).join('\n');

export const readCustomOptions = (text: string): CustomOption[] =>
  normalizeCustomOptions(
    text.split('\n').map((line) => {
      const end = line.indexOf('=');
      return end > 0 ? { name: line.slice(0, end), value: line.slice(end + 1) } : { value: line };
    }),
  );

export function createFilterEditor(
  chart: Partial<Pick<ChartOptionV2, 'type' | 'chartConfig'>> = {},
  template = USUAL_TYPE,
): FilterEditor {
  const controlType = chart.type || template;
  const { presentation, selectionMode } = filterTypeOf(controlType);
  const effect = recordOf(chart.chartConfig?.filterEffect);
  const { setDefault, dynamicDefault, setOption, customOption, filterEmpty, filterType, textTips } = effect;
  return {
    ...{ controlType, presentation, selectionMode },
    required: Boolean(effect.required),
    filterEmpty: String(filterEmpty || 'stop'),
    valueSource: setOption ? 'custom' : 'dataset',
    customOptions: normalizeCustomOptions(customOption),
    defaultMode: setDefault ? (dynamicDefault ? 'first' : 'static') : 'none',
    defaultValue: String(effect.defaultValue ?? ''),
    min: numberOf(effect.min, 0),
    max: numberOf(effect.max, 100),
    sort: numberOf(effect.sort, 0),
    placeholder: String(textTips || t('filterPlaceholder')),
    matchMode: String(filterType || 'obscure'),
  };
}

/** The type of widget for what an author has chosen. One that fits already stays, as a list of years does. */
export function resolveControlType({ controlType, presentation, selectionMode }: FilterEditor): string {
  const own = Object.hasOwn(FILTER_TYPES, controlType) ? FILTER_TYPES[controlType] : undefined;
  const fits = own?.presentation === presentation && own.selectionMode === selectionMode;
  return fits ? controlType : typeFor(presentation, selectionMode);
}

export interface PresentationOption {
  value: Presentation;
  label: string;
}

/**
 * What a field can be filtered with; while there is none, what suits the same fields as the control. Selectors are no
 * longer offered, but who has one keeps it.
 */
export function presentationOptions(
  field: Pick<SourceField, 'data_type'> | undefined,
  controlType: string,
): PresentationOption[] {
  const own = filterTypeOf(controlType);
  const { date, number, text } = FieldType;
  const kinds = (field ? [field.data_type ?? text] : [text, number, date]).map((type) => PRESENTATIONS[type]);
  const suited = kinds.find((kind) => kind.includes(own.presentation)) ?? kinds[0]!;
  const offered = suited.map((value) => ({
    value,
    label: t(filterTypeOf(typeFor(value, 'single')).label),
  }));
  return isSelector(own.presentation) ? [...offered, { value: own.presentation, label: t(own.label) }] : offered;
}

/** Another presentation: how many values can be chosen and the type of the widget follow. */
export function withPresentation(editor: FilterEditor, presentation: Presentation): FilterEditor {
  const next = { ...editor, presentation, selectionMode: modeFor(presentation, editor.selectionMode) };
  return { ...next, controlType: resolveControlType(next) };
}

/** Keeps what suits another field too, else takes what its kind of field begins with. */
export function forField(editor: FilterEditor, field: SourceField): FilterEditor {
  const offered = presentationOptions(field, editor.controlType);
  if (offered.some(({ value }) => value === editor.presentation)) return editor;
  const presentation = offered[0]!.value;
  const selectionMode = modeFor(presentation, 'single');
  return { ...editor, presentation, selectionMode, controlType: typeFor(presentation, selectionMode) };
}

/** What the dialog writes; of these, each presentation has its own. */
const WRITTEN = [
  ...['setOption', 'customOption', 'setDefault', 'dynamicDefault', 'defaultValue'],
  ...['min', 'max', 'textTips', 'filterType'],
];

/** What a control does, from what its author has set. Settings that no dialog shows stay while it is of the same kind. */
export function buildFilterEffect(
  editor: FilterEditor,
  current: FilterEffect = {},
  wasPresentation = editor.presentation,
): FilterEffect {
  const { presentation, defaultMode } = editor;
  const own = ownEffect(editor);
  const isOther = wasPresentation !== presentation;
  const isLeft = ([key]: [string, unknown]) => !(isOther && WRITTEN.includes(key));
  return {
    ...Object.fromEntries(Object.entries(current).filter(isLeft)),
    required: editor.required,
    filterEmpty: (editor.filterEmpty || 'stop') as FilterEffect['filterEmpty'],
    ...(own && { setDefault: defaultMode === (isChoice(presentation) ? 'first' : 'static'), ...own }),
  };
}

function ownEffect(editor: FilterEditor): FilterEffect | undefined {
  const { presentation, valueSource, customOptions, defaultMode, sort, min, max } = editor;
  if (isChoice(presentation)) {
    const setOption = valueSource === 'custom';
    const customOption = setOption ? normalizeCustomOptions(customOptions) : [];
    return { setOption, customOption, dynamicDefault: defaultMode === 'first', sort: numberOf(sort, 0) };
  }
  if (presentation === 'input') {
    return {
      defaultValue: defaultMode === 'static' ? editor.defaultValue : '',
      textTips: editor.placeholder || t('filterPlaceholder'),
      filterType: editor.matchMode || 'obscure',
    };
  }
  return presentation === 'numberRange' ? { min: numberOf(min, 0), max: numberOf(max, 100) } : undefined;
}
