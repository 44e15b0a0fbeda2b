/*
 * Checks the layout of a flow without drawing it. Small trees built by hand show which insertion
 * points arise and in what order, and a sample flow of a thousand steps shows that boxes neither
 * overlap nor reach below the stated height.
 */
import { expect, test } from 'vitest';
import { flows, newStep } from '../../../../sample-server/data/flows';
import type { FlowStep } from '../../../contracts/flow';
import { numberSteps } from '../steps';
import { type CanvasNode, layoutFlow, type PointNode } from './layout';

const SEND: [string, string] = ['MessageAPI@1.0', 'send_message'];
const plain = (id: number) => newStep(id, SEND);
/**
 * The lists take their ids from the block's: block 2 has lists 20 and 21, block 4 has list 40.
 * These are the parents expected below.
 */
const block = (id: number, action: string, ...sides: FlowStep[][]) =>
  newStep(id, [action.startsWith('loop') ? 'LoopAPI@1.0' : 'BranchAPI@1.0', action], {
    steps: sides.map((steps, place) => ({ id: id * 10 + place, steps })),
  });
const points = (nodes: CanvasNode[]) => nodes.filter((node): node is PointNode => node.type === 'point');

test('each list can be added to everywhere, but nothing comes before the first step', () => {
  const steps = [plain(1), block(2, 'if_else', [plain(3)], []), block(4, 'loop_items', [])];
  const places = points(layoutFlow(steps).nodes).map(({ data }) => [data.place.parent, data.place.dependency]);
  expect(places).toEqual([
    [null, 1],
    [20, undefined],
    [20, 3],
    [21, undefined],
    [null, 2],
    [40, undefined],
    [null, 4],
  ]);
  expect(points(layoutFlow([]).nodes)).toMatchObject([{ data: { place: { parent: null } } }]);
});

test('a thousand steps in nested blocks have each their place, and no two lie on each other', () => {
  const { nodes } = flows().find(({ id }) => id === 7103)!;
  const layout = layoutFlow(nodes);
  expect(numberSteps(nodes)).toHaveLength(1000);
  // Frames are left out because they surround steps and so overlap them by design.
  const boxes = layout.nodes
    .filter(({ type }) => type !== 'frame')
    .map(({ position: { x, y }, width = 0, height = 0 }) => ({ left: x, top: y, right: x + width, bottom: y + height }))
    .sort((one, other) => one.top - other.top);
  const hits = boxes.flatMap((box, place) => {
    const hit: object[] = [];
    // With the boxes sorted by top, the first one that starts at or below this bottom ends the
    // search, as later ones start no higher.
    for (let next = place + 1; next < boxes.length && boxes[next]!.top < box.bottom; next++) {
      const other = boxes[next]!;
      if (other.left < box.right && other.right > box.left) hit.push([box, other]);
    }
    return hit;
  });
  expect(hits).toEqual([]);
  expect(Math.max(...boxes.map(({ bottom }) => bottom))).toBeLessThanOrEqual(layout.height);
  const ids = new Set(layout.nodes.map(({ id }) => id));
  expect(ids.size).toBe(layout.nodes.length);
});
