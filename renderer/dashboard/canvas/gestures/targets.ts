import type { LayoutItem } from '../../../contracts/dashboard';
import type { LMDashboard } from '../../runtime/LMDashboard';
import { angleWithin, turned, wholeAngle } from '../../runtime/layout/angles';
import { setBox } from '../../runtime/layout/mount';
import type { Box } from '../contracts';
import { isFlow } from '../edits/layers';
import { boxOf, withBox } from '../edits/place';
import type { Stage } from '../view/Stage';

/** A widget that a gesture takes along. */
export interface Target {
  id: string;
  /** As it is stored: inside its container. */
  item: LayoutItem;
  /** Where it is seen on the page. */
  seen: Box;
  /** How far the containers around it are turned, in degrees. */
  angle: number;
  /** Its container puts its widgets in a row or a grid. */
  isInFlow: boolean;
}

/** How widgets lie on the page, whatever contains them. */
export class Placement {
  constructor(
    private readonly dashboard: LMDashboard,
    private readonly stage: Stage,
  ) {}

  /** Nothing for a widget that can't be seen, such as one on a closed tab. */
  seen(id: string): Box | undefined {
    const element = this.dashboard.placedWidget(id)?.targetEl.el;
    if (!element) return undefined;
    // However an element is turned, its middle stays in the middle of the box around it.
    const { left, top, width: outerWidth, height: outerHeight } = element.getBoundingClientRect();
    if (outerWidth === 0 || outerHeight === 0) return undefined;
    const middle = this.stage.pointAt(left + outerWidth / 2, top + outerHeight / 2);
    const { offsetWidth: width, offsetHeight: height } = element;
    const rotate = this.angleOf(id) + boxOf(this.dashboard.getLayoutItems()[id]).rotate;
    return { x: middle.x - width / 2, y: middle.y - height / 2, width, height, rotate };
  }

  /** Where these widgets are seen, as far as they are. */
  allSeen(ids: readonly string[]): Map<string, Box> {
    const entries = ids.flatMap((id): [string, Box][] => {
      const box = this.seen(id);
      return box ? [[id, box]] : [];
    });
    return new Map(entries);
  }

  /** The turns of all containers around a widget. */
  private angleOf(id: string): number {
    const around = this.dashboard.placedWidget(id)?.targetEl.el.parentElement ?? null;
    return angleWithin(around, this.dashboard.canvasElement);
  }

  target(id: string): Target | undefined {
    const item = this.dashboard.getLayoutItems()[id] ?? {};
    const seen = this.seen(id);
    const parent = item.parentId ? this.dashboard.charts[item.parentId] : undefined;
    return seen && { id, item: { ...item }, seen, angle: this.angleOf(id), isInFlow: isFlow(parent?.definitions.type) };
  }

  /** The stored box of a target that is to be seen in another one. Whole pixels and degrees. */
  stored({ item, seen, angle, isInFlow }: Target, next: Box, kind: 'move' | 'resize' | 'rotate'): Box {
    const before = boxOf(item);
    const way = {
      x: next.x + next.width / 2 - seen.x - seen.width / 2,
      y: next.y + next.height / 2 - seen.y - seen.height / 2,
    };
    const { x, y } = turned(way, -angle);
    const [width, height] = (['width', 'height'] as const).map((side) =>
      next[side] === seen[side] ? before[side] : Math.round(next[side]),
    );
    // Places with fractions, of older pages, stay where nothing was moved.
    const place = (from: number, by: number) => (Math.abs(by) < 0.5 ? from : Math.round(from + by));
    // A widget that grows in a row pushes its neighbours, and stays where it begins.
    const isPlaced = !isInFlow || kind === 'move';
    return {
      x: isPlaced ? place(before.x, x + (before.width - width!) / 2) : before.x,
      y: isPlaced ? place(before.y, y + (before.height - height!) / 2) : before.y,
      width: width!,
      height: height!,
      rotate: next.rotate === seen.rotate ? before.rotate : wholeAngle(before.rotate + next.rotate - seen.rotate),
    };
  }

  /** Shows a target in another box, perhaps above all others, without a word to the record. */
  show({ id, item, isInFlow }: Target, box: Box, zIndex = item.zIndex): void {
    const widget = this.dashboard.placedWidget(id);
    if (!widget) return;
    const next = { ...withBox(item, box), zIndex };
    const parent = item.parentId ? this.dashboard.charts[item.parentId] : undefined;
    setBox(widget, next);
    parent?.applyChildLayout?.(this.dashboard.charts[id]!, next);
    // Some containers make smaller what reaches beyond their edge. In the hand it keeps its size.
    widget.targetEl.css({ maxWidth: '', maxHeight: '' });
    if (!isInFlow) return;
    const before = boxOf(item);
    const turn = box.rotate ? ` rotate(${box.rotate}deg)` : '';
    widget.targetEl.css('transform', `translate(${box.x - before.x}px, ${box.y - before.y}px)${turn}`);
  }
}
