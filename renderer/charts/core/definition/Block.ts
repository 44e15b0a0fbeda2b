import type zh from '../../../locales/zh/chartshow.json';
import { chartshow } from '../base/chartshow';
import type { SchemaBlock } from './ChartDefinition';

export type TextKey = keyof typeof zh;

/** The kinds of controls, by name. Types of host pages may give the older codes. */
export type ControlKind =
  | 'input'
  | 'select'
  | 'switch'
  | 'colorPicker'
  | 'slider'
  | 'gradient'
  | 'fontStyle'
  | 'iconToggle'
  | 'fieldText'
  | 'optionList'
  | 'radius'
  | 'radio'
  | 'seriesColors'
  | 'rangeColors'
  | 'params'
  | 'picture'
  | 'checkboxes'
  | 'builtInPicture'
  | 'pictures'
  | 'icon'
  | 'richContent'
  | 'toolbar'
  | 'seriesLabel'
  | 'tableStyle'
  | 'iconSetting'
  | 'customButtons'
  | 'tabPages'
  | 'tabItems'
  | 'sizePair'
  | 'userText'
  | 'date'
  | 'eventEditor'
  | 'filterScope'
  | 'markLine'
  | 'totals'
  | 'columnWidth'
  | 'columnAlign'
  | 'headerGroups'
  | 'stackGroups'
  | 'region'
  | 'fieldMarkup'
  | 'colourSteps'
  | 'customIcon'
  | 'axisValue'
  | 'target';

export interface Choice {
  name: TextKey;
  value: unknown;
  /** The value is the text of this key, in the language of whoever chose it. */
  textKey?: TextKey;
}

/** One setting, or a group of them, as the types write it: `buildChartConfig` turns the keys into texts. */
export interface Block {
  title?: TextKey;
  /** Where the value stands in the settings of the widget, below the keys of the blocks around it. */
  key?: string;
  widget?: ControlKind;
  default?: unknown;
  /** Whether it shows; any other value is the one, or a list of those, that the block above must have. */
  show?: unknown;
  /** Choices, or the form of a reference line. */
  option?: Choice[] | Block[];
  children?: Block[];
  /** The settings of each entry, where a control edits a list of them. */
  group?: Block[];
  /** Of click events: what can be clicked, and what it does. */
  positions?: Choice[];
  eventTypes?: Choice[];
  /** Behind a number, when it is saved. */
  styleUnit?: string;
  min?: number;
  max?: number;
  /** "number" or "url" for inputs. */
  type?: string;
  /** Of colours: the theme's own may be chosen. */
  allowAuto?: boolean;
  /** Of fonts: a line below the text can be drawn. Without it, it can. */
  allowUnderline?: boolean;
  [field: string]: unknown;
}

const LISTS = ['children', 'group', 'option', 'positions', 'eventTypes'] as const;

/** A new block with its texts in the language of the page. */
export function translateBlock({ title, ...block }: Block): SchemaBlock {
  const translated: SchemaBlock = {
    ...(title !== undefined && { title: chartshow.t(title) }),
    ...block,
  } as SchemaBlock;
  for (const list of LISTS) {
    const entries = block[list];
    if (entries) translated[list] = entries.map(translateEntry) as never;
  }
  return translated;
}

const translateEntry = (entry: Choice | Block) =>
  'name' in entry ? { ...entry, name: chartshow.t(entry.name as TextKey) } : translateBlock(entry);
