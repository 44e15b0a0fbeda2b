import type { CellStyle } from '../../../contracts/sheet';
import { isRecord } from '../../../kernel/records';

const keys = new WeakMap<CellStyle, string>();
const places = new WeakMap<readonly CellStyle[], Map<string, number>>();

/** The same text for equal styles, in whichever order they were put together. */
export function styleKey(style: CellStyle): string {
  let key = keys.get(style);
  if (key === undefined) {
    key = JSON.stringify(style, (_, value) =>
      isRecord(value)
        ? Object.fromEntries(Object.entries(value).sort(([one], [other]) => (one < other ? -1 : 1)))
        : value,
    );
    keys.set(style, key);
  }
  return key;
}

/** The place of a style in a list, to which it is added when no equal one is there. It must not be changed any more. */
export function placeStyle(styles: CellStyle[], style: CellStyle): number {
  let known = places.get(styles);
  if (!known) {
    known = new Map();
    // Of equal ones the first counts.
    for (const [place, each] of styles.entries())
      if (each && !known.has(styleKey(each))) known.set(styleKey(each), place);
    places.set(styles, known);
  }
  const place = known.get(styleKey(style));
  if (place !== undefined) return place;
  known.set(styleKey(style), styles.length);
  return styles.push(style) - 1;
}
