/*
 * Lets the processing steps of a sheet be edited, tried and saved. The outer component reads the
 * first rows and mounts the editor once they are there. The editor takes its chain of steps from
 * `useProcessing`, which runs them locally on those rows; a preview or a save passes that local
 * run first and then asks the server. A save also looks for values that would be lost, reads the
 * latest record, joins the steps of others with the own ones, and finally stores them with the
 * resulting columns before it goes back.
 */
import { DeleteOutlined } from '@ant-design/icons';
import { Button, Spin, Splitter, Tag } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DataAssetTable, DatasheetColumn, Diagnostic, PreviewAnswer, ProcessNode } from '../../contracts/data';
import type { Id } from '../../contracts/widget';
import { joinLists } from '../../kernel/join';
import {
  canAddProcessNodeType,
  executePipeline,
  NODE_TYPES,
  type PipelineResult,
  PROCESS_NODE_TYPES,
  restoreNodes,
} from '../../kernel/processing/pipeline';
import type { PipelineNode } from '../../kernel/processing/records';
import { normalizeFields, normalizeRows } from '../../kernel/processing/values';
import { isRecord } from '../../kernel/records';
import { mergeColumns } from '../../kernel/sheetFields';
import type { TextKey } from '../../locales/texts';
import { getColmunById } from '../../services/datasheet';
import { failureText } from '../../shell/core/failures';
import { remarksText } from '../../shell/core/translations';
import { showConfirm } from '../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRun } from '../../shell/ui/hooks/useSingleRun';
import { useUnsavedChanges } from '../../shell/ui/hooks/useUnsavedChanges';
import { EditorShell } from '../../shell/ui/layout/EditorShell';
import { HeldFields } from '../../shell/ui/saving/HeldFields';
import { saveChanges } from '../../shell/ui/saving/saveChanges';
import { RowsTable } from '../sheets/preview/RowsTable';
import { InsertButton, StepButton } from '../visual/stepButtons';
import { FineNodeEditor } from './FineNodeEditor';
import { useProblemText } from './problemText';
import { firstError, type ProcessingSource, stepsOf, useProcessing } from './useProcessing';

/**
 * How many rows of the result a preview asks for.
 */
const PREVIEW_DISPLAY_ROW_LIMIT = 100;
/**
 * How many rows of the sheet are read at first, and how many a preview runs through the steps.
 */
const PREVIEW_SOURCE_ROW_LIMIT = 1000;
/**
 * The most rows that are read into the page for the trial before a save.
 */
const MOST_TRIED_ROWS = 100_000;
/**
 * Steps that can empty values they can't read. Only a chain with one of them is tried on more rows
 * before it is saved.
 */
const LOSING_STEPS: readonly string[] = [PROCESS_NODE_TYPES.CAST_FIELDS, PROCESS_NODE_TYPES.EXPAND_COLUMNS];

export interface ProcessingWorkspaceProps {
  tableData: DataAssetTable;
  /** The first rows of the sheet as they are before its processing. */
  sourcePreviewData(request: { id: Id; rows: number }): Promise<PreviewAnswer>;
  /**
   * A save needs it too, since `store` learns the resulting columns from it.
   */
  processingPreviewData?(request: { id: Id; params: object }): Promise<PreviewAnswer>;
  updateDataAssetTable?(request: { id: Id; params: object }): Promise<unknown>;
  onBack(): void;
  onTableDataUpdate?(table: DataAssetTable): void;
}

