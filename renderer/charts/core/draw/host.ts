import type { Drawing } from '../../../platform/drawing';
import type { ElementWrapper } from '../../../widgets/base/h';
import type { ChartConfig, ClickEvent, DrillRequest, Interactions } from '../../contracts';
import type { WidgetAnswers } from '../base/mark';
import type { OptionTarget } from '../options/target';
import type { Slider } from '../options/zoom';
import type { ThemeTokens } from '../theme/tokens';
import type { LinkedData } from './highlight';

/** What a dashboard is to its widgets. */
export interface WidgetParent {
  rootEl?: ElementWrapper;
  /** Opens the pages that clicks lead to. */
  penetrateManager?: { penetrate(data: unknown, event: ClickEvent): void };
  /** Its colours, where it has no theme but is dark on a light page, or the other way round. */
  readonly tokens?: ThemeTokens;
  readonly options?: {
    /** What its reader may do; nothing forbids what it doesn't mention. */
    permissions?: { export?: boolean };
    /** Keeps the margins of a plot whose axis was dragged. Without it nobody can drag one. */
    keepGrid?(grid: ChartConfig['grid']): void;
    /** Keeps the widths of a table's columns, where others than their reader shall see them. */
    keepColumns?(id: string, basic: ChartConfig): void;
  };
  /** Hears what a widget has to say to the user. */
  chartCallBack?(message: { action: string; type: string; message: string }): void;
}

/** A widget that shows its own parts one after another, in place of tooltips. */
interface OwnCarousel {
  setLunbo?(settings: { loopSeries: true; interval: number }): void;
}

/** What clicks, linkage, carousel and sliders need of a widget. */
export interface ClickHost
  extends Pick<OptionTarget, 'definitions' | 'dataHandler' | 'chartOptions' | 'themeRuntime' | 'appearance'>,
    Pick<WidgetAnswers, 'rowOf' | 'onPointClick'>,
    OwnCarousel {
  readonly id: string;
  readonly $parent?: WidgetParent;
  readonly controlEl: ElementWrapper;
  readonly chart: Drawing | ElementWrapper | null;
  readonly breadEl: { updateBread(value: DrillRequest | null, done?: () => void): void };
  readonly interactions: Interactions;
  readonly _clickEvents: readonly ClickEvent[];
  activeConfig: { oldseriesIndex: number; olddataIndex: number } | null;
  legendChoice: Record<string, boolean>;
  CLEAR_LOOP: (() => void) | null;
  DATA_ZOOM: boolean;
  dataZoom: Slider[];
  highLight?(linked: LinkedData | null): void;
  emitSelectData(selection: LinkedData): void;
  /** Builds the option anew, and draws it. */
  redraw(): void;
}
