/** The chain of steps by which a data sheet is processed. */
import type { DataAssetTable, DatasheetColumn, Diagnostic } from '../../contracts/data';
import type { Json } from '../../contracts/widget';
import { recordOf } from '../records';
import { expandColumns } from './expandColumns';
import { castFields, orderFields, selectFields } from './fieldKinds';
import { error, type PipelineNode, type ProcessKind, type ProcessResult, type Row } from './records';
import { levelColumnPrefix, selfLoop } from './selfLoop';
import { getUniqueFieldValues, normalizeFields } from './values';

export const PROCESS_NODE_TYPES = {
  SELECT_FIELDS: selectFields.code,
  ORDER_FIELDS: orderFields.code,
  CAST_FIELDS: castFields.code,
  EXPAND_COLUMNS: expandColumns.code,
  SELF_LOOP: selfLoop.code,
};

/**
 * `processKind` and `NODE_TYPES` both read this list: a kind that is absent here is not offered,
 * and `executePipeline` refuses it as unknown.
 */
const kinds: readonly ProcessKind[] = [selectFields, orderFields, castFields, expandColumns, selfLoop];
export const processKind = (type: string): ProcessKind | undefined => kinds.find(({ code }) => code === type);

/** What the add controls offer. */
export const NODE_TYPES = kinds.map(({ code, labelKey, fallback }) => ({ value: code, labelKey, fallback }));

const { SELECT_FIELDS, ORDER_FIELDS, EXPAND_COLUMNS, SELF_LOOP } = PROCESS_NODE_TYPES;
/** After these nothing else fits but another order. */
const LAST: readonly string[] = [EXPAND_COLUMNS, SELF_LOOP];

/**
 * An order step fits anywhere and any number of times. Other kinds go only at the end, once each,
 * and not into a chain that already expands columns or builds levels.
 */
export function canAddProcessNodeType(type: string, chain: readonly PipelineNode[], isAtEnd: boolean): boolean {
  if (type === ORDER_FIELDS) return true;
  return isAtEnd && !chain.some((node) => node.type === type || LAST.includes(node.type));
}

/**
 * For steps behind a change: their configuration stays, but what was found out about them rested
 * on input that may now differ.
 */
const unchecked = (node: PipelineNode): PipelineNode => ({
  ...node,
  validationStatus: 'unknown',
  executionStatus: 'idle',
});

/** Nothing goes before the first step. */
export function insertProcessNode(chain: readonly PipelineNode[], node: PipelineNode, position = chain.length) {
  // Position 0 becomes 1, and 9 in a chain of three becomes 3. In an empty chain the place is 0,
  // as the length has the last word.
  const place = Math.min(Math.max(position, 1), chain.length);
  return { nodes: [...chain.slice(0, place), node, ...chain.slice(place).map(unchecked)], place };
}

export const changeProcessNode = (chain: readonly PipelineNode[], id: string, change: Partial<PipelineNode>) => {
  const place = chain.findIndex((node) => node.id === id);
  return chain.map((node, index) => {
    // Steps before the changed one stay the same objects. An unknown id changes nothing.
    if (index < place || place < 0) return node;
    return index === place ? { ...node, ...change } : unchecked(node);
  });
};

export function removeProcessNode(chain: readonly PipelineNode[], id: string) {
  const place = chain.findIndex((node) => node.id === id);
  // Covers both an unknown id (-1) and the first step (0), which cannot be removed. The index -1
  // tells the caller that nothing went.
  if (place < 1) return { nodes: [...chain], removedIndex: -1 };
  return { nodes: [...chain.slice(0, place), ...chain.slice(place + 1).map(unchecked)], removedIndex: place };
}

export function validatePipelineStructure(chain: readonly PipelineNode[]): Diagnostic[] {
  // Reports only when both kinds are in the chain; either alone is fine.
  if (!LAST.every((type) => chain.some((node) => node.type === type))) return [];
  return [error('mutually_exclusive_nodes', '行列转换和自循环列不能同时使用', { nodeTypes: LAST })];
}

