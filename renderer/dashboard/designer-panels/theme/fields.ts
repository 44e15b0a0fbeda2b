/*
 * Lists the fields that authors can override in each module. The panel walks the list of the
 * chosen module and makes one row per entry, in this order; the type picks the control, and the
 * key says where the value is read and written. A new entry therefore shows up in the panel
 * without further code there.
 */
import type { TextKey } from '../toolkit';
import type { ModuleKey } from './draft';

/** What of a theme authors can change, by module. `key` is the path below the module, as the theme's runtime reads it. */

export type FieldType =
  | 'pageBackground'
  | 'frameBackground'
  | 'titleBackground'
  | 'color'
  | 'number'
  | 'padding'
  | 'borderWidth'
  | 'switch'
  | 'font'
  | 'chartFont'
  | 'titleFont'
  | 'palette';

export interface ThemeField {
  /**
   * Dots lead into nested records: "border.width" is the member width of border.
   */
  key: string;
  type: FieldType;
  title: TextKey;
  /** Of numbers, in pixels. */
  max?: number;
}

/**
 * Without a max, the control for numbers falls back to 80.
 */
const field = (key: string, type: FieldType, title: TextKey, max?: number): ThemeField => ({ key, type, title, max });

/**
 * Shared by components and filters. Each module keeps its own values under these keys, so a radius
 * set for one doesn't touch the other.
 */
const FRAME: readonly ThemeField[] = [
  field('background', 'frameBackground', 'beijing'),
  field('padding', 'padding', 'neibianju'),
  field('border.width', 'borderWidth', 'biankuangkuandu'),
  field('border.color', 'color', 'biankuangyanse'),
  field('radius', 'number', 'yuanjiao', 40),
  field('shadow.enabled', 'switch', 'yinying'),
];

/**
 * Typed by ModuleKey, so a new module needs its list here. Keys have to be unique within a module,
 * or two rows would write the same value.
 */
export const FIELDS: Readonly<Record<ModuleKey, readonly ThemeField[]>> = {
  dashboard: [field('background', 'pageBackground', 'beijing'), field('gap', 'number', 'zujianjianju', 40)],
  component: [
    ...FRAME,
    field('titleFont', 'titleFont', 'biaotiwenzi'),
    field('titleBackground', 'titleBackground', 'biaotizhuangshi'),
  ],
  chart: [field('palette', 'palette', 'peise'), field('font', 'chartFont', 'wenzi')],
  table: [
    field('themeColor', 'color', 'zhutiyanse'),
    field('font', 'font', 'wenzi'),
    field('headerBackground', 'color', 'biaotoubeijing'),
    field('bodyBackground', 'color', 'biaogebeijing'),
    field('evenRowBackground', 'color', 'oushuhangbeijing'),
    field('borderColor', 'color', 'biankuangyanse'),
    field('hoverBackground', 'color', 'xuantingbeijing'),
    field('selectedRowBackground', 'color', 'xuanzhongbeijing'),
  ],
  filter: [
    field('themeColor', 'color', 'zhutiyanse'),
    ...FRAME,
    field('titleFont', 'titleFont', 'biaotiwenzi'),
    field('inputBackground', 'color', 'shurukuangbeijing'),
    field('inputTextColor', 'color', 'shurukuangwenzi'),
    field('selectedBackground', 'color', 'xuanzhongbeijing'),
    field('selectedTextColor', 'color', 'xuanzhongwenzi'),
  ],
};
