import type { XYPosition } from '@xyflow/react';
import type { CanvasNode, PointNode } from './layout';
import { POINT } from './layout';

const isPoint = (node: CanvasNode): node is PointNode => node.type === 'point';

/** The insertion points that take a step: all but those inside it and on both sides of it. */
export function acceptingPoints(nodes: readonly CanvasNode[], step: number): Set<string> {
  const before = nodes[nodes.findIndex(({ id }) => id === String(step)) - 1];
  const points = nodes.filter(isPoint).filter(({ id, data: { place } }) => {
    return id !== before?.id && place.dependency !== step && !place.parents.includes(step);
  });
  return new Set(points.map(({ id }) => id));
}

const REACH = 90;

/** The accepting point nearest to a place on the canvas. */
export function pointAt(
  nodes: readonly CanvasNode[],
  accepts: ReadonlySet<string>,
  { x, y }: XYPosition,
): PointNode | undefined {
  let nearest: PointNode | undefined;
  let reach = REACH;
  for (const node of nodes) {
    if (!accepts.has(node.id) || !isPoint(node)) continue;
    const { position } = node;
    const distance = Math.hypot(position.x + POINT / 2 - x, position.y + POINT / 2 - y);
    if (distance < reach) [nearest, reach] = [node, distance];
  }
  return nearest;
}
