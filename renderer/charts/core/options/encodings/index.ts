import { listOf, type PlainRecord } from '../../../../kernel/records';
import type { OptionTarget } from '../target';
import { compileVisualEncodings } from './compile';
import { readEncodings } from './settings';

/**
 * The scales of colour and size take what they need from a margin in pixels, and leave one in percent to its author. That
 * of a type is nobody's choice.
 */
function freeMargins({ chartOptions, chartConfig, definitions, size: { height } }: OptionTarget): void {
  const [own] = listOf<PlainRecord>(definitions.defaultOption.grid);
  const [chosen] = listOf<PlainRecord>(chartConfig.grid);
  if (typeof own?.bottom !== 'string' || chosen?.bottom !== undefined || !height) return;
  for (const grid of listOf<PlainRecord>(chartOptions.grid)) {
    const bottom = (Number.parseFloat(own.bottom) / 100) * height;
    Object.assign(grid, { bottom, outerBoundsMode: 'same', outerBoundsContain: 'all' });
  }
}

/** Compiles the fields that an ad-hoc analysis binds to colour, size, label and tooltip into the option. */
export function applyVisualEncodings(target: OptionTarget): void {
  const { definitions, chartOptions, visualEncodings, dataHandler, measures } = target;
  if (!visualEncodings) return;
  const { renderIndexs, bindDimensions, bindMeasures } = dataHandler;
  const dimensions = renderIndexs.length > 0 ? renderIndexs : bindDimensions;
  const encodings = readEncodings(visualEncodings);
  if (encodings && encodings.color.fields.length + encodings.size.fields.length > 0) freeMargins(target);
  const shown = measures.length > 0 ? measures.filter(({ usage }) => !usage || usage === 'bindAxis') : bindMeasures;
  const runtime = target.extensions.adHocRuntime;
  compileVisualEncodings({
    traits: definitions,
    rowOf: (mark) => target.rowOf(mark),
    chartOptions,
    visualEncodings,
    dimensions,
    measures: shown.map((measure) => dataHandler.shownField(measure)),
    drawnValue: (measure, row) => dataHandler.getDataByColumn(shown[measure]!.uuid)[row],
    data: dataHandler.drawnRows,
    rowsBehind: dataHandler.rowsBehind,
    behind: {
      ...{ grouped: runtime?.grouped, masked: target.maskedColumns },
      formulas: { ...dataHandler.$parent.$formulaColumns, ...runtime?.formulas },
    },
    palettePlaces: target.palettePlaces,
    width: target.size.width || undefined,
  });
}
