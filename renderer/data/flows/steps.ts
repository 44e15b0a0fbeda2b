import { BLOCK, type FlowRecord, type FlowStep, type Verification } from '../../contracts/flow';
import type { Json } from '../../contracts/widget';
import { findReferences } from '../../kernel/references/text';
import type { StepOutput } from './form/types';

export interface NumberedStep {
  /** Counted through the whole flow, from 1: the same on the canvas, in the picker and in texts. */
  num: number;
  step: FlowStep;
}

/** All steps in the order of the flow, each followed by those inside it. */
export function numberSteps(steps: readonly FlowStep[]): NumberedStep[] {
  const flat = (list: readonly FlowStep[]): FlowStep[] =>
    list.flatMap((step) => [step, ...(step.steps ?? []).flatMap((inner) => flat(inner.steps))]);
  return flat(steps).map((step, place) => ({ num: place + 1, step }));
}

/** The step with this id, wherever it stands. */
export const findStep = (steps: readonly FlowStep[], id: number): FlowStep | undefined =>
  wayTo(steps, id)?.at(-1)?.step;

export function stepTitle({ label, api, action, action_info: info }: FlowStep): string {
  return label || `${info?.api?.label || api}:${info?.action?.label || action}`;
}

export const isLoop = ({ api }: Pick<FlowStep, 'api'>) => api.includes(BLOCK.loop);
/** An if/else too. */
export const isBranch = ({ api }: Pick<FlowStep, 'api'>) => api.includes(BLOCK.branch);

/** "read" and "write" only hold the place of an action that is still to be chosen. */
export const hasAction = ({ api, action }: Pick<FlowStep, 'api' | 'action'>) =>
  isLoop({ api }) || isBranch({ api }) || (Boolean(action) && action !== 'read' && action !== 'write');

/** Results of a test; `TESTING` is known to the page only. */
export const PASSED = 1;
export const SKIPPED = 2;
export const TESTING = 1001;

/**
 * The steps that refer to one that was deleted, or that no longer runs before them: whatever their last test said, they
 * would work with nothing.
 */
export function stepsWithLostData(steps: readonly FlowStep[]): ReadonlySet<number> {
  const lost = new Set<number>();
  const known = new Set<string>();
  /** Gives the steps that those behind the list may refer to. */
  const walk = (list: readonly FlowStep[]): string[] => {
    const given: string[] = [];
    for (const step of list) {
      const ids = findReferences(JSON.stringify(step.params ?? {})).flatMap(({ path }) => /^[1-9]\d*/.exec(path) ?? []);
      if (ids.some((id) => !known.has(id))) lost.add(step.id);
      const own = String(step.id);
      if (isLoop(step)) known.add(own);
      const added = (step.steps ?? []).flatMap((inner) => walk(inner.steps));
      if (isLoop(step)) known.delete(own);
      else added.push(own);
      for (const id of added) known.add(id);
      given.push(...added);
    }
    for (const id of given) known.delete(id);
    return given;
  };
  walk(steps);
  return lost;
}

/** What nobody has tried on sample data as it stands now, and what was skipped. */
export function untestedSteps(steps: readonly FlowStep[], drafts: Readonly<Record<number, unknown>>) {
  const lost = stepsWithLostData(steps);
  return numberSteps(steps).flatMap((entry) => {
    const { id, status } = entry.step;
    const own = status === SKIPPED ? 'skipped' : undefined;
    const why: 'unsaved' | 'lost' | typeof own = id in drafts ? 'unsaved' : lost.has(id) ? 'lost' : own;
    return why || status !== PASSED ? [{ ...entry, why }] : [];
  });
}

/** The list of steps with a change to one of them, wherever it stands. All others stay the same objects. */
export function changeStep(steps: FlowStep[], id: number, change: Partial<FlowStep>): FlowStep[] {
  let isFound = false;
  const next = steps.map((step) => {
    if (isFound) return step;
    if (step.id === id) {
      isFound = true;
      return { ...step, ...change };
    }
    const lists = step.steps?.map((inner) => {
      const changed = changeStep(inner.steps, id, change);
      return changed === inner.steps ? inner : { ...inner, steps: changed };
    });
    if (!lists?.some((inner, place) => inner !== step.steps![place])) return step;
    isFound = true;
    return { ...step, steps: lists };
  });
  return isFound ? next : steps;
}

/** What the list of runs can show: the whole flow, or the runs of one of its loops. */
export const viewOptions = ({ id, nodes }: Pick<FlowRecord, 'id' | 'nodes'>, whole: string) => [
  { value: String(id), label: whole },
  ...numberSteps(nodes)
    .filter(({ step }) => isLoop(step))
    .map(({ num, step }) => ({ value: `${id}_${step.id}_loop`, label: `${num}.${stepTitle(step)}` })),
];

/**
 * The steps whose output is there when this one starts: those before it in its own list and in the lists around it,
 * with what stands inside them, and the loops that hold it. Loops that have ended give nothing.
 */
export function earlierSteps(
  { nodes, verify_data }: { nodes: readonly FlowStep[]; verify_data?: Record<string, Verification> | null },
  id: number,
  nameOf = stepTitle,
): StepOutput[] {
  const around = wayTo(nodes, id);
  if (!around) return [];
  const available = new Set<FlowStep>();
  for (const { list, step } of around) {
    for (const before of numberSteps(list.slice(0, list.indexOf(step))))
      if (!isLoop(before.step)) available.add(before.step);
    if (isLoop(step) && step.id !== id) available.add(step);
  }
  return numberSteps(nodes)
    .filter(({ step }) => available.has(step))
    .map(({ num, step }) => ({
      id: step.id,
      num,
      title: nameOf(step),
      icon: step.action_info?.api?.image,
      sample: step.status ? chosenSample(verify_data?.[step.id]) : undefined,
    }));
}

/** From the outermost list in: the step itself is in the last one. */
function wayTo(list: readonly FlowStep[], id: number): { list: readonly FlowStep[]; step: FlowStep }[] | undefined {
  for (const step of list) {
    if (step.id === id) return [{ list, step }];
    for (const inner of step.steps ?? []) {
      const rest = wayTo(inner.steps, id);
      if (rest) return [{ list, step }, ...rest];
    }
  }
  return undefined;
}

/** What a tested step hands on: of several samples the chosen one. */
export function chosenSample({ output, selected_id }: Partial<Verification> = {}): unknown {
  if (!Array.isArray(output) || selected_id === undefined || selected_id === null) return output;
  return (output as Json[]).find(({ _sample_data_id: sample }) => String(sample) === String(selected_id));
}
