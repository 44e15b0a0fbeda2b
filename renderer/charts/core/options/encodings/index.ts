import type { OptionTarget } from '../target';
import { compileVisualEncodings } from './compile';

/** Compiles the fields that an ad-hoc analysis binds to colour, size, label and tooltip into the option. */
export function applyVisualEncodings(target: OptionTarget): void {
  const { definitions, chartOptions, visualEncodings, dataHandler, measures } = target;
  if (!visualEncodings) return;
  const { renderIndexs, bindDimensions, bindMeasures } = dataHandler;
  const dimensions = renderIndexs.length > 0 ? renderIndexs : bindDimensions;
  const category = dimensions.at(-1);
  compileVisualEncodings({
    traits: definitions,
    rowOf: (mark) => target.rowOf(mark),
    chartOptions,
    visualEncodings,
    dimensions,
    measures: measures.length > 0 ? measures.filter(({ usage }) => !usage || usage === 'bindAxis') : bindMeasures,
    data: dataHandler.drawnRows,
    categories: category && dataHandler.getDataByColumn(category.uuid),
    width: target.size.width || undefined,
  });
}