/** Reads the rows, and then lets the steps be edited. */
export function ProcessingWorkspace(props: ProcessingWorkspaceProps) {
  const { tableData, sourcePreviewData } = props;
  const { t } = useTranslation(['pages/dataApplication', 'common']);
  // Undefined while the rows are read, a text when that failed, and otherwise the rows themselves.
  const [source, setSource] = useState<ProcessingSource | string>();
  // Counts the retries; its change is what makes the effect read again.
  const [attempt, setAttempt] = useState(0);
  useEffect(() => {
    // Cleared when another sheet is shown, a retry starts or the page goes. An answer that comes
    // later is dropped instead of replacing newer rows.
    let isCurrent = true;
    setSource(undefined);
    sourcePreviewData({ id: tableData.id, rows: PREVIEW_SOURCE_ROW_LIMIT }).then(
      (answer) => {
        // The fields come first, because the rows are normalized by them.
        const fields = normalizeFields(answer.columns);
        const rows = normalizeRows(answer, fields);
        if (isCurrent) setSource({ rows, fields, total: answer.total_count ?? rows.length });
      },
      async (error) => {
        // This waits as well, so `isCurrent` may have changed by the time the reason is known and
        // is checked after it.
        const reason = await failureText(error, t('processingLoadTableFailed'));
        if (isCurrent) setSource(reason);
      },
    );
    return () => {
      isCurrent = false;
    };
  }, [tableData.id, attempt]);

  if (source === undefined) return <Spin className="yqt-data-spin" />;
  if (typeof source === 'string') {
    return (
      <div className="yqt-visual-failure">
        <p>{source}</p>
        <Button onClick={() => setAttempt(attempt + 1)}>{t('common:shuaxin')}</Button>
      </div>
    );
  }
  // Mounted only with rows at hand, so the hooks inside need no case for a missing source.
  return <Workspace {...props} source={source} />;
}

