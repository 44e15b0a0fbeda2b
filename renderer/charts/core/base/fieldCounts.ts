import type { ChartDefinition, FieldCount } from '../definition/ChartDefinition';
import { chartshow } from './chartshow';

type Bounds = [min: number, max: number];

function boundsOf(count: FieldCount): Bounds {
  const [min, max] = typeof count === 'number' ? [count, count] : count;
  return [min, max === -1 ? Number.POSITIVE_INFINITY : max];
}

/** How many dimensions and measures a type takes. */
export const getUseCountColumns = ({ definitions }: { definitions: ChartDefinition }) => ({
  useIndexsCount: boundsOf(definitions.indexCount),
  useColumnsCount: boundsOf(definitions.columnCount),
});

/** What to do when the fields of a widget don't suffice, in two lines. */
export function columnsDescription({ definitions }: { definitions: ChartDefinition }): string[] {
  return [chartshow.t('tuoruziduandao') + definitions.indexName];
}
