import { createStore } from 'zustand';
import { BLOCK, type FieldSchema, type FlowRecord, type FlowStep, type Verification } from '../../../contracts/flow';
import type { Id, Json } from '../../../contracts/widget';
import { type ChangedFlow, getFlowById, getFlowVar, updateFlowById } from '../../../services/flow';
import { selectDataAPIPromise, selectNodeData, verifyNode } from '../../../services/flowNode';
import type { IntegrationApp } from '../../../shell/core/applications';
import { agreeToStop } from '../agreeToStop';
import { saveStep } from '../saveStep';
import { changeStep, findStep, numberSteps, PASSED } from '../steps';
import { completeDraft } from './leftDrafts';

/** What was chosen or typed for a step and is not yet on the server. */
export interface Draft {
  params?: Json;
  /** The values with which its form was opened: since then a colleague may have saved others. */
  known?: Json;
  app?: IntegrationApp;
  /** Those that `params` fill. */
  fields?: readonly FieldSchema[];
  /** The names of values that were too secret to wait for this login. */
  withheld?: readonly string[];
}

export interface FlowView {
  flow?: FlowRecord;
  /** The flow could not be read. */
  hasFailed: boolean;
  variables: Json;
  selected?: number;
  /** The canvas brings this step into view; a new object does it again. */
  sought?: { id: number };
  drafts: Readonly<Record<number, Draft>>;
  testing: ReadonlySet<number>;
  /** Steps and insertion points whose change is under way. */
  busy: ReadonlySet<string>;
}

/** What a valid form hands over. */
export interface Filled {
  params: Json;
  dynamic_fields: FieldSchema[];
  labels: Json;
}

const withOne = <Entry>(set: ReadonlySet<Entry>, entry: Entry) => new Set([...set, entry]);
const withoutOne = <Entry>(set: ReadonlySet<Entry>, entry: Entry) => new Set([...set].filter((one) => one !== entry));

/**
 * One flow on the page: its record, the selected step, and what is typed for the others. Changes go to the server one
 * after the other, so that the answer that comes last has them all.
 */
export class FlowSession {
  readonly store = createStore<FlowView>(() => ({
    hasFailed: false,
    variables: {},
    drafts: {},
    testing: new Set(),
    busy: new Set(),
  }));
  #last: Promise<unknown> = Promise.resolve();
  /** Results of tests in the order in which they came. */
  readonly #results: { id: number; result: Verification }[] = [];

  constructor(readonly id: number) {}

