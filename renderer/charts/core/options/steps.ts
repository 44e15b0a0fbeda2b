import { applyAdHocAxisConfig } from './adHocAxes';
import { normalizeCartesianAxisGrids } from './axes';
import { fitCategoryLabels } from './categoryLabels';
import { markChosen } from './chosen';
import { containLabels } from './containLabels';
import { applyVisualEncodings } from './encodings';
import { layOutLabels } from './labelRoom';
import { fitLegends, pageLegends, shortenLegends } from './legend';
import { placeLegendIcons } from './legendIcons';
import { setMarkLine } from './markLines';
import { keepNameColours, placesOfMembers } from './nameColours';
import { overrideSeries, useSavedCategories } from './overrides';
import { toPlainForm } from './plainForm';
import { freeOwnTicks } from './rightAxis';
import { showLonePoints } from './series';
import { applySeriesExtensions } from './seriesExtensions';
import type { OptionTarget } from './target';
import { applyThemePalette, applyThemeTexts } from './themeDefaults';
import { fitTicks } from './ticks';
import { openLongTooltip } from './tooltip';
import { setChartWarn } from './warnings';
import { joinZooms, keepDataZoom } from './zoom';

type OptionStep = (widget: OptionTarget) => void;

/**
 * What happens to every option after its type has put the data in. Each step finds a newly built option, never its own
 * earlier work, so none has to undo anything. Types don't call these themselves.
 */
export const POST_DATA_STEPS: readonly OptionStep[] = [
  overrideSeries,
  useSavedCategories,
  applyThemePalette,
  keepNameColours,
  // Colours that an author chose win over the palette.
  (widget) => applySeriesExtensions(widget.chartConfig, widget.chartOptions, placesOfMembers(widget)),
  applyThemeTexts,
  applyVisualEncodings,
  showLonePoints,
  openLongTooltip,
  // The encodings tell which series shows which measure.
  applyAdHocAxisConfig,
  freeOwnTicks,
  shortenLegends,
  placeLegendIcons,
  pageLegends,
  fitLegends,
  ({ chartOptions }) => normalizeCartesianAxisGrids(chartOptions),
  fitCategoryLabels,
  fitTicks,
  containLabels,
  (widget) => setMarkLine({ that: widget }),
  // Last, so that nothing paints over a warning.
  (widget) => setChartWarn({ that: widget }),
  layOutLabels,
  joinZooms,
  keepDataZoom,
  toPlainForm,
  markChosen,
];
