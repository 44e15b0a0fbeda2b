import { setImmediate as giveWay, setTimeout as wait } from 'node:timers/promises';
import type { FlowStep } from '../../renderer/contracts/flow';
import type { DagRun, RunStep } from '../../renderer/contracts/flowRun';
import type { Json } from '../../renderer/contracts/widget';
import { conditionsHold, resolveReferences } from '../data/flowActions';
import type { StoredFlow } from '../data/flows';
import { repeatable } from '../random';
import { momentText } from '../store/tables';

/** What the steps of a run have taken and given so far, by their ids. */
export interface Given {
  outputs: Json;
  /** Absent, as the loops are, where a run shows the samples of the last tests. */
  inputs?: Json;
  /** Of each loop one for every element. */
  loops?: Map<number, Given[]>;
}

/** A run as it is kept; how far it is follows from the clock. */
export interface StoredRun {
  number: number;
  id: string;
  /** The flow's id; of a run that a loop has started "12_3_loop". */
  dag: string;
  flow: StoredFlow;
  steps: readonly FlowStep[];
  started: number;
  stepMs: number;
  given?: Given;
  /** The record that has started it, by the id of its step. */
  begun?: Json;
  /** When the step that it is at should end: until it has, the run shows no more. */
  due?: number;
  /** The step that fails, or one that holds it, and why. */
  failure?: { step: number; note: string };
  stopped?: number;
  /** What somebody has made of its result. */
  verdict?: { code: number; msg: string };
  /** How it had ended before it was started again. */
  lastCode?: number;
}

/** As many elements as all loops of a run may have together. */
export const MOST_ELEMENTS = 100_000;

const QUEUED_MS = 1500;
const USUAL_STEP_MS = 700;

const holds = (step: FlowStep, id: number): boolean =>
  step.id === id || Boolean(step.steps?.some(({ steps }) => steps.some((inner) => holds(inner, id))));

/** The runs of automation flows: they wait, work through their steps, and end. */
export class FlowRunBook {
  /** The newest first. */
  readonly runs: StoredRun[] = [];
  readonly #now: () => number;
  readonly #outputsOf: (flow: StoredFlow) => Json;

  constructor(now: () => number, outputsOf: (flow: StoredFlow) => Json) {
    this.#now = now;
    this.#outputsOf = outputsOf;
  }

  outputs(run: StoredRun): Json {
    return run.given?.outputs ?? this.#outputsOf(run.flow);
  }

  start(flow: StoredFlow, details: Partial<StoredRun> = {}): StoredRun {
    const number = (this.runs[0]?.number ?? 50_000) + 1;
    const run: StoredRun = {
      number,
      id: `run-${number}`,
      dag: String(flow.id),
      flow,
      steps: flow.nodes,
      started: this.#now(),
      stepMs: USUAL_STEP_MS,
      ...details,
    };
    this.runs.unshift(run);
    return run;
  }

  /** Also one that a loop has started: "run-7.710102.0" is the first of that loop in "run-7". */
  find(id: string): StoredRun | undefined {
    const stored = this.runs.find((run) => run.id === id);
    if (stored) return stored;
    const [, outer = '', loop, place] = /^(.*)\.(\d+)\.(\d+)$/.exec(id) ?? [];
    const around = outer ? this.find(outer) : undefined;
    return around && this.#inner(around).find((run) => run.id === `${outer}.${loop}.${place}`);
  }

