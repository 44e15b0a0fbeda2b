import type { CanvasRecord, PageSettings } from '../../contracts/dashboard';
import { isFilterControl } from './routing/filters';
import type { RuntimeWidget } from './widget';

/** Besides filter controls, these say something before they have data, or never have any. */
const WITHOUT_COVER = ['Navigation', 'SearchButton', 'ResetButton', 'DataTime', 'Label', 'Clock', 'Tabs'];

/** The type of reports that show their parts as they come. */
const AD_HOC_REPORT = 10;

/** Whether a cover lies over a widget while its data are on their way. */
export function showsCover(
  widget: RuntimeWidget,
  { controlLoadingAnimation }: CanvasRecord,
  { useType, reportType }: PageSettings,
): boolean {
  const isExempt = isFilterControl(widget) || WITHOUT_COVER.includes(widget.definitions.type);
  return controlLoadingAnimation === true && useType !== 'isDesigner' && reportType !== AD_HOC_REPORT && !isExempt;
}