function Workspace(props: ProcessingWorkspaceProps & { source: ProcessingSource }) {
  const {
    tableData,
    source,
    sourcePreviewData,
    processingPreviewData,
    updateDataAssetTable,
    onBack,
    onTableDataUpdate,
  } = props;
  const { t } = useTranslation(['pages/dataApplication', 'common']);
  const message = useMessage();
  const textOf = useProblemText();
  const chain = useProcessing(tableData, source);
  const { nodes, active, place } = chain;
  // Keeps the steps beside the answer, so that `isStale` can tell whether they have changed since.
  const [preview, setPreview] = useState<{ answer: PreviewAnswer; of: readonly PipelineNode[] }>();
  const { leave, release } = useUnsavedChanges(chain.isChanged);

  const labelOf = useNodeLabel();

  /** Runs the steps here first. What stops them is shown where it is. */
  function isRunnable(list: readonly PipelineNode[], fallback: TextKey<'pages/dataApplication'>): boolean {
    // Opens the step where the run stopped, so the message and the settings to correct are seen
    // together. An error without a node leaves the choice as it is, and a run that stopped without
    // an error gets the fallback text.
    const result = chain.run(list);
    if (result.status === 'completed') return true;
    const error = firstError(result);
    if (error?.nodeId) chain.setActiveId(error.nodeId);
    message.error(error ? textOf(error) : t(fallback));
    return false;
  }

  // Reduces the steps to what is stored. Their states of confirming and running belong to this
  // page and stay out; the columns are only added for a save.
  const configOf = (list: readonly PipelineNode[], output_columns?: DatasheetColumn[]) => ({
    nodes: list.map(({ id, type, config }) => ({ id, type, config })),
    ...(output_columns && { output_columns }),
  });

  // `row` limits the rows that come back, `source_row_limit` those that go into the steps. Throws
  // where there is no preview service, and both callers end up showing that as a message.
  async function askServer(list: readonly PipelineNode[], row: number, source_row_limit: number) {
    if (!processingPreviewData) throw new Error(t('processingPreviewUnavailable'));
    const params = { row, source_row_limit, params: [], processing_config: configOf(list) };
    return processingPreviewData({ id: tableData.id, params });
  }

  const [isPreviewing, showPreview] = useSingleRun(async () => {
    // Up to and including the active step: with `place` 1 the first two steps run, and an
    // unfinished third one doesn't stand in the way.
    const list = nodes.slice(0, place + 1);
    if (!isRunnable(list, 'processingPreviewInvalid')) return;
    try {
      const answer = await askServer(list, PREVIEW_DISPLAY_ROW_LIMIT, PREVIEW_SOURCE_ROW_LIMIT);
      setPreview({ answer, of: list });
      // Only after the server has answered, so a failed preview marks no step as executed.
      chain.markExecuted(list.map(({ id }) => id));
    } catch (error) {
      message.error(await failureText(error, t('processingPreviewFailed')));
    }
  });

  /** Names and notes that others have given to the columns of the latest record stay. */
  async function store(latest: DataAssetTable, list: readonly PipelineNode[]): Promise<void> {
    // Levels and columns that only come further down belong to the result too.
    const { columns } = await askServer(list, 1, Math.max(source.total, PREVIEW_SOURCE_ROW_LIMIT));
    const processed = [latest.processing_config?.output_columns, latest.processing_columns];
    // The first list that isn't empty: stored output columns, then processed ones, then the
    // columns of the sheet for one that has none yet. An empty list is passed over like a missing
    // one.
    const known = processed.find((one) => one?.length) ?? latest.columns;
    // Runs the steps of the latest record locally, which gives the columns as those steps name
    // them. `mergeColumns` gets them beside the known columns, since only a comparison of the two
    // shows what people have changed by hand.
    const given = executePipeline(source.rows, source.fields, nodesOf(latest), { isSample: chain.isSample }).fields;
    const output_columns = mergeColumns(known, normalizeFields(columns), given);
    const processing_config = configOf(list, output_columns);
    const params = { type: tableData.type, processing_config };
    const answer = await updateDataAssetTable?.({ id: tableData.id, params });
    // The answer of the server is laid over the latest record, but only if it is a record. The
    // steps and columns just sent come last and hold in any case.
    onTableDataUpdate?.({
      ...latest,
      ...(isRecord(answer) && answer),
      processing_config,
      processing_columns: output_columns,
    });
  }
  const nodesOf = (table: DataAssetTable) => stepsOf(table, source.fields);

  /** A server may have no time for so many rows: then the first ones are all that is known. */
  async function readMore(): Promise<Pick<ProcessingSource, 'rows' | 'fields'>> {
    try {
      // A sheet with 5,000 rows is read whole, one with 250,000 only up to 100,000.
      const answer = await sourcePreviewData({ id: tableData.id, rows: Math.min(source.total, MOST_TRIED_ROWS) });
      const fields = normalizeFields(answer.columns);
      return { rows: normalizeRows(answer, fields), fields };
    } catch {
      // These are fewer rows than the total, so `mayLose` treats the trial as incomplete and says
      // so.
      return source;
    }
  }

  /** What was tried so far are the first rows. Steps that empty what they can't read are tried with all before a save. */
  async function mayLose(): Promise<boolean> {
    // Nothing to ask if the rows here are all there are, or if no step can empty a value.
    if (!chain.isSample || !nodes.some(({ type }) => LOSING_STEPS.includes(type))) return true;
    const { rows, fields } = await readMore();
    // Decides what is asked. With all 5,000 of 5,000 rows tried, only real losses bring up the
    // dialog; with 100,000 of 250,000 it comes up even without a loss, to say how far the trial
    // went.
    const isAll = rows.length >= source.total;
    const { diagnostics } = executePipeline(rows, fields, nodes, { isSample: !isAll });
    // A warning without a count becomes NaN, which is not above 0, and so doesn't pass as a loss.
    const losses = diagnostics.filter(({ level, count }) => level === 'warning' && Number(count) > 0).map(textOf);
    const problems = isAll ? losses : [...losses, t('processingTried', { count: rows.length, total: source.total })];
    if (problems.length === 0) return true;
    // Settles with the user's choice, so the save waits for the dialog; a cancel ends it without a
    // message.
    return new Promise((resolve) => {
      showConfirm({
        title: t('processingLosses'),
        content: remarksText(problems),
        okText: t('common:baocun'),
        onOk: () => resolve(true),
        onCancel: () => resolve(false),
      });
    });
  }

  /** What the server had when this page last wrote the steps. */
  const known = useRef<{ nodes: ProcessNode[] }>(undefined);
  /** The page before this one may take a moment to come; another save would go back once more. */
  const left = useRef<typeof nodes>(undefined);
  const [isSaving, save] = useSingleRun(async () => {
    // Compared by identity: the very list that was saved isn't saved again while the page is being
    // left.
    if (left.current === nodes) return;
    if (!updateDataAssetTable || !isRunnable(nodes, 'processingSaveInvalid')) return;
    try {
      if (!(await mayLose())) return;
      // Filled by `read` and used by `write`, so `store` builds on the record as it was just read
      // and not on the one this page was opened with.
      let latest = tableData;
      // Brings a table into the same form as `value`, so that stored and edited steps can be
      // compared.
      const partsOf = (table: DataAssetTable) => ({ nodes: configOf(nodesOf(table)).nodes });
      const saved = await saveChanges({
        record: `processing of sheet ${tableData.id}`,
        known: known.current ?? partsOf({ ...tableData, processing_config: chain.known }),
        value: { nodes: configOf(nodes).nodes },
        async read() {
          latest = await getColmunById(tableData.id, { skipErrorMessage: true });
          return latest;
        },
        partsOf,
        // The joined steps have the stored form and are restored to full nodes first. Without
        // changes to the nodes the latest steps are written again, which still renews the columns.
        write: (changes) => store(latest, changes.nodes ? restoreNodes(changes.nodes, source.fields) : nodesOf(latest)),
        join: { nodes: joinLists<ProcessNode>({ keyOf: ({ id }) => id, nameOf: labelOf, isOrdered: true }) },
        mayCollide: true,
        always: true, // the source may have other columns now
      });
      // Without a result the page stays open with its changes, and neither `known` nor `left`
      // moves on.
      if (!saved) return;
      // What was saved becomes the base for the next comparison. `release` comes before `onBack`,
      // so the guard for unsaved changes is lifted when the page is left.
      known.current = saved;
      left.current = nodes;
      release();
      message.success(t('processingSaved'));
      onBack();
    } catch (error) {
      message.error(await failureText(error, t('processingSaveFailed')));
    }
  });

  // Compares the previewed steps by place, id and identity of their settings. A step added after
  // them doesn't count: a preview of two steps stays valid when a third follows, but not when one
  // is inserted between them.
  const isStale = preview?.of.some(
    ({ id, config }, index) => nodes[index]?.id !== id || nodes[index]?.config !== config,
  );
  return (
    <EditorShell
      className="yqt-visual"
      title={t('processingTitle', { name: tableData.name })}
      actions={<Button onClick={() => void leave(onBack)}>{t('processingBack')}</Button>}
      preview={{ isBusy: isPreviewing, run: showPreview }}
      save={{ isBusy: isSaving, run: save }}
    >
      <HeldFields isHeld={isSaving}>
        <Splitter>
          <Splitter.Panel defaultSize={300} min={240} max="45%">
            <div className="yqt-visual-side">
              <ol className="yqt-visual-steps">
                {nodes.map((node, index) => (
                  <li key={node.id}>
                    {index > 0 && <AddNode nodes={nodes} position={index} onAdd={chain.insert} />}
                    <NodeCard
                      node={node}
                      place={index}
                      isActive={node.id === active.id}
                      onSelect={chain.setActiveId}
                      onRemove={index > 0 ? chain.remove : undefined}
                    />
                  </li>
                ))}
                <li>
                  <AddNode nodes={nodes} position={nodes.length} onAdd={chain.insert} />
                </li>
              </ol>
              {chain.isSample && (
                <small>{t('processingSample', { count: source.rows.length, total: source.total })}</small>
              )}
            </div>
          </Splitter.Panel>
          <Splitter.Panel>
            <Splitter orientation="vertical">
              <Splitter.Panel defaultSize="55%" min={140}>
                <FineNodeEditor
                  key={active.id}
                  node={active}
                  rows={chain.input.data}
                  fields={chain.input.fields}
                  isSample={chain.isSample}
                  problems={problemsOf(chain.input, place).map(textOf)}
                  onChange={chain.edit}
                  onConfirm={chain.confirm}
                />
              </Splitter.Panel>
              <Splitter.Panel min={120}>
                <div className="yqt-visual-preview">
                  <h3>
                    {t('processingPreview')} {isStale && <Tag color="warning">{t('processingPreviewStale')}</Tag>}
                  </h3>
                  <RowsTable
                    answer={preview?.answer}
                    isLoading={isPreviewing}
                    width={140}
                    emptyText={t('processingPreviewEmpty')}
                  />
                </div>
              </Splitter.Panel>
            </Splitter>
          </Splitter.Panel>
        </Splitter>
      </HeldFields>
    </EditorShell>
  );
}

