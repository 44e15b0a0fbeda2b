import type { LayoutItem } from '../../../contracts/dashboard';
import type { LMDashboard } from '../../runtime/LMDashboard';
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

const turned = (x: number, y: number, degrees: number): [x: number, y: number] => {
  const angle = (degrees * Math.PI) / 180;
  return [x * Math.cos(angle) - y * Math.sin(angle), x * Math.sin(angle) + y * Math.cos(angle)];
};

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

  /** The turns of all containers around a widget. */
  private angleOf(id: string): number {
    const items = this.dashboard.getLayoutItems();
    let angle = 0;
    const passed = new Set<string>();
    for (let parent = items[id]?.parentId; parent && !passed.has(String(parent)); parent = items[parent]?.parentId) {
      passed.add(String(parent));
      angle += boxOf(items[parent]).rotate;
    }
    return angle;
  }

  target(id: string): Target | undefined {
    const item = this.dashboard.getLayoutItems()[id] ?? {};
    const seen = this.seen(id);
    const parent = item.parentId ? this.dashboard.charts[item.parentId] : undefined;
    return seen && { id, item: { ...item }, seen, angle: this.angleOf(id), isInFlow: isFlow(parent?.definitions.type) };
  }

  /** The stored box of a target that is to be seen in another one. Whole pixels and degrees. */
  stored({ item, seen, angle }: Target, next: Box): Box {
    const before = boxOf(item);
    const [x, y] = turned(
      next.x + next.width / 2 - seen.x - seen.width / 2,
      next.y + next.height / 2 - seen.y - seen.height / 2,
      -angle,
    );
    const [width, height] = (['width', 'height'] as const).map((side) =>
      next[side] === seen[side] ? before[side] : Math.round(next[side]),
    );
    const isMoved = x !== 0 || y !== 0;
    return {
      x: isMoved ? Math.round(before.x + before.width / 2 + x - width! / 2) : before.x,
      y: isMoved ? Math.round(before.y + before.height / 2 + y - height! / 2) : before.y,
      width: width!,
      height: height!,
      rotate: next.rotate === seen.rotate ? before.rotate : normal(before.rotate + next.rotate - seen.rotate),
    };
  }

  /** Shows a target in another box, without a word to the record. */
  show({ id, item, isInFlow }: Target, box: Box): void {
    const widget = this.dashboard.placedWidget(id);
    if (!widget) return;
    const next = withBox(item, box);
    const parent = item.parentId ? this.dashboard.charts[item.parentId] : undefined;
    setBox(widget, next);
    parent?.applyChildLayout?.(this.dashboard.charts[id]!, next);
    if (!isInFlow) return;
    const before = boxOf(item);
    const turn = box.rotate ? ` rotate(${box.rotate}deg)` : '';
    widget.targetEl.css('transform', `translate(${box.x - before.x}px, ${box.y - before.y}px)${turn}`);
  }
}

/** Whole degrees from -179 to 180. */
function normal(degrees: number): number {
  const rest = Math.round(degrees) % 360;
  if (rest > 180) return rest - 360;
  return rest <= -180 ? rest + 360 : rest || 0;
}
