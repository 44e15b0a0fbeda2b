/** The steps of a visual table while they are edited, and what each change does to the others. No page, no server. */
import type { DataAssetTable, DatasheetColumn, Diagnostic, VisualGroup, VisualNode } from '../../contracts/data';
import { fieldsOf } from '../../kernel/sheetFields';
import { inputFieldsAt, isEnabled, type Schemas } from './analysis';
import { stepKind } from './kinds';

export type StepStatus = 'idle' | 'applied' | 'stale' | 'error';

export interface Step extends VisualNode {
  /** "stale": nothing changed in the step itself, but something before it did. */
  status: StepStatus;
  diagnostics: Diagnostic[];
  /** Another one with each change of settings or name; discarding brings the earlier one back. */
  revision: number;
}

export interface Group extends VisualGroup {
  collapsed: boolean;
}

/** A step as it was last applied. */
interface Snapshot extends Pick<Step, 'name' | 'config' | 'revision'> {
  /** What stood before it then. */
  basis: string;
}

export interface VisualState {
  /** What its record says beside steps and groups. */
  others?: object;
  /** The sheet from which the rows come. */
  source?: DataAssetTable;
  steps: readonly Step[];
  groups: readonly Group[];
  /** What each step yields, where the server has told. */
  schemas: Schemas;
  snapshots: Readonly<Record<string, Snapshot>>;
  activeId?: string;
}

export const emptyState: VisualState = { steps: [], groups: [], schemas: {}, snapshots: {} };

let lastRevision = 0;
const newRevision = () => ++lastRevision;
const newId = (kind: string) => `visual-${kind}-${Date.now()}-${Math.random().toString(36).slice(2, 7).padEnd(5, '0')}`;

export const indexOf = ({ steps }: VisualState, id: string | undefined): number =>
  steps.findIndex((step) => step.id === id);

export const sourceFields = ({ source }: VisualState): DatasheetColumn[] => (source ? fieldsOf(source) : []);

export const inputFields = (state: VisualState, position: number): readonly DatasheetColumn[] =>
  inputFieldsAt(state.steps, position, sourceFields(state), state.schemas);

/** All that decides what reaches a position. */
const basisAt = ({ source, steps }: Pick<VisualState, 'source' | 'steps'>, position: number): string =>
  [source?.id, ...steps.slice(0, position).flatMap((step) => (isEnabled(step) ? step.revision : []))].join();

const NO_DIAGNOSTICS: Diagnostic[] = [];

/** A step that is stale already stays the same record, so that a page with hundreds of them draws only what changed. */
const stale = (step: Step): Step =>
  !isEnabled(step) || (step.status === 'stale' && !step.diagnostics.length)
    ? step
    : { ...step, status: 'stale', diagnostics: NO_DIAGNOSTICS };

const staleFrom = (steps: readonly Step[], position: number): Step[] =>
  steps.map((step, place) => (place < position ? step : stale(step)));

const withoutSchemas = (schemas: Schemas, ids: Iterable<string>): Schemas => {
  const gone = new Set(ids);
  return Object.keys(schemas).some((id) => gone.has(id))
    ? Object.fromEntries(Object.entries(schemas).filter(([id]) => !gone.has(id)))
    : schemas;
};

/** What the steps before a position yield, whatever changes behind them. */
const schemasBefore = ({ steps, schemas }: VisualState, position: number): Schemas =>
  Object.fromEntries(steps.slice(0, position).flatMap(({ id }) => (schemas[id] ? [[id, schemas[id]]] : [])));

/** Groups hold their steps in the order of the list; one without steps is gone. */
const rebuildGroups = (groups: readonly Group[], steps: readonly Step[]): Group[] =>
  groups.flatMap((group) => {
    const node_ids = steps.filter(({ group_id }) => group_id === group.id).map(({ id }) => id);
    return node_ids.length ? [{ ...group, node_ids }] : [];
  });

const snapshotOf = ({ name, config, revision }: Step, basis: string): Snapshot => ({ name, config, revision, basis });

const listIn = <Entry>(value: unknown): Entry[] => (Array.isArray(value) ? value : []);

/** A stored table; its steps count as applied. */
export function loadState(record: Partial<DataAssetTable> | undefined, source?: DataAssetTable): VisualState {
  const { nodes, groups, ...others } = record?.visual_config ?? {};
  const steps = listIn<VisualNode>(nodes).map(
    (node): Step => ({
      ...node,
      ...{ name: node.name ?? '', note: node.note ?? '', group_id: node.group_id ?? null, config: node.config ?? {} },
      ...{ status: 'applied', diagnostics: NO_DIAGNOSTICS, revision: newRevision() },
    }),
  );
  const snapshots = steps.map((step, place) => [step.id, snapshotOf(step, basisAt({ source, steps }, place))]);
  return {
    ...{ source, steps, schemas: {}, snapshots: Object.fromEntries(snapshots), activeId: steps[0]?.id, others },
    groups: listIn<VisualGroup>(groups).map((group) => ({ ...group, collapsed: false })),
  };
}

