import { listOf } from '../../../kernel/records';
import type { ChartOption, LegendOption, SeriesOption } from '../../../platform/drawing';
import { lengthOf } from '../../core/options/categoryLabels';
import { AWAY } from '../../core/options/labelRoom';
import { isAtBottom } from '../../core/options/legend';

/** What a legend takes at its edge. */
const LEGEND = 24;
/** A label with less room than this shows hardly a letter. */
const LEAST = 30;
const LETTER = 12;

interface PlacedLabel {
  text?: string;
  labelRect: DOMRect;
}

/** Labels that would lie over the legend, or have room for a few dots only, are left out until there is more room. */
export function hideLostLabels({ legend, series }: ChartOption): void {
  const [own] = listOf<LegendOption>(legend);
  const isBelowLegend = own && own.show !== false && own.orient !== 'vertical' && !isAtBottom(own);
  const top = isBelowLegend ? LEGEND : 0;
  for (const pie of listOf<SeriesOption>(series)) {
    if (pie.type !== 'pie') continue;
    pie.labelLayout ??= ({ text = '', labelRect }: PlacedLabel) => {
      const isCut = labelRect.width < Math.min(LEAST, lengthOf(text) * LETTER * 0.8);
      return isCut || labelRect.y < top ? AWAY : { hideOverlap: true };
    };
  }
}
