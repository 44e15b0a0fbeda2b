import type { DashboardConfig } from '../../../contracts/dashboard';
import type { Box } from '../../canvas/contracts';
import { lockedWidgets } from '../../canvas/edits/flags';
import { chartsById, containerOf, isFlow } from '../../canvas/edits/layers';
import { boundsOf, boxOf, withBoxes } from '../../canvas/edits/place';

/** How selected widgets are put in line with each other. */
export type AlignCommand = 'left' | 'center' | 'right' | 'top' | 'middle' | 'bottom' | 'across' | 'down';

interface Placed {
  id: string;
  box: Box;
  /** The upright box around it, as it is seen. */
  seen: Box;
  isFixed: boolean;
}

/** The selected widgets, those of one container together: places in two of them say nothing about each other. */
function listsOf(config: DashboardConfig, ids: readonly string[]): Placed[][] {
  const { items } = config.layout;
  const charts = chartsById(config);
  const locked = lockedWidgets(config);
  const lists = new Map<string, Placed[]>();
  for (const id of ids) {
    const container = containerOf(id, items, charts) ?? '';
    // Rows and grids place their widgets themselves.
    if (isFlow(charts.get(container)?.type)) continue;
    const box = boxOf(items[id]);
    lists.set(container, [
      ...(lists.get(container) ?? []),
      { id, box, seen: boundsOf([box]), isFixed: locked.has(id) },
    ]);
  }
  return [...lists.values()];
}

type Axis = 'x' | 'y';
const SIZE = { x: 'width', y: 'height' } as const;

/** Where on an axis each command puts widgets: at the beginning, in the middle or at the end of what is selected. */
const LINES: Readonly<Record<Exclude<AlignCommand, 'across' | 'down'>, readonly [Axis, share: number]>> = {
  left: ['x', 0],
  center: ['x', 0.5],
  right: ['x', 1],
  top: ['y', 0],
  middle: ['y', 0.5],
  bottom: ['y', 1],
};

type Moves = Map<string, Partial<Box>>;

function move(moves: Moves, { id, box, seen, isFixed }: Placed, axis: Axis, to: number): void {
  if (!isFixed) moves.set(id, { [axis]: Math.round(box[axis] + to - seen[axis]) });
}

/** Gives the widgets between two that stay equal gaps. Locked ones stay, and part the row. */
function spread(list: readonly Placed[], axis: Axis, moves: Moves): void {
  const size = SIZE[axis];
  const row = list.toSorted((one, other) => one.seen[axis] - other.seen[axis]);
  let from = 0;
  for (let to = 1; to < row.length; to++) {
    if (to < row.length - 1 && !row[to]!.isFixed) continue;
    const [first, last] = [row[from]!.seen, row[to]!.seen];
    const between = row.slice(from + 1, to);
    const taken = between.reduce((sum, { seen }) => sum + seen[size], 0);
    let place = first[axis] + first[size];
    const gap = (last[axis] - place - taken) / (between.length + 1);
    for (const one of between) {
      move(moves, one, axis, place + gap);
      place += gap + one.seen[size];
    }
    from = to;
  }
}

/** The page with the selected widgets in line. Locked ones stay where they are, and count. */
export function align(config: DashboardConfig, ids: readonly string[], command: AlignCommand): DashboardConfig {
  const moves: Moves = new Map();
  for (const list of listsOf(config, ids)) {
    if (command === 'across' || command === 'down') {
      spread(list, command === 'across' ? 'x' : 'y', moves);
      continue;
    }
    const [axis, share] = LINES[command];
    const size = SIZE[axis];
    const around = boundsOf(list.map(({ box }) => box));
    for (const one of list) {
      move(moves, one, axis, around[axis] + (around[size] - one.seen[size]) * share);
    }
  }
  return withBoxes(config, moves);
}

/** The page with the selected widgets moved together, so that their common box begins there. */
export function moveTo(config: DashboardConfig, ids: readonly string[], axis: Axis, to: number): DashboardConfig {
  const moves: Moves = new Map();
  for (const list of listsOf(config, ids)) {
    const boxes = list.map(({ box }) => box);
    // A single widget is placed as it is stored, whatever its turn.
    const from = list.length === 1 ? boxes[0]![axis] : boundsOf(boxes)[axis];
    for (const one of list) move(moves, one, axis, one.seen[axis] + to - from);
  }
  return withBoxes(config, moves);
}
