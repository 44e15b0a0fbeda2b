/*
 * Turns the click settings of a record into a flat list of events, data points first (position 1),
 * then axis labels (position 2). Actions that cannot be read are dropped, and a drill may be added
 * at the end for dimensions with levels.
 */
import { isRecord, listOf } from '../../../kernel/records';
import type { BoundField, ClickEvent, Interactions } from '../../contracts';

const CROSS_FILTER = 1;
const DRILL = 2;
const NAVIGATE = 3;

function clickEventOf(action: unknown, place: 1 | 2): ClickEvent | undefined {
  // Any text but "drill" means a cross filter, while a record with an unknown type gives no event.
  if (typeof action === 'string') return { position: place, eventType: action === 'drill' ? DRILL : CROSS_FILTER };
  if (!isRecord(action)) return undefined;
  // A position in the record wins over the list it stands in.
  const position = (action.position as ClickEvent['position']) || place;
  if (action.type === 'crossFilter') return { position, eventType: CROSS_FILTER };
  if (action.type === 'drill') return { position, eventType: DRILL };
  if (action.type !== 'navigate') return undefined;
  const { url, target, content } = action as Pick<ClickEvent, 'url' | 'target' | 'content'>;
  return { position, eventType: NAVIGATE, url, target, content: content ?? null };
}

/** The clicks that a widget answers, from what its record says about data points and axis labels. */
export function buildClickEvents(
  { click }: Interactions,
  dimensions: readonly BoundField[] = [],
  { deriveDimensionDrill = false } = {},
): ClickEvent[] {
  const events = [
    ...listOf(click?.dataPoint).map((action) => clickEventOf(action, 1)),
    ...listOf(click?.axisLabel).map((action) => clickEventOf(action, 2)),
  ].filter((event) => event !== undefined);
  const drills = events.some(({ position, eventType }) => position === 1 && eventType === DRILL);
  // Only a drill at position 1 prevents the derived one; a drill on axis labels does not.
  if (deriveDimensionDrill && !drills && dimensions.some(({ drill }) => drill?.length)) {
    events.push({ position: 1, eventType: DRILL });
  }
  return events;
}
