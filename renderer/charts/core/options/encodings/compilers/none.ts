import type { EncodingJob } from '../points';

/** Marks that stand for no rows, such as ranges of values, have nothing to show of a field. */
export function compileNone({ context }: EncodingJob): void {
  context.hasEncodingLabels = true;
  context.hasEncodingTooltip = true;
  context.hasEncodingVisualMap = true;
}