  get #view(): FlowView {
    return this.store.getState();
  }

  async load(): Promise<void> {
    this.store.setState({ hasFailed: false });
    try {
      const [flow, variables] = await Promise.all([
        getFlowById(this.id),
        getFlowVar({ id: this.id }).catch(() => ({})),
      ]);
      this.store.setState({ variables: variables ?? {} });
      const [begun] = Object.keys(this.#view.drafts); // before the last login ended
      this.#take(flow, begun === undefined ? flow.nodes[0]?.id : Number(begun));
    } catch {
      this.store.setState({ hasFailed: true });
    }
  }

  select(selected: number | undefined): void {
    this.store.setState({ selected });
  }

  seek(id: number): void {
    this.store.setState({ selected: id, sought: { id } });
  }

  keepDraft(id: number, change: Draft): void {
    const { drafts } = this.#view;
    const draft = { ...drafts[id], ...change };
    if (draft.params || draft.app) this.store.setState({ drafts: { ...drafts, [id]: draft } });
    else this.dropDraft(id);
  }

  /** What is typed for a step, with all that its form needs. */
  draftOf(step: FlowStep): Draft | undefined {
    return completeDraft(this.#view.drafts[step.id], step);
  }

  restoreDrafts(left: FlowView['drafts']): void {
    this.store.setState(({ drafts }) => ({ drafts: { ...left, ...drafts } }));
  }

  dropDraft(id: number): void {
    const { [id]: _dropped, ...drafts } = this.#view.drafts;
    this.store.setState({ drafts });
  }

  /** False when the flow is on and shall stay so. */
  mayChange(): Promise<boolean> {
    return agreeToStop(this.#view.flow?.enable);
  }

  #queue<Answer>(request: () => Promise<Answer>): Promise<Answer> {
    const next = this.#last.then(request);
    this.#last = next.catch(() => {});
    return next;
  }

  /**
   * Sends a change and shows the flow that comes back. `key` names the step or point that shows it is under way. Gives
   * false when nothing has changed; the HTTP client has told the user why.
   */
  async change(
    key: string | number,
    request: () => Promise<ChangedFlow | FlowRecord>,
    selected: (answer: { id?: number }) => number | undefined = ({ id }) => id,
  ): Promise<boolean> {
    if (!(await this.mayChange())) return false;
    this.store.setState(({ busy }) => ({ busy: withOne(busy, String(key)) }));
    try {
      await this.#queue(async () => {
        const known = this.#results.length;
        const answer = await request().catch(async (failure) => {
          // Its answer may have been lost after the change was made, and who doesn't see that makes it again.
          await getFlowById(this.id).then(
            (latest) => this.#take(latest, undefined),
            () => {},
          );
          throw failure;
        });
        const [flow, id] = 'flow' in answer ? [answer.flow, answer.id] : [answer, undefined];
        // A test may have ended since the server wrote this answer.
        this.#take(this.#results.slice(known).reduce(withResult, flow), selected({ id }));
      });
      return true;
    } catch {
      return false;
    } finally {
      this.store.setState(({ busy }) => ({ busy: withoutOne(busy, String(key)) }));
    }
  }

  #take(flow: FlowRecord, chosen: number | undefined): void {
    const ids = new Set(numberSteps(flow.nodes).map(({ step }) => step.id));
    const { drafts, selected: before } = this.#view;
    const selected = chosen ?? before;
    this.store.setState({
      flow,
      drafts: Object.fromEntries(Object.entries(drafts).filter(([id]) => ids.has(Number(id)))),
      selected: selected !== undefined && ids.has(selected) ? selected : flow.nodes[0]?.id,
    });
  }

  /** Switches the flow on or off. */
  async enable(enable: boolean): Promise<void> {
    try {
      const { enable: isOn = enable } = await this.#queue(() => updateFlowById(this.id, { enable }));
      this.store.setState(({ flow }) => ({ flow: flow && { ...flow, enable: isOn } }));
    } catch {
      // the HTTP client has told the user why
    }
  }

  /** Saves one step, which is `step` to the user. Undefined when he or the server has refused it. */
  async save(step: FlowStep, data: Partial<FlowStep> & Json): Promise<FlowStep | undefined> {
    if (!(await this.mayChange())) return undefined;
    return this.#save(step, data).catch(() => undefined);
  }

  #save(step: FlowStep, data: Partial<FlowStep> & Json): Promise<FlowStep | undefined> {
    return this.#queue(async () => {
      const saved = await saveStep(step, data);
      if (!saved) return undefined;
      const { steps: _steps, input_fields: _fields, ...shown } = saved;
      this.#change(step.id, shown);
      return saved;
    });
  }

  #change(id: number, change: Partial<FlowStep>): void {
    const { flow } = this.#view;
    if (flow) this.store.setState({ flow: { ...flow, enable: false, nodes: changeStep(flow.nodes, id, change) } });
  }

  /**
   * Saves what the form holds and tries the step on sample data. The result belongs to this step, whatever is selected
   * when it comes. Gives the saved step, if there was something to save.
   */
  async test(
    step: FlowStep,
    isSkipped: boolean,
    fill?: () => Promise<Filled | undefined>,
  ): Promise<FlowStep | undefined> {
    const { id } = step;
    if (this.#view.testing.has(id) || !(await this.mayChange()) || this.#view.testing.has(id)) return undefined;
    this.store.setState(({ testing }) => ({ testing: withOne(testing, id) }));
    let saved: FlowStep | undefined;
    try {
      if (fill) {
        const label = findStep(this.#view.flow?.nodes ?? [], id)?.label;
        const draft = this.#view.drafts[id];
        const filled = await fill();
        if (!filled) return undefined;
        // It may have got another name since its form was opened.
        const known = { ...step, params: completeDraft(draft, step)?.known ?? step.params };
        saved = await this.#save(known, stepToSave({ ...step, label: label ?? step.label }, filled, isSkipped));
        if (!saved) return undefined;
        if (this.#view.drafts[id] === draft) this.dropDraft(id);
        else this.keepDraft(id, { known: saved.params }); // more was typed meanwhile
      }
      const result = await verifyNode(id, isSkipped).catch((failure) => {
        this.#forget(id);
        throw failure;
      });
      this.#record(id, await selectDataAPIPromise(result, id));
    } catch {
      // the HTTP client has told the user why
    } finally {
      this.store.setState(({ testing }) => ({ testing: withoutOne(testing, id) }));
    }
    return saved;
  }

  /** A test that has not come to an end leaves nothing to show: the result before it was that of other values. */
  #forget(id: number): void {
    this.#change(id, { status: 0 });
    const { flow } = this.#view;
    if (!flow) return;
    const { [id]: _older, ...verify_data } = flow.verify_data ?? {};
    this.store.setState({ flow: { ...flow, verify_data } });
  }

  #record(id: number, result: Verification): void {
    this.#results.push({ id, result });
    const { flow } = this.#view;
    if (flow) this.store.setState({ flow: withResult({ ...flow, enable: false }, { id, result }) });
  }

  /** Later steps are tested with this sample. */
  async chooseSample(id: number, sample: Id): Promise<void> {
    const result = this.#view.flow?.verify_data?.[id];
    if (!result || result.selected_id === sample || !(await this.mayChange())) return;
    try {
      await selectNodeData(id, sample);
      this.#record(id, { ...result, state: PASSED, selected_id: sample });
    } catch {
      // the HTTP client has told the user why
    }
  }
}

function withResult(flow: FlowRecord, { id, result }: { id: number; result: Verification }): FlowRecord {
  return {
    ...flow,
    verify_data: { ...flow.verify_data, [id]: result },
    nodes: changeStep(flow.nodes, id, { status: result.state }),
  };
}

function stepToSave(step: FlowStep, { params, dynamic_fields: found, labels }: Filled, skip_verify: boolean) {
  const { api, label, action, auth_id } = step;
  const dynamic_fields = found.length ? found : (step.dynamic_fields ?? []);
  return {
    api,
    label,
    action,
    auth_id,
    meta: { ...step.meta, dyCache: labels, step: 4 },
    params,
    ...(dynamic_fields.length > 0 && { dynamic_fields }),
    ...(api.includes(BLOCK.variables) && { input_fields: [] }),
    skip_verify,
  };
}
