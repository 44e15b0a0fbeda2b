import type { Drawing } from '../../../platform/drawing';
import type { ElementWrapper } from '../../../widgets/base/h';
import type { ContainerSettings, DrillRequest, Interactions, SelectorValue, WidgetRecord } from '../../contracts';
import type { LinkedData } from '../draw/highlight';
import type { WidgetParent } from '../draw/host';
import type { ZoomConfig } from '../draw/zoom';
import type { OptionTarget } from '../options/target';
import type { Truncation } from '../options/zoom';
import type { Breadcrumb } from './Breadcrumb';
import type { TitleContainer } from './TitleContainer';

/** What the frame around a drawing needs of its widget. */
export interface FrameHost
  extends Pick<
    OptionTarget,
    'definitions' | 'dataHandler' | 'chartConfig' | 'extensions' | 'appearance' | 'themeRuntime' | 'TRUNCATION_PARMAS'
  > {
  readonly id: string;
  readonly $parent?: WidgetParent;
  readonly container: ContainerSettings;
  readonly interactions: Interactions;
  readonly displayMode?: string;
  readonly chart: Drawing | ElementWrapper | null;
  readonly rootEl: ElementWrapper;
  readonly bodyWrapper: ElementWrapper;
  readonly controlEl: ElementWrapper;
  readonly errorContainer: ElementWrapper;
  readonly titleContainer: TitleContainer;
  readonly breadEl: Breadcrumb;
  readonly DATA_ZOOM: boolean;
  OUT_EXEC_TRUNCATION?(truncation: Truncation): void;
  OUT_EXCE_DATA_ZOOM?(config: ZoomConfig): void;
  /** Runs a step while the theme's `tokens` are those of the widget. */
  _withThemeTokenContext<Result>(run: () => Result): Result;
  update(record: WidgetRecord | null, data?: unknown): Promise<void>;
  updateControl(): void;
  updateBySelector(values: readonly SelectorValue[]): void;
  emitSelectData(selection: LinkedData): void;
  drillDown(value: DrillRequest): unknown;
  drillUp(): unknown;
  toCSV(filename?: string): void;
  /** The files that a widget writes of its rows, by code with their names, where it knows more than one kind. */
  fileKinds?(): [code: number, name: string][];
  _export?(type: number): Promise<boolean>;
}
