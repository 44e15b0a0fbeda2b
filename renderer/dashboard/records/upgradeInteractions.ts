/*
 * Turns the click events, the toolbar and the refresh clock of an older widget into the
 * interactions and the auto refresh of today. Click events pass through clickEventsOf and actionOf
 * and end in two places, data points and axis labels. otherInteractions carries over the remaining
 * event settings, partly under new keys. The functions share no state and build new objects.
 */
import type { AutoRefresh, Interactions } from '../../contracts/widget';
import { isRecord, omitKeys, type PlainRecord, recordOf, recordsIn } from '../../kernel/records';

/** Brings what an older widget did on a click and by the clock to the form of today. */

/** The click events of an older widget: a list, or a record that holds it. */
export const clickEventsOf = (eventConfig: unknown): PlainRecord[] => {
  const events = isRecord(eventConfig) ? eventConfig.clickEvent : undefined;
  return recordsIn(isRecord(events) ? events.events : events);
};

function actionOf({ eventType, url, targetType, position, content }: PlainRecord): unknown {
  // 1 becomes crossFilter and 2 becomes drill. A place that is no number, such as the name of a
  // column, is kept beside the type; with a number or without a place the type alone is returned.
  const type = { 1: 'crossFilter', 2: 'drill' }[Number(eventType)];
  // Of tables, the place is one of their columns.
  if (type) return position && Number.isNaN(Number(position)) ? { type, position } : type;
  if (Number(eventType) !== 3) return undefined;
  return {
    type: 'navigate',
    url: url ?? '',
    target: targetType ?? '_blank',
    position: position || 1,
    content: content ?? null,
  };
}

const oneOrList = (actions: unknown[]): unknown => (actions.length === 1 ? actions[0] : actions);

export function upgradeInteractions(eventConfig: unknown): Interactions | undefined {
  const actions = { dataPoint: [] as unknown[], axisLabel: [] as unknown[] };
  for (const event of clickEventsOf(eventConfig)) {
    const action = actionOf(event);
    // The number 2 as position means the axis label, anything else a data point. An event of an
    // unknown type gives no action and is dropped.
    if (action) actions[event.position === 2 ? 'axisLabel' : 'dataPoint'].push(action);
  }
  const click = Object.fromEntries(
    Object.entries(actions).flatMap(([place, list]) => (list.length > 0 ? [[place, oneOrList(list)]] : [])),
  );
  return Object.keys(click).length > 0 ? { click } : undefined;
}

/** What else a widget did for its dashboard; it only moves to another place. */
export function otherInteractions(eventConfig: unknown, dynamicConfig: unknown): Interactions {
  const { filterControl, responseEvent, toolbar, toolbarEvent } = recordOf(eventConfig);
  const { marquee } = recordOf(dynamicConfig);
  const buttons = toolbar ?? (isRecord(toolbarEvent) ? toolbarEvent.toolbar : undefined);
  return {
    ...omitKeys(recordOf(eventConfig), ['clickEvent', 'filterControl', 'responseEvent', 'toolbar', 'toolbarEvent']),
    ...(isRecord(filterControl) && { filterControl }),
    ...(isRecord(responseEvent) && { responseEvent }),
    ...(Array.isArray(buttons) && { toolbar: buttons }),
    ...(isRecord(marquee) && marquee.open === true && { tooltipCarousel: { ...marquee, open: true } }),
  };
}

const SECONDS: Readonly<Record<string, number>> = { s: 1, m: 60, h: 3600 };

/** Seconds, as a number or as a text such as "5M". */
export function parseInterval(value: unknown): number {
  if (typeof value === 'number') return value;
  // Without a unit the digits are seconds. "5M" gives 5 * 60 = 300 and "2h" gives 7200, while a
  // text that doesn't match, such as "1.5m", gives 60.
  const [, digits, unit = 's'] = /^(\d+)([smh])?$/i.exec(String(value)) ?? [];
  return digits === undefined ? 60 : Number(digits) * SECONDS[unit.toLowerCase()]!;
}

export function upgradeAutoRefresh(dynamicConfig: unknown): AutoRefresh | undefined {
  const refresh = isRecord(dynamicConfig) ? dynamicConfig.refresh : undefined;
  if (!isRecord(refresh) || !refresh.open) return undefined;
  const { open: _, type, interval, time, openAnimation, animationDuration, easing, ...others } = refresh;
  const result: AutoRefresh = {};
  if (Number(type) === 2 && interval) result.interval = parseInterval(interval);
  if (Number(type) === 1 && time) result.schedule = time as number[];
  if (openAnimation === true || openAnimation === 'true') {
    result.animation = {
      ...(animationDuration !== undefined && { duration: animationDuration as number }),
      ...(easing !== undefined && { easing: easing as string }),
    };
  }
  // The other keys alone don't count: a refresh that is open but has neither interval, schedule
  // nor animation comes out as undefined.
  return Object.keys(result).length > 0 ? { ...others, ...result } : undefined;
}
