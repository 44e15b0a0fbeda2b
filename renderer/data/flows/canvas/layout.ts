import type { Node } from '@xyflow/react';
import type { FlowStep } from '../../../contracts/flow';
import { isBranch, isLoop, numberSteps } from '../steps';

export const STEP = { width: 248, height: 60 };
export const POINT = 24;
/** Below each block: room for the line and the insertion point on it. */
const MARGIN = 56;
/** In a branch, above its first step. */
const PADDING = 48;
const LOOP_PADDING = 32;
/** Beside what stands in a frame. */
const SIDE = 28;
/** Between the frames of two branches. */
const GAP = 24;
/** Between a line and the word beside it. */
const WORD_GAP = 6;
const OPTIONS = { width: 58, height: 26 };

/** Where a new step can go: behind which one, in which list, inside which blocks. */
export interface Place {
  parent: number | null;
  dependency?: number;
  parents: number[];
  /** At the beginning of a branch: the step that it belongs to. */
  branchOf?: number;
}

export type StepNode = Node<{ step: FlowStep; num: number; isFirst: boolean }, 'step'>;
export type PointNode = Node<{ place: Place }, 'point'>;
export type FrameNode = Node<{ isLoop: boolean }, 'frame'>;
export type OptionsNode = Node<{ step: number }, 'options'>;
export type CanvasNode = StepNode | PointNode | FrameNode | OptionsNode;

/** Drawn as it stands here, on the canvas and in its picture. */
export interface CanvasLine {
  id: string;
  path: string;
  arrow?: string;
  /** It begins beside the line. */
  text?: { yes: boolean; x: number; y: number };
  /** Around it. */
  area: { left: number; top: number; right: number; bottom: number };
}

export interface CanvasLayout {
  nodes: CanvasNode[];
  lines: CanvasLine[];
  /** The first step stands in the middle, from -width/2 to width/2. */
  width: number;
  height: number;
}

/** A step with all that is inside it, measured. */
interface Block {
  step: FlowStep;
  width: number;
  height: number;
  sides: { id: number; blocks: Block[]; width: number; height: number }[];
}

const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0);
const widest = (blocks: readonly Block[]) => Math.max(STEP.width, ...blocks.map(({ width }) => width));
const stacked = (blocks: readonly Block[]) =>
  blocks.length ? sum(blocks.map(({ height }) => height + MARGIN)) : STEP.height;

function measure(step: FlowStep): Block {
  const sides = (step.steps ?? []).map(({ id, steps }) => {
    const blocks = steps.map(measure);
    return { id, blocks, width: widest(blocks) + 2 * SIDE, height: PADDING + stacked(blocks) };
  });
  if (isLoop(step) && sides[0]) {
    const { blocks, width } = sides[0];
    return { step, sides, width, height: LOOP_PADDING + STEP.height + MARGIN + stacked(blocks) };
  }
  if (isBranch(step) && sides.length) {
    const width = sum(sides.map((side) => side.width)) + GAP * (sides.length - 1);
    const least = STEP.width + 2 * (OPTIONS.width + 8); // its buttons stand beside it
    const height = PADDING + MARGIN + Math.max(...sides.map((side) => side.height));
    return { step, sides, width: Math.max(width, least), height };
  }
  return { step, sides: [], ...STEP };
}

/** The picture of a flow: one pass up measures, one pass down places. */
export function layoutFlow(steps: readonly FlowStep[]): CanvasLayout {
  const blocks = steps.map(measure);
  const width = widest(blocks);
  const drawing = new Drawing(new Map(numberSteps(steps).map(({ num, step }) => [step.id, num])));
  const isEmpty = blocks.length === 0;
  drawing.list(blocks, {
    centre: 0, // so that the first step stays where it is, however wide the flow becomes
    top: isEmpty ? POINT : 0,
    before: isEmpty ? { y: POINT / 2, lines: [] } : undefined, // nothing comes before the first step
    place: { parent: null, parents: [] },
  });
  const height = isEmpty ? POINT : sum(blocks.map((block) => block.height + MARGIN));
  // What is drawn first lies behind; steps and points stand in the order in which Tab reaches them.
  return { nodes: [...drawing.frames, ...drawing.nodes], lines: drawing.lines, width, height };
}

/** Where a line comes from: the node, and where it leaves it. */
interface Start {
  id: string;
  x: number;
  y: number;
  text?: boolean;
}

interface ListPlace {
  centre: number;
  /** Of the first step. */
  top: number;
  /** The insertion point before it, and the lines into that. */
  before?: { y: number; lines: Start[] };
  place: Place;
}

class Drawing {
  readonly frames: CanvasNode[] = [];
  readonly nodes: CanvasNode[] = [];
  readonly lines: CanvasLine[] = [];
  readonly #numbers: Map<number, number>;

  constructor(numbers: Map<number, number>) {
    this.#numbers = numbers;
  }

  /** Gives the last insertion point, from which the flow goes on. */
  list(blocks: readonly Block[], { centre, top, before, place }: ListPlace): Start | undefined {
    let last = before && this.#point({ centre, ...before, place });
    let y = top;
    for (const block of blocks) {
      const ends = this.#block(block, { centre, y, from: last, parents: place.parents });
      y += block.height + MARGIN;
      const next = { parent: place.parent, dependency: block.step.id, parents: place.parents };
      last = this.#point({ centre, y: y - MARGIN / 2, lines: ends, place: next });
    }
    return last;
  }

