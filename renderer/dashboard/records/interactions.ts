/*
 * Turns what the dynamic and event panels hold into interactions and a timed refresh, and builds
 * panels from these again. On the way in, the current interactions are copied, and the parts that
 * the panel speaks of are replaced or removed in the copy. On the way out, gaps are filled with
 * defaults. Click actions pass through actionOf inwards and eventOf outwards, with 1 as the place
 * of a data point and 2 as that of an axis label.
 */
import type { AutoRefresh, Interactions } from '../../contracts/widget';
import { deepCopy, isRecord, listOf, type PlainRecord } from '../../kernel/records';

/**
 * Between the dynamic and the event tab of the designers, whose sections stand under a newer and an older key each, and
 * the record of a widget.
 */

const recordAt = (record: unknown, key: string): PlainRecord | undefined => {
  const value = isRecord(record) ? record[key] : undefined;
  return isRecord(value) ? value : undefined;
};

/**
 * Leaves out null and undefined, but keeps 0, false and empty text.
 */
const given = (record: PlainRecord, keys: readonly string[]): PlainRecord =>
  Object.fromEntries(
    keys.filter((key) => record[key] !== undefined && record[key] !== null).map((key) => [key, record[key]]),
  );

function refreshOf(section: PlainRecord): AutoRefresh {
  const { type, interval, time } = section;
  const animation = recordAt(section, 'animation');
  // The type decides which value counts: type 1 with time [8, 9] and interval 5 gives only the
  // schedule. An empty interval is dropped, so the result may be {}, which still means that the
  // refresh is on.
  return {
    ...(type === 2 && Boolean(interval) && { interval: interval as number }),
    ...(type === 1 && Array.isArray(time) && { schedule: time }),
    ...(animation &&
      [true, 'true'].includes(animation.open as true) && { animation: given(animation, ['duration', 'easing']) }),
  };
}

/** What the dynamic tab says. Null switches the timed refresh off. */
export function dynamicToV2(
  panel: unknown,
  current: Interactions = {},
): { interactions?: Interactions; autoRefresh?: AutoRefresh | null } {
  if (!isRecord(panel)) return {};
  // This copy is shallow, so sections may only be replaced or deleted whole; a change inside one
  // would reach the caller's object.
  const interactions: Interactions = { ...current };
  const carousel = recordAt(panel.interactions, 'tooltipCarousel') ?? recordAt(panel, 'marquee');
  if (carousel?.open === true) {
    interactions.tooltipCarousel = {
      open: true,
      ...given(carousel, ['interval', 'scrollType', 'speed', 'pageSpeed', 'mouseHover']),
      ...(carousel.triggerLinkage === true && { triggerLinkage: true }),
    };
  } else delete interactions.tooltipCarousel;
  const refresh = recordAt(panel, 'autoRefresh') ?? recordAt(panel, 'refresh');
  return { interactions, autoRefresh: refresh?.open === true ? refreshOf(refresh) : null };
}

export function v2ToDynamicEcho(autoRefresh?: AutoRefresh | null, interactions?: Interactions | null): PlainRecord {
  let carousel: PlainRecord = { open: false };
  const tooltipCarousel = recordAt(interactions, 'tooltipCarousel');
  if (tooltipCarousel) {
    const { open, interval, scrollType, speed, pageSpeed, mouseHover, triggerLinkage } = tooltipCarousel;
    carousel = {
      open: open !== false,
      interval: interval ?? 1000,
      scrollType: scrollType ?? 1,
      speed: speed ?? 1,
      pageSpeed: pageSpeed ?? 1,
      mouseHover: Boolean(mouseHover),
      triggerLinkage: Boolean(triggerLinkage),
    };
  }
  let refresh: PlainRecord = { open: false };
  if (isRecord(autoRefresh)) {
    const { schedule, interval, animation } = autoRefresh as AutoRefresh;
    // A schedule decides the type, even beside an interval. An auto refresh of {} shows as type 2
    // with the interval '10' and the time [0].
    refresh = {
      open: true,
      type: schedule ? 1 : 2,
      time: schedule ?? (autoRefresh as PlainRecord).time ?? [0],
      interval: interval ?? '10',
      animation: animation
        ? { open: true, easing: animation.easing ?? 'linear', duration: animation.duration ?? 1000 }
        : { open: false },
    };
  }
  // Each section stands under both keys as a copy of its own, so that a change to one doesn't
  // reach the other.
  return {
    interactions: { tooltipCarousel: carousel },
    marquee: deepCopy(carousel),
    autoRefresh: refresh,
    refresh: deepCopy(refresh),
  };
}

