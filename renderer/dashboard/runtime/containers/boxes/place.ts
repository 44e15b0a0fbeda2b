import type { LayoutItem } from '../../../../contracts/dashboard';
import type { StyleRecord } from '../../../../widgets/base/styles';
import { freePlace } from '../../layout/mount';
import type { LayoutConfig } from './configs';

/** Turns the settings of a box and the places of its widgets into styles. */

/** A widget of a row or column gets no narrower than this, in pixels. */
const NARROWEST = 80;
/** A widget that stands beyond the edge of its container keeps so much of its size. */
const LEAST_SHARE = 0.85;

const pixels = (size: unknown): string => (Number.isFinite(Number(size ?? undefined)) ? `${Number(size)}px` : '');

export function contentStyles(layout: LayoutConfig): StyleRecord {
  const { mode, padding, gap, overflow } = layout;
  const common = { padding: pixels(padding), overflow: String(overflow) };
  if (mode === 'free') return { ...common, display: 'block' };
  const spaced = { ...common, gap: pixels(gap), alignItems: String(layout.alignItems) };
  if (mode === 'grid') {
    return {
      ...spaced,
      display: 'grid',
      gridTemplateColumns: `repeat(${layout.columns}, minmax(0, 1fr))`,
    };
  }
  return {
    ...spaced,
    display: 'flex',
    flexDirection: layout.direction,
    flexWrap: layout.wrap ? 'wrap' : 'nowrap',
    justifyContent: String(layout.justifyContent),
  };
}

/**
 * A widget that stands where its box says, in a container that cuts off what lies beyond its edge. On a page that is stretched to its screen, the frame and the tabs of a
 * container keep their height, so that widgets which fill it give way a little.
 */
export function fittedPlace({ x, y, width, height }: LayoutItem): StyleRecord {
  const most = (start: unknown, size: unknown) =>
    `max(${(Number(size) || 0) * LEAST_SHARE}px, calc(100% - ${Number(start) || 0}px))`;
  return { ...freePlace, maxWidth: most(x, width), maxHeight: most(y, height) };
}

/** How a widget stands in a box. The layout has written its place and its size by now. */
export function childStyles(layout: LayoutConfig, item: LayoutItem): StyleRecord {
  if (layout.mode === 'free') return layout.overflow === 'hidden' ? fittedPlace(item) : freePlace;
  const { order, rotate, alignSelf, gridColumn, gridRow } = item;
  const [width, height] = [pixels(item.width), pixels(item.height)];
  const isStretched = (alignSelf || layout.alignItems) === 'stretch';
  const common = {
    ...freePlace,
    position: 'relative',
    // What it shows has no say in its size, or both would follow each other.
    contain: 'size',
    order: Number(order) || 0,
    alignSelf: alignSelf ?? '',
    transform: rotate ? `rotate(${Number(rotate) || 0}deg)` : '',
  };
  if (layout.mode === 'grid') {
    return {
      ...common,
      gridColumn: gridColumn ?? '',
      gridRow: gridRow ?? '',
      width: '',
      ...rowStyles(Number(layout.rowHeight), Number.parseFloat(height) || 0, alignSelf || String(layout.alignItems)),
    };
  }
  const isRow = layout.direction !== 'column';
  const [basis, across] = isRow ? [width, height] : [height, width];
  const [side, least, leastAcross] = isRow
    ? (['height', 'minWidth', 'minHeight'] as const)
    : (['width', 'minHeight', 'minWidth'] as const);
  return {
    ...common,
    width: '',
    height: '',
    flex: flexOf(item.flex, basis || 'auto'),
    [least]: `${NARROWEST}px`,
    [side]: isStretched ? '' : across,
    // A line of several is as wide as its widgets.
    [leastAcross]: isStretched && layout.wrap ? across : '',
  };
}

/** A row is as high as its highest widget, so each of them sees to the least height. */
function rowStyles(least: number, height: number, alignment: string): StyleRecord {
  if (alignment === 'stretch') return { height: '', minHeight: `${Math.max(least, height)}px` };
  const free = Math.max(0, least - height);
  const above = { center: free / 2, end: free }[alignment] ?? 0;
  return { height: `${height}px`, marginTop: `${above}px`, marginBottom: `${free - above}px` };
}

/** A number says by how much a widget grows; any other text stands as it is. */
const flexOf = (flex: unknown, basis: string): string => {
  if (flex === undefined || flex === null || flex === '') return `0 1 ${basis}`;
  return Number.isFinite(Number(flex)) ? `${Math.max(0, Number(flex))} 1 ${basis}` : String(flex);
};
