import type { PanelStyles, ParamsConfig, QueryParam } from '../contracts/query';
import type { Id } from '../contracts/widget';
import type { DatePrecision } from '../kernel/dates';
import { isRecord } from '../kernel/records';
import { isUsual, type TextKey, t } from './texts';

/** The kinds of controls. Records hold the codes as numbers or as texts. */
export const STYLE_TYPE = {
  SELECT: 1,
  MULTI_SELECT: 2,
  RADIO: 3,
  CHECKBOX: 4,
  NUMBER_RANGE: 7,
  DATE_PICKER: 8,
  DATE_RANGE: 9,
  INPUT: 10,
  TEXT_RANGE: 11,
} as const;

export type ControlKind = (typeof STYLE_TYPE)[keyof typeof STYLE_TYPE];

const KINDS = new Set<number>(Object.values(STYLE_TYPE));

/** Nothing for a kind that has no control. */
export function kindOf({ styleType }: Pick<QueryParam, 'styleType'>): ControlKind | undefined {
  const kind = Number(styleType);
  return KINDS.has(kind) ? (kind as ControlKind) : undefined;
}

const oneOf =
  (...kinds: ControlKind[]) =>
  (kind: ControlKind | undefined): boolean =>
    kind !== undefined && kinds.includes(kind);

/** Kinds that offer choices. */
export const isChoice = oneOf(STYLE_TYPE.SELECT, STYLE_TYPE.MULTI_SELECT, STYLE_TYPE.RADIO, STYLE_TYPE.CHECKBOX);
export const takesSeveral = oneOf(STYLE_TYPE.MULTI_SELECT, STYLE_TYPE.CHECKBOX);
/** Two texts, from one to another. */
export const isTextRange = oneOf(STYLE_TYPE.NUMBER_RANGE, STYLE_TYPE.TEXT_RANGE);
export const isDate = oneOf(STYLE_TYPE.DATE_PICKER, STYLE_TYPE.DATE_RANGE);

export const COLUMN_FILTER = 1;
export const DATASET_PARAMETER = 2;
const FROM_DATASET = 2;

export const takesDatasetOptions = (param: QueryParam): boolean =>
  isChoice(kindOf(param)) && Number(param.optionsType) === FROM_DATASET;

/** The layer of a parameter in the cascade of its dataset; 0 when it has none. */
export const layerOf = (param: QueryParam): number =>
  (takesDatasetOptions(param) && param.cascadeOption?.open && Number(param.cascadeOption.NumberLayers)) || 0;

export const isYes = (code: Id | undefined): boolean => Number(code) === 1;

export const DEFAULT_PATTERN = 'yyyy-MM-dd';

/** The patterns in which dates are shown and submitted. */
export const DATE_PATTERNS = [
  DEFAULT_PATTERN,
  'yyyy/MM/dd',
  'yyyyMMdd',
  'yyyy年MM月dd日',
  'yyyy-MM-dd HH:mm',
  'yyyy-MM-dd HH:mm:ss',
  'yyyy-MM',
  'yyyy/MM',
  'yyyyMM',
  'yyyy',
];

export const patternOf = ({ dateFormat }: QueryParam): string => dateFormat || DEFAULT_PATTERN;

/** What a pattern tells of a date. */
export function precisionOf(pattern: string): DatePrecision {
  if (/H/i.test(pattern)) return 'time';
  if (/d/i.test(pattern)) return 'day';
  return pattern.includes('M') ? 'month' : 'year';
}

/** Dates that are named by their distance from today, with the least exact pattern in which each still makes sense. */
const RELATIVE_DATES: [code: string, label: TextKey, precision: DatePrecision][] = [
  ['1', 'jinri', 'day'],
  ['11', 'zuori', 'day'],
  ['12', 'qiantian', 'day'],
  ['5', 'benzhouyi', 'day'],
  ['9', 'benzhoumo', 'day'],
  ['43', 'shangzhouyi', 'day'],
  ['2', 'benyuechu', 'month'],
  ['6', 'benyuemo', 'month'],
  ['21', 'shangyuechu', 'month'],
  ['14', 'shangyuejinri', 'day'],
  ['22', 'qunianbenyuechu', 'month'],
  ['4', 'benjiduchu', 'month'],
  ['8', 'benjidumo', 'month'],
  ['41', 'shangjiduchu', 'month'],
  ['42', 'qunianbenjiduchu', 'month'],
  ['3', 'bennianchu', 'year'],
  ['7', 'bennianmo', 'year'],
  ['13', 'qunianjinri', 'day'],
  ['31', 'shangnianchu', 'year'],
  ['32', 'qiannianchu', 'year'],
  ['51', 'mingnianchu', 'year'],
  ['61', 'hounianchu', 'year'],
];

const PRECISIONS: DatePrecision[] = ['year', 'month', 'day', 'time'];

/** What a pattern can show of the relative dates: "today" is no month. */
export function relativeDatesFor(pattern: string): { name: string; value: string }[] {
  const precision = PRECISIONS.indexOf(precisionOf(pattern));
  return RELATIVE_DATES.filter(([, , least]) => PRECISIONS.indexOf(least) <= precision).map(([value, label]) => ({
    name: t(label),
    value,
  }));
}

/** The usual ground of a panel. One that keeps it takes that of its page, or what is around it. */
export const PANEL_BACKGROUND = 'rgb(242, 243, 244)';

/** The style of the query panel. What older records lack is written into them, where other readers look. */
export function getParamsButtonConfig(paramsConfig?: Partial<ParamsConfig> | null): PanelStyles {
  const styles = paramsConfig?.panelStyles;
  if (styles) {
    styles.queryStyle ||= '2';
    styles.position ||= '1';
    styles.defaultUnfold ??= true;
    return styles;
  }
  return {
    isOpen: false,
    queryStyle: '2',
    position: '1',
    defaultUnfold: true,
    defaultOpen: false,
    buttonName: t('chaxun'),
    color: '#000',
    bgColor: '#4E89FB',
  };
}

/** What stands on the button that asks. */
export const queryButtonText = ({ buttonName }: PanelStyles): string =>
  buttonName && !isUsual('chaxun', buttonName) ? buttonName : t('chaxun');

/** The parameters that a report or dashboard defines. */
export function getParamsConfig({ paramsConfig }: { paramsConfig?: Partial<ParamsConfig> | null }): QueryParam[] {
  const definitions = paramsConfig?.paramsManagement?.paramsConfig;
  return Array.isArray(definitions) ? definitions.filter(isRecord) : [];
}

/** Whether every full load takes the values that the panel shows. */
export const getDefaultQuery = ({ defaultQuery }: PanelStyles): boolean => defaultQuery === true;
