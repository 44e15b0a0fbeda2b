import type { Id, Json } from './widget';

/** How the query panel of a report or dashboard looks. */
export interface PanelStyles extends Json {
  /** Whether there is one. */
  isOpen?: boolean;
  /** False waits for the first query. */
  initLoad?: boolean;
  /** "1" a panel on the page, "2" a dialog behind a button, "3" the form of a phone. */
  queryStyle?: Id;
  /** "1" above the page, "2" on its left. */
  position?: Id;
  defaultUnfold?: boolean;
  panelBackground?: string;
  /** The dialog opens by itself. */
  defaultOpen?: boolean;
  /** Every full load takes the values that the panel shows. */
  defaultQuery?: unknown;
  buttonName?: string;
  color?: string;
  bgColor?: string;
}

export interface ParamsConfig {
  panelStyles: PanelStyles;
  paramsManagement: { paramsConfig: QueryParam[] };
}

/** What a reader sees of a choice, and what is submitted for it. */
export interface QueryOption {
  name: string;
  value: unknown;
}

/** One parameter as its author defines it. Codes may be stored as numbers or as texts. */
export interface QueryParam extends Json {
  id: Id;
  /** The title of the control, and the key of the parameter in saved queries and in the page's address. */
  name: string;
  /** 1 filters the rows of a column, 2 is handed to the datasets. */
  type: 1 | 2;
  /** The column or the dataset's parameter that is meant. */
  linkColumn: string;
  /** 1 date, 2 number, 3 text. */
  valueType?: Id;
  paramsValueType?: Id;
  /** The kind of control: a code of `STYLE_TYPE`. */
  styleType?: Id;
  conditionType?: Id;
  ignoreCase?: Id;
  /** What each of several values is wrapped in for a dataset: 0 nothing, 1 single quotes, else double quotes. */
  quoteType?: Id;

  /** 2 takes the choices from a dataset, anything else from `options`. */
  optionsType?: Id;
  options?: QueryOption[];
  linkSheet?: string;
  sheetOptions?: { actual: string; show: string };
  /** 0 as the rows come, 1 ascending, 2 descending. */
  order?: Id;
  /** Choices on one layer narrow those of the deeper ones. */
  cascadeOption?: { open: boolean; NumberLayers: number | '' };
  /** Parameters of the dataset that take the values of other parameters of the query. */
  associationParamsOption?: { open: boolean; assParams: { sheetParamsValue: string; paramsValue: string }[] };

  /** Of choices: 1 the first, 2 all, 3 `customDefaultValue`. Of a date: a relative code or a date. */
  defaultValue?: Id;
  customDefaultValue?: string;
  isNull?: Id;
  /** 1 both ends count, 2 neither, 3 not the lower, 4 not the upper. */
  rangeType?: Id;
  startValue?: string;
  endValue?: string;
  dateFormat?: string;
  /** 1 none, 2 relative to today, 3 fixed. */
  dateDefaultValueType?: Id;
  dateStartDefaultValue?: Id;
  dateEndDefaultValue?: Id;
  dateStartDValue?: string;
  dateEndDValue?: string;
  /** 2 offers only the dates between the next two. */
  dateRangeType?: Id;
  dateStartValue?: string;
  dateEndValue?: string;
  required?: Id;
  batchExportPrint?: Id;
  defaultScheme?: Id;

  /** What the page's address says; the host sets it and nobody saves it. */
  urlQueryValue?: unknown;
}

/** What a reader has chosen for one parameter, as every form of the query panel hands it to its host. */
export interface QueryParamValue extends Json {
  /** The name that readers know. */
  realname?: string;
  /** The column, or the parameter of the datasets. */
  name: string;
  type?: 1 | 2;
  styleType?: Id;
  /** 1 date, 2 number, 3 text. */
  valueType?: Id;
  conditionType?: Id;
  ignoreCase?: Id;
  id?: Id;
  /** Several choices are a list, numbers and texts from one to another `{ start, end }`, dates a pair. */
  value: unknown;
  rangeType?: Id;
  currentOptions?: readonly QueryOption[];
}

/** A query that a reader keeps under a name. */
export interface QueryPlan {
  id?: Id;
  name: string;
  /** {`name`, `value`, `styleType`} for each parameter. */
  plan: Json[];
  /** "1": only its name has changed. */
  Ftype?: string;
  active?: boolean;
}
