import { useEffect, useMemo, useRef, useState } from 'react';
import type { DataAssetTable, DatasheetColumn, Diagnostic } from '../../contracts/data';
import type { Json } from '../../contracts/widget';
import {
  changeProcessNode,
  executePipeline,
  firstNode,
  getDefaultConfig,
  insertProcessNode,
  type PipelineMemory,
  type PipelineResult,
  removeProcessNode,
  restoreNodes,
} from '../../kernel/processing/pipeline';
import type { PipelineNode, Row } from '../../kernel/processing/records';
import { useLeftDesign } from '../../shell/ui/saving/useLeftDesign';

export interface ProcessingSource {
  rows: Row[];
  fields: DatasheetColumn[];
  total: number;
}

/** The steps of a sheet; one that has none begins with the choice of its fields. */
export function stepsOf({ processing_config }: DataAssetTable, fields: readonly DatasheetColumn[]): PipelineNode[] {
  const stored = restoreNodes(processing_config, fields);
  return stored.length > 0 ? stored : [firstNode(fields)];
}

/** The chain of steps while it is edited, and what reaches each of them by the rules that the server has too. */
export function useProcessing(table: DataAssetTable, source: ProcessingSource) {
  const left: ReturnType<typeof useLeftDesign<PipelineNode[]>> = useLeftDesign<PipelineNode[]>(
    `processing ${table.id}`,
    table.processing_config,
    () => isChanged && { work: latest.current, from: known },
  );
  /** What the server had when the work on the steps began, perhaps before the last login ended. */
  const known = left?.isOutdated ? (left.before as DataAssetTable['processing_config']) : table.processing_config;
  const [nodes, setNodes] = useState(() => left?.work ?? stepsOf(table, source.fields));
  const [activeId, setActiveId] = useState(nodes[0]?.id);
  const [isChanged, setChanged] = useState(left !== undefined);
  const memory = useRef<PipelineMemory>({ steps: [] });
  const isSample = source.rows.length < source.total;
  const latest = useRef(nodes);
  useEffect(() => {
    latest.current = nodes;
  });

  const change = (next: PipelineNode[], isOwn = true) => {
    latest.current = next;
    setNodes(next);
    if (isOwn) setChanged(true);
  };

  const run = (chain: readonly PipelineNode[]): PipelineResult =>
    executePipeline(source.rows, source.fields, chain, { isSample, memory: memory.current });

  const place = Math.max(
    0,
    nodes.findIndex(({ id }) => id === activeId),
  );
  const active = nodes[place]!;
  const input = useMemo(() => run(nodes.slice(0, place)), [nodes, place]);

  return {
    ...{ known, nodes, active, place, input, isChanged, isSample, run, setActiveId },
    current: () => latest.current,
    /** Settings count again once they are confirmed. */
    edit: (config: Json) => change(changeProcessNode(nodes, active.id, { config, configStatus: 'editing' })),
    confirm: () =>
      change(
        changeProcessNode(nodes, active.id, { configStatus: 'submitted', validationStatus: 'unknown' }),
        active.configStatus !== 'submitted',
      ),
    insert(type: string, position: number): void {
      const reached = run(nodes.slice(0, position));
      const node: PipelineNode = {
        ...{ id: crypto.randomUUID(), type, config: getDefaultConfig(type, reached.fields) },
        ...{ configStatus: 'editing', validationStatus: 'unknown', executionStatus: 'idle' },
      };
      change(insertProcessNode(nodes, node, position).nodes);
      setActiveId(node.id);
    },
    remove(id: string): void {
      const { nodes: left, removedIndex } = removeProcessNode(nodes, id);
      if (removedIndex < 0) return;
      change(left);
      if (id === activeId) setActiveId(left[Math.min(removedIndex, left.length - 1)]?.id);
    },
    /** The steps that took part in the server's last preview. */
    markExecuted: (ids: readonly string[]) =>
      change(
        latest.current.map((node) => ({ ...node, executionStatus: ids.includes(node.id) ? 'completed' : 'idle' })),
        false,
      ),
  };
}

/** The first thing that stops a run; its step can be shown. */
export const firstError = ({ diagnostics }: PipelineResult): Diagnostic | undefined =>
  diagnostics.find(({ level }) => level === 'error');
