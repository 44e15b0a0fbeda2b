import type { LayoutItem } from '../../contracts/dashboard';
import type { Json } from '../../contracts/widget';

/** The place of a widget as CSS texts: how older records keep it, and how it is shown. */

const LINKS = ['parentId', 'slotId', 'order', 'gridColumn', 'gridRow', 'alignSelf', 'flex'] as const;

const numberOf = (value: unknown): number => (Number.isFinite(Number(value)) ? Number(value) : 0);

/** A turn stands behind the translation, so that places stay those of the unturned widget. */
export function transformOf({ x, y, rotate }: LayoutItem): string {
  const place = `translate(${numberOf(x ?? 0)}px, ${numberOf(y ?? 0)}px)`;
  return numberOf(rotate ?? 0) ? `${place} rotate(${numberOf(rotate)}deg)` : place;
}

/** What ties a widget to its container, as far as it is there. */
export const linksOf = (item: Json | LayoutItem): Pick<LayoutItem, (typeof LINKS)[number]> =>
  Object.fromEntries(LINKS.map((key) => [key, (item as Json)[key]]).filter(([, value]) => value !== undefined));

export interface Box extends Json {
  width: string;
  height: string;
  zIndex: string;
  transform: string;
  transformOrigin?: string;
}

/** The older entry of a widget's place. */
export const boxOf = (item: LayoutItem): Box => ({
  width: `${item.width || 960}px`,
  height: `${item.height || 540}px`,
  zIndex: String(item.zIndex ?? 1),
  transform: transformOf(item),
  ...linksOf(item),
  ...(item.transformOrigin && { transformOrigin: item.transformOrigin }),
});

export const boxesOf = (items: Readonly<Record<string, LayoutItem>>): Record<string, Box> =>
  Object.fromEntries(Object.entries(items).map(([id, item]) => [id, boxOf(item)]));
