import { numberOf } from '../shared/numberOf';

type Place = [longitude: number, latitude: number];

/** What the dimensions of a route stand for. The order is that of dimensions without a kind. */
export const INDEXS_TYPES = ['qidian', 'zhongdian', 'qidianzuobiao', 'zhongdianzuobiao'] as const;

/** A text such as "121.47, 31.23". */
function placeIn(text: unknown): Place | undefined {
  const [longitude, latitude] = String(text ?? '')
    .split(/[,，]/)
    .map(numberOf);
  return longitude === undefined || latitude === undefined ? undefined : [longitude, latitude];
}

interface RouteRow {
  /** The dimensions of a row, then its measure. */
  item: readonly unknown[];
  /** The position of each kind among the dimensions. */
  indexMap: readonly number[];
}

/** Where a route begins and ends, and its value; no success without both places. */
export function getCoordFn({ item, indexMap }: RouteRow) {
  const [fromCity, toCity] = [placeIn(item[indexMap[2]!]), placeIn(item[indexMap[3]!])];
  return fromCity && toCity
    ? { success: true as const, fromCity, toCity, value: item[4] }
    : { success: false as const, fromCity, toCity, value: item[4] };
}

export interface Route {
  /** The names of both ends. */
  ends: [from: string, to: string];
  coords: [Place, Place];
  value: unknown;
  sourceIndex: number;
}

interface RouteData {
  rows: readonly (readonly unknown[])[];
  indexMap: readonly number[];
  isInside(longitude: number, latitude: number): boolean;
}

/** The routes that begin or end in the shown regions, and each place there once. */
export function routesOf({ rows, indexMap, isInside }: RouteData) {
  const routes: Route[] = [];
  const places = new Map<string, Place>();
  rows.forEach((item, sourceIndex) => {
    const { success, fromCity, toCity, value } = getCoordFn({ item, indexMap });
    if (!success) return;
    const [from, to] = [0, 1].map((kind) => String(item[indexMap[kind]!] ?? '')) as [string, string];
    const shown = [
      [from, fromCity],
      [to, toCity],
    ].filter((end): end is [string, Place] => isInside(...(end[1] as Place)));
    if (shown.length === 0) return;
    routes.push({ ends: [from, to], coords: [fromCity, toCity], value, sourceIndex });
    for (const [name, place] of shown) if (!places.has(name)) places.set(name, place);
  });
  return { routes, places: Array.from(places, ([name, value]) => ({ name, value, sourceIndex: null })) };
}
