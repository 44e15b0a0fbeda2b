import type { ChartOption, PlacedBar } from '../../../platform/drawing';
import type {
  BoundField,
  ChartConfig,
  ChartOptionV2,
  DataBinding,
  DataBlock,
  Extensions,
  SelectorValue,
  WidgetAppearance,
} from '../../contracts';
import type { WidgetAnswers } from '../base/mark';
import type { DataHandler } from '../data/DataHandler';
import type { ChartDefinition } from '../definition/ChartDefinition';
import type { ThemeRuntime } from '../theme/ThemeRuntime';
import type { AxisKey } from './axes';
import type { PalettePlaces } from './nameColours';
import type { WarningSummary } from './warnings/summary';
import type { Slider, Truncation } from './zoom';

/** All that option steps read and write. Widgets have it; a test hands over a plain record. */
export interface OptionTarget extends Pick<WidgetAnswers, 'rowOf' | 'pointText'> {
  readonly definitions: ChartDefinition;
  readonly chartConfig: ChartConfig;
  /** What the author set of each drawn axis, where the record keeps that elsewhere or once for several. */
  readonly axisSettings?: Pick<ChartConfig, 'xAxis' | 'yAxis'>;
  readonly extensions: Extensions;
  readonly dataConfig: DataBinding;
  readonly dataHandler: DataHandler;
  readonly measures: readonly BoundField[];
  readonly appearance?: WidgetAppearance;
  readonly themeRuntime?: ThemeRuntime;
  readonly visualEncodings?: ChartOptionV2['visualEncodings'];
  readonly maskedColumns: NonNullable<DataBlock['masked_columns']>;
  /** Whether rows of a dataset are drawn. */
  readonly hasRuntimeData: boolean;
  readonly TRUNCATION_PARMAS: Truncation;
  readonly dataZoom: readonly Slider[];
  readonly palettePlaces: PalettePlaces;
  /** By dimension, the members of groups in the order that they had when most of them were shown. */
  readonly memberOrders: Map<string, readonly string[]>;
  /** What its reader has chosen here for linked widgets. */
  readonly linkedValues?: readonly SelectorValue[];
  /** Of the drawing, in pixels. What is drawn later asks again: the widget may have another size by then. */
  readonly size: { width: number; height: number };
  /** The same for what is computed once: with another size the option is made anew. */
  readonly room: { width: number; height: number };
  chartOptions: ChartOption;
  /** Where the first grid lies, once it was drawn. */
  plotRect(): DOMRect | undefined;
  /** The bars at one place of the category axis and at those beside it. */
  barsAround(dataIndex: number): PlacedBar[];
  /** What each category has of an axis that is laid out, in pixels. */
  bandOn(axis: AxisKey, place: number): number | undefined;
  /** The largest number on an axis: all its labels have the unit of that. */
  largestOn(axis: AxisKey | 'parallelAxis', place: number): number | undefined;
  SET_WARN?(summary: WarningSummary): void;
}