  /** What there is for each element of a loop. */
  #elements(run: StoredRun, { id }: FlowStep): Given[] {
    if (run.given?.loops) return run.given.loops.get(id) ?? [];
    const samples = run.flow.verify_data[id]?.output;
    const outputs = this.outputs(run);
    return Array.isArray(samples) ? samples.map((element) => ({ outputs: { ...outputs, [id]: element } })) : [];
  }

  #inner(run: StoredRun): StoredRun[] {
    return this.#plan(run).flatMap(({ step, begins }) => {
      if (!step.action.startsWith('loop_')) return [];
      const steps = step.steps?.[0]?.steps ?? [];
      const elements = this.#elements(run, step);
      return elements.map((given, place) => {
        const isFailing = run.failure && holds(step, run.failure.step) && place === elements.length - 1;
        return {
          ...run,
          id: `${run.id}.${step.id}.${place}`,
          dag: `${run.flow.id}_${step.id}_loop`,
          steps,
          started: begins - QUEUED_MS,
          stepMs: run.stepMs / (elements.length * Math.max(1, steps.length)),
          given,
          failure: isFailing ? run.failure : undefined,
        };
      });
    });
  }

  /** The steps that it goes through, each with its times. Of an if/else one side: by its condition, or where it fails. */
  #plan(run: StoredRun) {
    const { steps, started, stepMs, failure } = run;
    const sideOf = ({ params, steps: sides = [] }: FlowStep) => {
      const failing = failure && sides.find((side) => side.steps.some((step) => holds(step, failure.step)));
      return failing ?? sides[conditionsHold(resolveReferences(params?.conditions, this.outputs(run))) ? 0 : 1];
    };
    const flat = (list: readonly FlowStep[]): FlowStep[] =>
      list.flatMap((step) => {
        const inner = step.action.startsWith('loop_') ? [] : (step.steps ?? []);
        const taken = step.action === 'if_else' ? [sideOf(step)] : inner;
        return [step, ...taken.flatMap((side) => flat(side?.steps ?? []))];
      });
    return flat(steps).map((step, place) => {
      const begins = started + QUEUED_MS + place * stepMs;
      return { step, begins, ends: begins + stepMs };
    });
  }

  /** Does each step once its time has come, until one fails or somebody stops the run. `act` gives what the step gives. */
  async work(run: StoredRun, act: (step: FlowStep, params: Json) => Promise<Json[]>): Promise<void> {
    const { started, stepMs } = run;
    let next = started + QUEUED_MS;
    let elements = 0;
    const all = { outputs: { 0: run.flow.variables ?? {}, ...run.begun }, inputs: {}, loops: new Map() };
    run.given = all;
    const isCurrent = () => run.given === all;
    const fail = (step: FlowStep, msg: string) => {
      if (isCurrent()) run.failure = { step: step.id, note: JSON.stringify({ msg }) };
    };
    const walk = async (steps: readonly FlowStep[], given: Required<Given>, isInLoop = false): Promise<boolean> => {
      for (const step of steps) {
        if (!isInLoop) {
          run.due = next + stepMs;
          await wait(Math.max(0, next - this.#now()), undefined, { ref: false });
          next += stepMs;
        }
        if (run.stopped !== undefined || !isCurrent()) return false;
        const params = resolveReferences(step.params ?? {}, given.outputs) as Json;
        given.inputs[step.id] = params;
        const found = await act(step, params).catch(({ message }: Error) => fail(step, message));
        if (!found) return false;
        given.outputs[step.id] = found[0];
        const lists = (step.steps ?? []).map((inner) => inner.steps);
        if (!step.action.startsWith('loop_')) {
          const taken = step.action === 'if_else' ? [lists[found[0]?.result ? 0 : 1] ?? []] : lists;
          for (const list of taken) if (!(await walk(list, given, isInLoop))) return false;
          continue;
        }
        elements += found.length;
        if (elements > MOST_ELEMENTS) {
          fail(step, `循环超过 ${MOST_ELEMENTS} 次`);
          return false;
        }
        const runs: Given[] = [];
        given.loops.set(step.id, runs);
        for (const element of found) {
          await giveWay();
          const own = { outputs: { ...given.outputs, [step.id]: element }, inputs: {}, loops: new Map() };
          runs.push(own);
          if (!(await walk(lists[0] ?? [], own, true))) return false;
        }
      }
      return true;
    };
    await walk(run.steps, all);
    if (isCurrent()) run.due = undefined;
  }

  /** Work may take longer than planned. */
  #time({ due = Number.POSITIVE_INFINITY, stopped = Number.POSITIVE_INFINITY }: StoredRun): number {
    return Math.min(this.#now(), due - 1, stopped);
  }

  entries(run: StoredRun): RunStep[] {
    const { failure, stopped } = run;
    const now = this.#time(run);
    const inner = this.#inner(run);
    const entries: RunStep[] = [];
    for (const { step, begins, ends } of this.#plan(run)) {
      if (begins > now) break;
      const isFailing =
        failure && holds(step, failure.step) && (step.id === failure.step || step.action.startsWith('loop_'));
      const isDone = ends <= now;
      const unfinished = stopped === undefined ? 'running' : 'terminated';
      const own = inner.filter(({ id }) => id.startsWith(`${run.id}.${step.id}.`));
      entries.push({
        task_id: step.id,
        state: isDone ? (isFailing ? 'failed' : 'success') : unfinished,
        start_date: momentText(begins),
        end_date: isDone ? momentText(ends) : undefined,
        note: isDone && isFailing ? failure.note : null,
        ...(own.length && {
          runs: own.map((one) => ({ dag_id: one.dag, dag_run_id: one.id, state: this.shown(one).state })),
        }),
      });
      if (isDone && isFailing) break;
    }
    return entries;
  }

  shown(run: StoredRun): DagRun {
    const { started, stopped, failure } = run;
    const now = this.#time(run);
    const plan = this.#plan(run);
    const failing =
      plan.find(({ step }) => failure && step.id === failure.step) ??
      plan.find(({ step }) => failure && holds(step, failure.step));
    const ends = (failing ?? plan.at(-1))?.ends ?? started + QUEUED_MS;
    const base = { dag_run_id: run.id, dag_id: run.dag, start_date: momentText(started) };
    if (stopped !== undefined)
      return { ...base, state: 'terminated', end_date: momentText(stopped), note: '已手动终止' };
    if (now < started + QUEUED_MS) return { ...base, state: 'queued' };
    if (now < ends) return { ...base, state: 'running' };
    const end_date = momentText(ends);
    return failing
      ? { ...base, state: 'failed', end_date, note: failure!.note }
      : { ...base, state: 'success', end_date };
  }

  retry(run: StoredRun): void {
    run.lastCode = run.verdict?.code ?? (this.shown(run).state === 'success' ? 0 : 1);
    Object.assign(run, {
      started: this.#now(),
      stepMs: USUAL_STEP_MS,
      stopped: undefined,
      failure: undefined,
      verdict: undefined,
    });
  }

  stop(run: StoredRun): void {
    if (['queued', 'running'].includes(this.shown(run).state)) run.stopped = this.#now();
  }
}

const HOUR_MS = 3_600_000;
const MINUTE_MS = 60_000;

const FAILURES = [
  JSON.stringify({ msg: '接收人“陈浩”的账号已停用' }),
  '连接超时：对方服务没有在 30 秒内应答',
  JSON.stringify({ msg: { code: 429, detail: '请求过于频繁' } }),
];

/** Three hundred runs: three are under way, and every seventh has failed. */
export function fillRuns(book: FlowRunBook, flows: StoredFlow[], now: number): void {
  const find = (id: number) => flows.find((flow) => flow.id === id);
  const [orders, large, many, daily] = [7101, 7102, 7103, 7105].map(find);
  if (!orders || !large || !many || !daily) return;
  const random = repeatable(7101);
  const loop = orders.nodes[1]!;
  for (let place = 297; place > 0; place--) {
    const started = now - place * 2 * HOUR_MS - Math.round(random() * HOUR_MS);
    const flow = [orders, orders, daily, large, orders, many][place % 6]!;
    const failing = flow === orders && place % 3 === 1 ? 710106 : flow.nodes.at(-1)!.id;
    const failure = place % 7 === 1 ? { step: failing, note: FAILURES[place % FAILURES.length]! } : undefined;
    const ofLoop = place % 18 === 4 && {
      dag: `7101_${loop.id}_loop`,
      steps: loop.steps![0]!.steps,
      failure: undefined,
    };
    book.start(flow, { started, failure, stepMs: flow === many ? 60 : USUAL_STEP_MS, ...ofLoop });
  }
  for (const [place, flow] of [orders, large, daily].entries()) {
    book.start(flow, { started: now - MINUTE_MS, stepMs: (place + 1) * MINUTE_MS });
  }
}
