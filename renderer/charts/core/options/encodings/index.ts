import type { LMChart } from '../../LMChart';
import { compileVisualEncodings } from './compile';

/** Compiles the fields that an ad-hoc analysis binds to colour, size, label and tooltip into the option. */
export function applyVisualEncodings({
  definitions,
  chartOptions,
  visualEncodings,
  dataHandler,
  measures,
  controlEl,
}: LMChart): void {
  const { renderIndexs, bindDimensions, bindMeasures } = dataHandler;
  const dimensions = renderIndexs.length > 0 ? renderIndexs : bindDimensions;
  const category = dimensions.at(-1);
  compileVisualEncodings({
    chartType: definitions.type,
    chartOptions,
    visualEncodings,
    dimensions,
    measures: measures.length > 0 ? measures.filter(({ usage }) => !usage || usage === 'bindAxis') : bindMeasures,
    data: visualEncodings ? dataHandler.drawnRows : null,
    categories: category && dataHandler.getDataByColumn(category.uuid),
    width: controlEl.el.clientWidth || undefined,
  });
}