export const getDefaultConfig = (type: string, fields: readonly DatasheetColumn[]): Json =>
  processKind(type)?.defaults(fields) ?? {};

export interface PipelineResult extends ProcessResult {
  /**
   * "invalid" means that a step was refused before it ran, "failed" that its result holds an
   * error.
   */
  status: 'invalid' | 'failed' | 'completed';
  nodeResults: (ProcessResult & { nodeId: string })[];
}

/**
 * A step's result with the very input it was worked out from. `executePipeline` compares these by
 * identity, so they must not be changed in place.
 */
interface Done {
  node: PipelineNode;
  rows: readonly Row[];
  fields: readonly DatasheetColumn[];
  isSample: boolean;
  result: ProcessResult;
}

/** What earlier runs have worked out: a run begins at the first step that has changed. */
export interface PipelineMemory {
  /**
   * The copies are kept along with the source: fresh ones on each run would be new objects, and no
   * remembered step would match its input again.
   */
  source?: { rows: readonly Row[]; fields: readonly DatasheetColumn[]; copies: Row[]; normalized: DatasheetColumn[] };
  /**
   * By place in the chain, not by node id.
   */
  steps: Done[];
}

const isError = ({ level }: Diagnostic) => level === 'error';

/**
 * Hands the rows and fields of each step to the next and stops at the first error. Pass the same
 * `memory` again to reuse results; without it each call starts with an empty one.
 */
export function executePipeline(
  sourceRows: readonly Row[],
  sourceFields: readonly DatasheetColumn[],
  chain: readonly PipelineNode[],
  { isSample = false, memory = { steps: [] } }: { isSample?: boolean; memory?: PipelineMemory } = {},
): PipelineResult {
  // Only a new array counts as a new source. Rows edited within the same array go unnoticed.
  if (memory.source?.rows !== sourceRows || memory.source.fields !== sourceFields) {
    const copies = sourceRows.map((row) => ({ ...row }));
    memory.source = { rows: sourceRows, fields: sourceFields, copies, normalized: normalizeFields(sourceFields) };
  }
  let { copies: data, normalized: fields } = memory.source;
  const diagnostics: Diagnostic[] = [];
  const nodeResults: PipelineResult['nodeResults'] = [];
  // Reads `data` and `fields` when called, so a stopped run returns what the last successful step
  // handed over, or the source if there was none.
  const stop = (status: PipelineResult['status'], found: Diagnostic[] = []) => ({
    ...{ status, data, fields, nodeResults },
    diagnostics: [...diagnostics, ...found],
  });

  const problems = validatePipelineStructure(chain);
  if (problems.length) return stop('invalid', problems);
  for (const [place, node] of chain.entries()) {
    const { id: nodeId, type, config, configStatus } = node;
    // Checked as the run arrives here, so earlier steps have already run and stay in
    // `nodeResults`.
    if (configStatus !== 'submitted') {
      return stop('invalid', [error('unsubmitted_node', '节点配置尚未确定，不能执行预览', { nodeId })]);
    }
    const known = memory.steps[place];
    // The result of one step is the input of the next, so a step that ran again makes those behind
    // it run too, though their own configuration is the same. The node's id plays no part.
    const isKnown =
      known?.node.type === type &&
      known.node.config === config &&
      known.rows === data &&
      known.fields === fields &&
      known.isSample === isSample;
    if (!isKnown) {
      const kind = processKind(type);
      const found = kind?.check(config, fields) ?? [error('unknown_node', '不支持的加工功能')];
      if (!kind || found.some(isError)) return stop('invalid', withNode(found, nodeId));
      const result = kind.run(data, fields, config, isSample);
      // Drops this entry and all behind it, which were built on the old result. With four
      // remembered steps and a change in the second, only the first survives.
      memory.steps.splice(place, Number.POSITIVE_INFINITY, { node, rows: data, fields, isSample, result });
    }
    const { result } = memory.steps[place]!;
    const found = withNode(result.diagnostics, nodeId);
    nodeResults.push({ nodeId, ...result, diagnostics: found });
    // The failed step is already in `nodeResults`, but its data is not taken over. Its result is
    // remembered too, so the same input fails again without another run.
    if (found.some(isError)) return stop('failed', found);
    // The parentheses are needed: a statement that begins with a brace would be read as a block.
    ({ data, fields } = result);
    diagnostics.push(...found);
  }
  return stop('completed');
}

