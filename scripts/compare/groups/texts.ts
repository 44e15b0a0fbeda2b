/** How values are written: in charts and tables, and in the cells of reports. */
import { chance, pick } from '../../../e2e/kit/plainFigures';
import { chartshow } from '../../../renderer/charts/core/base/chartshow';
import { format } from '../../../renderer/charts/core/data/format/format';
import type { Block } from '../../../renderer/charts/core/definition/Block';
import { axisNumberFormat } from '../../../renderer/charts/core/definition/blocks/settings';
import type { FieldFormat } from '../../../renderer/contracts/widget';
import { baseFormats, formatValue } from '../../../renderer/report/grid/formats';
import { displayLanguage } from '../../../renderer/widgets/base/texts';
import { comparison } from '../Comparison';
import { VALUES } from '../values';

const PATTERNS = ['yyyy', 'yyyy-MM', 'yyyy年M月', 'yyyy-MM-dd', 'yyyy年q季度', 'yyyy-MM-dd HH:mm', 'HH:mm:ss'];
/** The units and decimals that authors choose from. */
const [UNITS, PLACES] = (axisNumberFormat().children as Block[]).map(({ option }) => option as { value: number }[]);
/**
 * Each setting is there or not by itself, so a format may be empty or have all three. Spreading
 * `false` adds nothing.
 */
const numberFormat = () => ({
  ...(chance(2) && { multiplying: pick(UNITS!).value }),
  ...(chance(2) && { decimal: pick(PLACES!).value }),
  ...(chance(4) && { quantile: pick([0, 1, 2]) }),
});

/**
 * Type 1 takes a date pattern, the other types a number format. The values are not matched to the
 * type, so dates are also asked of numbers and plain texts.
 */
const inCharts = (type: 1 | 2 | 3, values = VALUES) =>
  comparison({
    times: 8000,
    input: () => ({ value: pick(values), format: type === 1 ? { date: pick(PATTERNS) } : numberFormat() }),
    output: ({ value, format: own }) => {
      // The language is set on the shared `chartshow` before every call, so the output does not
      // hang on what ran earlier.
      chartshow.setLang(displayLanguage());
      return format({ type, format: own as FieldFormat }, value);
    },
  });

/**
 * Numbers and all other values are drawn apart, so each group has its own 8000 inputs.
 */
export default {
  'numbers in charts': inCharts(
    2,
    VALUES.filter((value) => typeof value === 'number'),
  ),
  'written numbers in charts': inCharts(
    2,
    VALUES.filter((value) => typeof value !== 'number'),
  ),
  'dates in charts': inCharts(1),

  'values in report cells': comparison({
    names: () => baseFormats.map(({ key }) => key),
    times: 700,
    // The format is either the bare key or an object of settings. In the object the key matters
    // only for `date`, which may add a pattern. `kind` is drawn on its own and may contradict both
    // the value and the format.
    input: (key) => ({
      value: pick(VALUES),
      format: chance(2) ? key : { ...numberFormat(), ...(key === 'date' && { date: pick(PATTERNS) }) },
      kind: pick(['text', 'number', 'date', undefined] as const),
    }),
    output: ({ value, format: own, kind }) => formatValue(value, own, kind),
  }),
};