/** What is saved: without what belongs to the editing. */
export const toConfig = ({ steps, groups, others }: VisualState): NonNullable<DataAssetTable['visual_config']> => ({
  ...others,
  nodes: steps.map(({ status: _status, diagnostics: _found, revision: _revision, ...node }) => ({
    ...node,
    enabled: node.enabled !== false,
  })),
  groups: groups.map(({ collapsed: _collapsed, ...group }) => group),
});

/** Another sheet may lack the fields: every step has to be applied again. */
export const changeSource = (state: VisualState, source: DataAssetTable): VisualState => ({
  ...state,
  ...{ source, steps: staleFrom(state.steps, 0), schemas: {} },
});

export const createVisualNode = (code: string, fields: readonly DatasheetColumn[]): Step => ({
  ...{ id: newId('node'), type: code, name: '', note: '', enabled: true, group_id: null },
  config: stepKind(code)?.defaults([...fields]) ?? {},
  ...{ status: 'idle', diagnostics: NO_DIAGNOSTICS, revision: newRevision() },
});

/** Puts a step in. Between two steps of a group it joins them. */
function insert(state: VisualState, step: Step, position: number, group_id: string | null): VisualState {
  const steps = staleFrom(state.steps, position).toSpliced(position, 0, { ...step, group_id });
  return {
    ...state,
    ...{ steps, groups: rebuildGroups(state.groups, steps), activeId: step.id },
    schemas: schemasBefore(state, position),
  };
}

/** Without a position the step comes right after the active one, or last. */
export function addStep(state: VisualState, code: string, position?: number): VisualState {
  const { steps, activeId } = state;
  const usual = activeId ? indexOf(state, activeId) + 1 : steps.length;
  const wanted = Number.isInteger(position) ? position! : usual;
  const place = Math.min(Math.max(wanted, 0), steps.length);
  const [before, after] = [steps[place - 1]?.group_id, steps[place]?.group_id];
  const step = createVisualNode(code, inputFields(state, place));
  return insert(state, step, place, before && before === after ? before : null);
}

export function duplicateStep(state: VisualState, id: string): VisualState {
  const place = indexOf(state, id);
  const step = state.steps[place];
  if (!step) return state;
  const copy: Step = {
    ...step,
    id: newId('node'),
    status: 'idle',
    diagnostics: NO_DIAGNOSTICS,
    revision: newRevision(),
  };
  return insert(state, copy, place + 1, step.group_id);
}

/** Other settings, or another name. Why the step was refused stays to be read until it is applied again. */
export function changeStep(
  state: VisualState,
  id: string,
  change: Partial<Pick<Step, 'config' | 'name'>>,
): VisualState {
  const place = indexOf(state, id);
  const step = state.steps[place];
  if (!step) return state;
  const changed: Step = {
    ...{ ...step, ...change },
    ...{ status: 'idle', revision: newRevision() },
  };
  const steps = staleFrom(state.steps, place + 1).with(place, changed);
  const after = state.steps.slice(place).map((entry) => entry.id);
  return { ...state, steps, schemas: withoutSchemas(state.schemas, after) };
}

const replace = (state: VisualState, id: string, change: Partial<Step>): VisualState => ({
  ...state,
  steps: state.steps.map((step) => (step.id === id ? { ...step, ...change } : step)),
});

export const setNote = (state: VisualState, id: string, note: string): VisualState => replace(state, id, { note });

/** A step that is switched off stays in the list and does nothing. */
export function setEnabled(state: VisualState, id: string, enabled: boolean): VisualState {
  const place = indexOf(state, id);
  const step = state.steps[place];
  if (!step) return state;
  const status = enabled ? 'idle' : 'applied';
  const changed: Step = { ...step, enabled, status, diagnostics: NO_DIAGNOSTICS };
  return {
    ...state,
    ...{ steps: staleFrom(state.steps, place + 1).with(place, changed), activeId: id },
    schemas: withoutSchemas(state.schemas, [id]),
  };
}

function reorder(state: VisualState, steps: readonly Step[], from: number): VisualState {
  const ordered = staleFrom(steps, from);
  const schemas = schemasBefore(state, from);
  return { ...state, steps: ordered, groups: rebuildGroups(state.groups, ordered), schemas };
}

/** Where a step that is dropped on an insert point lands; "group" when it would leave its group or enter another. */
export function landingPlace(state: VisualState, id: string, position: number): number | 'same' | 'group' {
  const from = indexOf(state, id);
  const step = state.steps[from];
  if (!step) return 'same';
  const rest = state.steps.toSpliced(from, 1);
  const target = Math.min(Math.max(from < position ? position - 1 : position, 0), rest.length);
  if (target === from) return 'same';
  const [before, after] = [rest[target - 1], rest[target]];
  const neighbours = [before, after].flatMap((entry) => (entry ? [entry.group_id] : []));
  const fits = step.group_id ? neighbours.includes(step.group_id) : !neighbours.length || neighbours.includes(null);
  return fits ? target : 'group';
}