const withNode = (diagnostics: readonly Diagnostic[], nodeId: string): Diagnostic[] =>
  diagnostics.map((entry) => ({ ...entry, nodeId }));

/** A stored chain, ready to be edited. Of an empty one nothing comes. */
export function restoreNodes(
  definition: DataAssetTable['processing_config'] | unknown[],
  fields: readonly DatasheetColumn[],
): PipelineNode[] {
  // The chain is stored either as a bare list or under `nodes`.
  const stored: unknown = Array.isArray(definition) ? definition : definition?.nodes;
  if (!Array.isArray(stored) || !stored.length) return [];
  const nodes = stored.map((entry, place): PipelineNode => {
    const { id, type, config } = recordOf(entry);
    const code = type ? String(type) : 'unknown_node';
    return {
      id: id === undefined || id === null || id === '' ? `restored-node-${place + 1}` : String(id),
      type: code,
      config: recordOf(config),
      configStatus: 'submitted',
      validationStatus: processKind(code) ? 'unknown' : 'invalid',
      executionStatus: 'idle',
    };
  });
  // The first stored choice of fields moves to the front, and further ones are dropped below. A
  // chain without one gets a choice of all fields.
  const first = nodes.find(({ type }) => type === SELECT_FIELDS) ?? firstNode(fields);
  return [first, ...nodes.filter(({ type }) => type !== SELECT_FIELDS)];
}

/** Every chain begins with the choice of fields: all, to begin with. */
export const firstNode = (fields: readonly DatasheetColumn[]): PipelineNode => ({
  ...{ id: 'select-fields', type: SELECT_FIELDS, config: getDefaultConfig(SELECT_FIELDS, fields) },
  ...{ configStatus: 'submitted', validationStatus: 'unknown', executionStatus: 'idle' },
});

/**
 * One level column of the result: its key, the number at the end of that key, and the distinct
 * values in it.
 */
export interface RelationLevel {
  key: string;
  level: number;
  values: string[];
}

/** The levels of a hierarchy that the user has built, with what stands on each. */
export function getSelfLoopRelationPreview(
  rows: readonly Row[],
  fields: readonly DatasheetColumn[],
  node: PipelineNode,
  isSample = false,
): RelationLevel[] {
  const { config } = node;
  // The two modes keep the field that identifies a row under different names.
  const field = config.mode === 'two_column' ? config.nodeField : config.levelIdField;
  if (!config.relationBuilt || !field) return [];
  // The step runs by itself on the rows given, for one field and without custom level names. It is
  // marked as submitted because `executePipeline` would refuse a draft.
  const alone = {
    ...node,
    configStatus: 'submitted',
    config: { ...config, resultFields: [field], levelNames: [] },
  } as const;
  const result = executePipeline(rows, fields, [alone], { isSample });
  if (result.status !== 'completed') return [];
  const prefix = levelColumnPrefix(config, String(field));
  // The level is what follows the prefix in a key, or 0 if that is no number. Sorting by number
  // puts level 10 after 9.
  return result.fields
    .filter(({ o_name }) => o_name.startsWith(prefix))
    .map(({ o_name }) => ({
      key: o_name,
      level: Number(o_name.slice(prefix.length)) || 0,
      values: getUniqueFieldValues(result.data, o_name).map(({ value }) => value),
    }))
    .sort((one, other) => one.level - other.level);
}
