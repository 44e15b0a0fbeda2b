import { isRecord, listOf, type PlainRecord, recordOf } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import type { OptionTarget } from './target';

/** The styles of a series and of its points that older records keep by state. */
const STYLES = ['label', 'itemStyle', 'lineStyle', 'areaStyle', 'labelLine'] as const;

const isByState = (style: unknown): style is PlainRecord & { normal?: unknown; emphasis?: unknown } =>
  isRecord(style) && (isRecord(style.normal) || isRecord(style.emphasis));

/** The plain state beside the style's own members, and the emphasised one where the library looks for it. */
function flatten<Owner extends PlainRecord>(owner: Owner): Owner {
  // Most have none, and a chart may have many thousands of points.
  if (!STYLES.some((name) => isByState(owner[name]))) return owner;
  const old = STYLES.filter((name) => isByState(owner[name]));
  const flat: PlainRecord = { ...owner };
  const states: PlainRecord = { ...recordOf(owner.emphasis) };
  for (const name of old) {
    const { normal, emphasis, ...plain } = owner[name] as PlainRecord;
    flat[name] = { ...plain, ...(isRecord(normal) && normal) };
    if (isRecord(emphasis)) states[name] = { ...(states[name] as PlainRecord | undefined), ...emphasis };
  }
  if (Object.keys(states).length > 0) flat.emphasis = states;
  return flat as Owner;
}

const isInfinite = (value: unknown) => value === Number.POSITIVE_INFINITY || value === Number.NEGATIVE_INFINITY;

/** A division by zero has no place on an axis, and would take the scale from all others. */
const finite = (value: unknown): unknown => {
  if (Array.isArray(value)) return value.some(isInfinite) ? value.map(finite) : value;
  return isInfinite(value) ? '-' : value;
};

function plainPoint(point: unknown): unknown {
  if (!isRecord(point)) return finite(point);
  const flat = flatten(point);
  const value = finite(flat.value);
  return value === flat.value ? flat : { ...flat, value };
}

/**
 * Hands series over in the one form that the drawing library draws in full: of a style with members of its own and a
 * record for its plain state it would take that record alone.
 */
export function toPlainForm({ chartOptions }: Pick<OptionTarget, 'chartOptions'>): void {
  const { series } = chartOptions;
  if (!series) return;
  const plain = listOf<SeriesOption>(series).map((one) => {
    const flat = flatten(one);
    return flat.data ? { ...flat, data: flat.data.map(plainPoint) } : flat;
  });
  chartOptions.series = Array.isArray(series) ? plain : plain[0]!;
}