export function moveStep(state: VisualState, id: string, target: number): VisualState {
  const from = indexOf(state, id);
  const step = state.steps[from];
  if (!step || from === target) return state;
  return reorder(state, state.steps.toSpliced(from, 1).toSpliced(target, 0, step), Math.min(from, target));
}

/** Whether a step may change places with the one above (-1) or below (+1): both in one group, or both in none. */
export function canMove({ steps }: VisualState, place: number, by: -1 | 1): boolean {
  const other = steps[place + by];
  return other !== undefined && other.group_id === steps[place]?.group_id;
}

export function removeStep(state: VisualState, id: string): VisualState {
  const place = indexOf(state, id);
  if (place < 0) return state;
  const { [id]: _gone, ...snapshots } = state.snapshots;
  const steps = state.steps.toSpliced(place, 1);
  const activeId = state.activeId === id ? (steps[place] ?? steps[place - 1])?.id : state.activeId;
  return { ...reorder(state, steps, place), snapshots, activeId };
}

/**
 * Takes back what was not applied. Later steps get back what they had too; they count as applied unless something else
 * before them has changed. A step that was never applied goes.
 */
export function discardStep(state: VisualState, id: string): VisualState {
  if (!state.snapshots[id]) return removeStep(state, id);
  const from = indexOf(state, id);
  const steps = [...state.steps];
  for (let place = from; place < steps.length; place++) {
    const step = steps[place]!;
    const snapshot = state.snapshots[step.id];
    if (!snapshot) continue;
    const { basis, ...applied } = snapshot;
    const isApplied = !isEnabled(step) || basis === basisAt({ source: state.source, steps }, place);
    steps[place] = { ...step, ...applied, status: isApplied ? 'applied' : 'stale', diagnostics: NO_DIAGNOSTICS };
  }
  return { ...state, steps };
}

export function markInvalid(state: VisualState, id: string, diagnostics: Diagnostic[]): VisualState {
  return { ...replace(state, id, { status: 'error', diagnostics }), activeId: id };
}

export function createGroup(state: VisualState, id: string, name: string): VisualState {
  const group: Group = { id: newId('group'), name, node_ids: [id], collapsed: true };
  const grouped = replace(state, id, { group_id: group.id });
  return { ...grouped, groups: rebuildGroups([...state.groups, group], grouped.steps) };
}

export const changeGroup = (state: VisualState, id: string, change: Partial<Group>): VisualState => ({
  ...state,
  groups: state.groups.map((group) => (group.id === id ? { ...group, ...change } : group)),
});

/** Steps of a group stand together: a step goes behind the last one of its new group, or behind the group that it leaves. */
export function setGroup(state: VisualState, id: string, group_id: string | null): VisualState {
  const from = indexOf(state, id);
  const step = state.steps[from];
  if (!step || step.group_id === group_id) return state;
  const rest = state.steps.toSpliced(from, 1);
  const last = rest.findLastIndex((entry) => entry.group_id === (group_id ?? step.group_id));
  const target = last < 0 ? from : last + 1;
  const steps = rest.toSpliced(target, 0, { ...step, group_id });
  if (target === from) return { ...state, steps, groups: rebuildGroups(state.groups, steps) };
  return reorder(state, steps, Math.min(from, target));
}

export interface PreviewedSteps {
  schemas: Record<string, DatasheetColumn[]>;
  diagnostics?: Record<string, Diagnostic[]>;
}

/**
 * What the server has run, up to a step. Steps that have changed since they were sent keep their status. One that is
 * switched off does nothing, so it is applied as soon as its turn has come.
 */
export function applyAnswer(
  state: VisualState,
  sent: VisualState,
  answer: PreviewedSteps,
  until: string | null = null,
): VisualState {
  const schemas = { ...state.schemas };
  const snapshots = { ...state.snapshots };
  const last = indexOf(sent, until ?? undefined);
  const steps = state.steps.map((step, place) => {
    const sentPlace = indexOf(sent, step.id);
    const basis = basisAt(state, place);
    const isSame = sent.steps[sentPlace]?.revision === step.revision && basisAt(sent, sentPlace) === basis;
    if (!isSame) return step;
    if (!isEnabled(step)) {
      if (step.status !== 'idle' || sentPlace > last) return step;
      snapshots[step.id] = snapshotOf(step, basis);
      return { ...step, status: 'applied' as const };
    }
    const diagnostics = answer.diagnostics?.[step.id] ?? NO_DIAGNOSTICS;
    if (diagnostics.some(({ level }) => level !== 'warning')) return { ...step, status: 'error' as const, diagnostics };
    const schema = answer.schemas[step.id];
    if (!schema) return step;
    schemas[step.id] = schema;
    snapshots[step.id] = snapshotOf(step, basis);
    const isQuiet = !diagnostics.length && !step.diagnostics.length;
    return step.status === 'applied' && isQuiet ? step : { ...step, status: 'applied' as const, diagnostics };
  });
  return { ...state, steps, schemas, snapshots };
}

/** The first step that has to be applied before the table can be saved. */
export const firstPending = ({ steps }: VisualState): Step | undefined =>
  steps.find(({ status }) => status === 'idle' || status === 'stale');