  #point({ centre: x, y, lines, place }: { centre: number; y: number; lines: Start[]; place: Place }): Start {
    // At the beginning of a list it has the list's id, so that it stays the same whatever comes behind it.
    const id = place.dependency === undefined ? `list-${place.parent}` : `after-${place.dependency}`;
    const at = { x: x - POINT / 2, y: y - POINT / 2 };
    this.nodes.push({ id, type: 'point', data: { place }, ...box({ ...at, width: POINT, height: POINT }) });
    // Lines run on behind the point, whether or not something is shown there.
    for (const line of lines) this.#line(line, { id, x, y });
    return { id, x, y };
  }

  #step(step: FlowStep, centre: number, y: number, from?: Start): Start {
    const id = String(step.id);
    const num = this.#numbers.get(step.id) ?? 0;
    const at = { x: centre - STEP.width / 2, y, ...STEP };
    const isFirst = num === 1;
    this.nodes.push({ id, type: 'step', data: { step, num, isFirst }, ...box(at), draggable: !isFirst });
    if (from) this.#line(from, { id, x: centre, y }, true);
    return { id, x: centre, y: y + STEP.height };
  }

  #block(block: Block, at: { centre: number; y: number; from?: Start; parents: number[] }): Start[] {
    const { step, sides, width, height } = block;
    const { centre, y, from } = at;
    const parents = [...at.parents, step.id];
    const [body] = sides;
    if (!body) return [this.#step(step, centre, y, from)];

    if (isLoop(step)) {
      const frame = { x: centre - width / 2, y, width, height };
      this.#frame(`frame-${body.id}`, frame, true);
      const end = this.#step(step, centre, y + LOOP_PADDING / 2, from);
      const last = this.list(body.blocks, {
        centre,
        top: end.y + MARGIN,
        before: { y: end.y + MARGIN / 2, lines: [end] },
        place: { parent: body.id, parents },
      });
      if (last) this.#back(last, end, frame.x + width - SIDE / 2);
      return [{ id: last?.id ?? end.id, x: centre, y: y + height }];
    }

    const start = this.#step(step, centre, y, from);
    if (step.action === 'branch') {
      const at = { x: centre + STEP.width / 2 + 8, y: y + (STEP.height - OPTIONS.height) / 2, ...OPTIONS };
      this.nodes.push({ id: `options-${step.id}`, type: 'options', data: { step: step.id }, ...box(at) });
    }
    const top = y + PADDING + MARGIN;
    let x = centre - (sum(sides.map((side) => side.width)) + GAP * (sides.length - 1)) / 2;
    return sides.flatMap((side, index) => {
      const middle = x + side.width / 2;
      this.#frame(`frame-${side.id}`, { x, y: top, width: side.width, height: side.height }, false);
      x += side.width + GAP;
      const text = step.action === 'if_else' ? index === 0 : undefined;
      const last = this.list(side.blocks, {
        centre: middle,
        top: top + PADDING,
        before: { y: top + PADDING / 2, lines: [{ ...start, text }] },
        place: { parent: side.id, parents, ...(step.action === 'branch' && { branchOf: step.id }) },
      });
      return last ? [last] : [];
    });
  }

  #frame(id: string, at: Box, ofLoop: boolean): void {
    this.frames.push({ id, type: 'frame', data: { isLoop: ofLoop }, ...box(at) });
  }

  #line(from: Start, to: { id: string; x: number; y: number }, hasArrow = false): void {
    const { x, y, text } = from;
    const isStep = /^\d/.test(from.id); // from there lines part, into an insertion point they meet
    const path = elbow(x, y, to.x, to.y, isStep ? y + 14 : to.y - POINT / 2 - 10);
    const arrow = hasArrow ? `M${to.x - 4} ${to.y - 7}h8l-4 7z` : undefined;
    const label = text === undefined ? undefined : { yes: text, x: to.x + WORD_GAP, y: y + 32 };
    const area = { left: Math.min(x, to.x), top: y, right: Math.max(x, to.x), bottom: to.y };
    this.lines.push({ id: `${from.id}>${to.id}`, path, arrow, text: label, area });
  }

  /** From the end of a loop's body back to its beginning. */
  #back(last: Start, step: Start, x: number): void {
    const y = step.y - STEP.height / 2;
    const edge = step.x + STEP.width / 2;
    const low = last.y;
    const path = `M${last.x} ${low}H${x - 6}q6 0 6 -6V${y + 6}q0 -6 -6 -6H${edge}`;
    const area = { left: last.x, top: y, right: x, bottom: low };
    this.lines.push({ id: `${last.id}>${step.id}`, path, arrow: `M${edge + 7} ${y - 4}v8l-7 -4z`, area });
  }
}

interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The canvas takes these sizes as they are. */
function box({ x, y, width, height }: Box) {
  return { position: { x, y }, width, height, measured: { width, height }, handles: [], draggable: false };
}

/** Down, across at the height `turn`, and down again, with round corners. */
function elbow(x1: number, y1: number, x2: number, y2: number, turn: number): string {
  if (Math.abs(x1 - x2) < 1) return `M${x1} ${y1}V${y2}`;
  const radius = Math.min(6, Math.abs(x2 - x1) / 2, Math.max(0, turn - y1), Math.max(0, y2 - turn));
  const side = x2 > x1 ? 1 : -1;
  const bend = side * radius;
  return `M${x1} ${y1}V${turn - radius}q0 ${radius} ${bend} ${radius}H${x2 - bend}q${bend} 0 ${bend} ${radius}V${y2}`;
}
