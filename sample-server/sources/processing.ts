/*
 * Runs the processing steps over a sheet's cells through the shared pipeline and turns the
 * resulting records back into rows of cells, or refuses the request if the pipeline doesn't
 * complete.
 */
import type { DatasheetColumn, ProcessNode } from '../../renderer/contracts/data';
import { executePipeline } from '../../renderer/kernel/processing/pipeline';
import { normalizeRows } from '../../renderer/kernel/processing/values';
import { RefusedRequest } from '../http';
import type { Cell } from '../store';

/** Runs a sheet's processing by the rules that its page uses too. */
export function runProcessing(
  data: readonly Cell[][],
  fields: readonly DatasheetColumn[],
  nodes: readonly ProcessNode[],
  isSample = false,
): { fields: DatasheetColumn[]; rows: Cell[][] } {
  // Each step is passed on as submitted, whatever status it came with; the nodes of the caller
  // stay untouched.
  const chain = nodes.map((node) => ({ ...node, configStatus: 'submitted' }) as const);
  const result = executePipeline(normalizeRows(data, fields), fields, chain, { isSample });
  if (result.status !== 'completed') {
    const { message } = result.diagnostics.find(({ level }) => level === 'error') ?? {};
    throw new RefusedRequest(400, message ?? '加工定义无效');
  }
  // The resulting fields set the order of the cells, and a value that a record lacks becomes null.
  const keys = result.fields.map(({ o_name }) => o_name);
  return {
    fields: result.fields,
    rows: result.data.map((row) => keys.map((key) => (row[key] ?? null) as Cell)),
  };
}