/** What keeps the rows from reaching a step. */
const problemsOf = (input: PipelineResult, place: number): Diagnostic[] =>
  place > 0 && input.status !== 'completed' ? input.diagnostics.filter(({ level }) => level === 'error') : [];

interface AddNodeProps {
  nodes: readonly PipelineNode[];
  /**
   * The index that a new step would take: 1 puts it right after the first, and the length of the
   * list at the end.
   */
  position: number;
  onAdd(type: string, position: number): void;
}

/** Offers the steps that fit here; where none does, there is no button. */
function AddNode({ nodes, position, onAdd }: AddNodeProps) {
  const { t } = useTranslation('pages/dataApplication');
  const isEnd = position === nodes.length;
  // The type of the first node is never offered, since that one stands for the sheet that the
  // chain starts from.
  const items = NODE_TYPES.filter(
    ({ value }) => value !== nodes[0]?.type && canAddProcessNodeType(value, nodes, isEnd),
  ).map(({ value, labelKey, fallback }) => ({
    key: value,
    label: t(labelKey, { defaultValue: fallback }),
    onClick: () => onAdd(value, position),
  }));
  if (!items.length) return null;
  return <InsertButton label={t('processingInsertStep')} menu={{ items }} isEnd={isEnd} />;
}

/**
 * Returns a function instead of a text, so one call of the hook can name many steps, as the join
 * in a save needs it.
 */