const LINKAGE = 1;
const DRILL = 2;
const NAVIGATE = 3;
const ACTIONS: Readonly<Record<number, string>> = { [LINKAGE]: 'crossFilter', [DRILL]: 'drill' };

/**
 * Navigation is an object in each case; the other actions are a bare name unless they have a
 * position of their own. Position 'sales' with event type 2 gives { type: 'drill', position:
 * 'sales' }, and position '1' with event type 1 gives 'crossFilter'. An unknown event type gives
 * undefined.
 */
function actionOf({ eventType, position, url, targetType, content }: PlainRecord): unknown {
  if (eventType === NAVIGATE) {
    return { type: 'navigate', url: url || '', target: targetType || '_blank', position, content: content ?? null };
  }
  const action = ACTIONS[Number(eventType)];
  // Text 1 is the place of a data point, too.
  const isCustom = Boolean(position) && Number(position) !== 1;
  return action && isCustom ? { type: action, position } : action;
}

/** What the event tab says. What it doesn't name stays. */
export function eventToV2(panel: unknown, current: Interactions = {}): { interactions?: Interactions } {
  if (!isRecord(panel)) return {};
  const interactions: Interactions = { ...current };
  const events = listOf((recordAt(panel, 'click')?.events ?? recordAt(panel, 'clickEvent')?.events) as PlainRecord[]);
  const actions = { dataPoint: [] as unknown[], axisLabel: [] as unknown[] };
  for (const event of events) {
    const action = actionOf(event);
    // Only the number 2 leads to the axis label. A position such as 'sales' goes to the data
    // points and is kept inside the action.
    if (action !== undefined) actions[event.position === 2 ? 'axisLabel' : 'dataPoint'].push(action);
  }
  const places = Object.entries(actions).filter(([, list]) => list.length > 0);
  if (places.length > 0) {
    // A single action stands alone, several stand as a list. Events that yield no action leave the
    // current click as it is; only an empty list removes it.
    interactions.click = Object.fromEntries(places.map(([place, list]) => [place, list.length === 1 ? list[0] : list]));
  } else if (events.length === 0) delete interactions.click;
  const toolbar = panel.toolbar ?? recordAt(panel, 'toolbarEvent')?.toolbar;
  const { responseEvent, filterControl } = panel as Interactions;
  if (responseEvent) interactions.responseEvent = responseEvent;
  // An empty toolbar list replaces the current one, whereas a falsy responseEvent or filterControl
  // changes nothing.
  if (toolbar !== undefined) interactions.toolbar = toolbar as unknown[];
  if (filterControl) interactions.filterControl = filterControl;
  return { interactions };
}

function eventOf(action: unknown, place: number): PlainRecord | undefined {
  if (typeof action === 'string') return { position: place, eventType: action === 'drill' ? DRILL : LINKAGE };
  if (!isRecord(action)) return undefined;
  // The position in the action goes before the place it is listed under, so that 'sales' under
  // dataPoint survives the way back.
  const position = action.position || place;
  const { type, url, target, content } = action;
  if (type === 'navigate') return { position, eventType: NAVIGATE, url, targetType: target, content: content ?? null };
  if (type === 'crossFilter') return { position, eventType: LINKAGE };
  return type === 'drill' ? { position, eventType: DRILL } : undefined;
}

export function v2ToEventEcho(interactions: Interactions = {}): PlainRecord {
  const { click, responseEvent, toolbar, filterControl } = interactions;
  // Data points come before axis labels, and an action that eventOf can't translate drops out.
  const events = [
    ...listOf(click?.dataPoint).map((action) => eventOf(action, 1)),
    ...listOf(click?.axisLabel).map((action) => eventOf(action, 2)),
  ].filter((event) => event !== undefined);
  return {
    responseEvent: responseEvent ?? {},
    click: { events },
    clickEvent: { events },
    toolbarEvent: { toolbar: toolbar ?? [] },
    ...(filterControl && { filterControl }),
  };
}