function useNodeLabel(): (node: Pick<PipelineNode, 'type'>) => string {
  const { t } = useTranslation('pages/dataApplication');
  return ({ type }) => {
    const kind = NODE_TYPES.find(({ value }) => value === type);
    return kind ? t(kind.labelKey, { defaultValue: kind.fallback }) : t('processingUnknownNode');
  };
}

interface NodeCardProps {
  node: PipelineNode;
  place: number;
  isActive: boolean;
  onSelect(id: string): void;
  /**
   * Left out for the first step, which then has no button to remove it.
   */
  onRemove?(id: string): void;
}

function NodeCard({ node, place, isActive, onSelect, onRemove }: NodeCardProps) {
  const { t } = useTranslation(['pages/dataApplication', 'common']);
  const status = statusOf(node);
  const label = useNodeLabel()(node);
  return (
    <div
      className="yqt-visual-step"
      data-active={isActive || undefined}
      data-status={{ editing: 'idle', invalid: 'error', completed: 'applied', ready: 'ready' }[status]}
    >
      <StepButton
        {...{ place, label, isActive }}
        note={t(`processingStatus.${status}`)}
        onSelect={() => onSelect(node.id)}
      />
      {onRemove && (
        <button
          type="button"
          aria-label={t('processingRemove', { name: label })}
          title={t('common:shanchu')}
          onClick={() => onRemove(node.id)}
        >
          <DeleteOutlined />
        </button>
      )}
    </div>
  );
}

function statusOf({ configStatus, validationStatus, executionStatus }: PipelineNode) {
  // The order matters. Invalid settings outrank all else, and a step that isn't confirmed shows as
  // being edited even if it ran before. Only for a submitted step does it count whether it was
  // executed.
  if (validationStatus === 'invalid') return 'invalid';
  if (configStatus !== 'submitted') return 'editing';
  return executionStatus === 'completed' ? 'completed' : 'ready';
}
