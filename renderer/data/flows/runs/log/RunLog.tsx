/*
 * Lists the runs of an application's flows, with a cascading choice of scene, flow and view as its
 * first filter. That choice travels two ways: through the table's query to `request`, which turns
 * it into flow ids for the server, and through `path`, which tells whose summary settles the
 * further filters and the summary dialog. Flows that have been read are kept in `read`, from which
 * the choice gets its views. The rows of the page pass through useLiveRuns, which asks again while
 * one of them is under way.
 */
import { Cascader } from 'antd';
import { useCallback, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import type { FlowRecord } from '../../../../contracts/flow';
import type { DagRun } from '../../../../contracts/flowRun';
import type { Id } from '../../../../contracts/widget';
import { getFlowById } from '../../../../services/flow';
import { getDagrunsAPI } from '../../../../services/flowRun';
import { BasicModal } from '../../../../shell/ui/dialog/BasicModal';
import { useLoaded } from '../../../../shell/ui/hooks/useLoaded';
import { formatTime } from '../../../../shell/ui/list/formatTime';
import { ModernListLayout } from '../../../../shell/ui/list/ModernListLayout';
import type { FieldProps, QueryCondition } from '../../../../shell/ui/list/queryCondition';
import { StatusDot } from '../../../../shell/ui/list/StatusTag';
import { useModernListPage } from '../../../../shell/ui/list/useModernListPage';
import { type Query, useTableData } from '../../../../shell/ui/list/useTableData';
import type { DynamicColumn } from '../../../../shell/ui/table/columns';
import { DynamicTable } from '../../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../../shell/ui/table/TableAction';
import { DetailList } from '../../../parts/DetailList';
import { getLogText, stateIsFailed } from '../../../parts/taskStatus';
import { useProject } from '../../project/useProject';
import { DetailDrawer, type DetailDrawerHandle } from '../detail/DetailDrawer';
import { NoteTooltip } from '../note';
import { daysFilter, flowOf, isUnderWay } from '../runs';
import { flowIn, getIds, readScenes, type SceneOption, sceneOptions } from '../sceneOptions';
import { indexConditions, summaryDetails } from './summary';
import { useLiveRuns } from './useLiveRuns';

/**
 * The states offered as a filter; each needs a text under `states.` in the translations.
 */
const STATES = ['queued', 'running', 'success', 'failed', 'terminated', 'interrupted'];
/**
 * The order counts: a state that is neither under way, a success nor a failure ends as a warning.
 */
const dotOf = (state: string) =>
  isUnderWay(state) ? 'running' : state === 'success' ? 'success' : stateIsFailed(state) ? 'error' : 'warning';

/**
 * From the outer choice to the inner one; false stands for all flows.
 */
type Path = (Id | false)[];
/**
 * `p` is the page and `count` the number of rows on it.
 */
type RunQuery = Query & { p: number; count: number };

/** The runs of an application's flows. With `id` and `flowid` in its address it opens with those of one flow. */
export function RunLog() {
  const { t } = useTranslation(['pages/logAll', 'common']);
  const { appid, head, picker } = useProject();
  const [address] = useSearchParams();
  // Worked out once, so the address decides how the page opens and doesn't undo a later choice.
  const [first] = useState<Path>(() => {
    // A missing parameter gives 0 and a text that is no number gives NaN; both become undefined.
    // `id=5&flowid=12` opens with [5, 12], `flowid=12` alone with [12], and `id=5` alone with [5].
    const [scene, flow] = ['id', 'flowid'].map((name) => Number(address.get(name)) || undefined);
    return flow ? [...(scene ? [scene] : []), flow] : scene ? [scene] : [];
  });
  // A copy of the choice in the filter, needed here because the flow it means shapes the filters
  // themselves. It starts with the same value as the table's query.
  const [path, setPath] = useState<Path>(first);
  const readList = useLoaded(appid, readScenes);
  const { value: scenes } = readList;
  // By flow id. A new entry rebuilds the options, which then have the flow's views as children.
  const [read, setRead] = useState<Readonly<Record<string, FlowRecord>>>({});
  const options = useMemo(
    () => sceneOptions(scenes ?? [], { all: t('status.quanbu'), whole: t('quanbuliucheng'), read }),
    [scenes, read, t],
  );
  // Also returns the flow, so that `request` can use it at once without waiting for the state to
  // be drawn.
  const readFlow = useCallback(async (id: Id) => {
    const flow = await getFlowById(id);
    setRead((known) => ({ ...known, [id]: flow }));
    return flow;
  }, []);
  // Asks for a flow just when the choice comes down to a single one; a whole scene gives no id.
  const { value: flow } = useLoaded(flowIn(path, options), readFlow);

  // Lets `request` see the newest options and flows without depending on them. Otherwise it would
  // be another function after each flow that is read, though the question to the server is the
  // same.
  const latest = useRef({ options, read });
  latest.current = { options, read };
  const request = useCallback(
    async ({ ids, ordering: _ordering, ...filter }: RunQuery) => {
      const { options: now, read: known } = latest.current;
      // With a scene 5 of flows 12 and 13, [5] gives [12, 13], [5, 12] gives [12], and an empty
      // choice gives an empty list, which means all.
      const wanted = getIds(ids as Path, now);
      // Undefined is a scene without flows. It is answered here, because an empty list of ids
      // would bring the runs of all flows.
      if (!wanted) return { results: [], count: 0 };
      const id = flowIn(ids as Path, now);
      // The flow may not have been read yet when the table asks, for example when the address
      // names it; then this waits for it, since its view decides which ids are sent.
      const summary = id === undefined ? undefined : (known[id] ?? (await readFlow(id))).summary;
      // Either a flag or the id of a view. If flow 12 has "12_3" here, choosing 12 asks for
      // "12_3"; a view that was chosen itself isn't equal to 12 and stays.
      const view = summary?.default_show_dag;
      // A flow without a view shows the one that it has been given as its usual one.
      const flow_ids = typeof view === 'string' && view && wanted[0] === Number(id) ? [view] : wanted;
      const data = { ...filter, flow_ids, show_summary: Boolean(view) };
      const { dag_runs, count } = await getDagrunsAPI({ data, params: { appid } });
      return { results: dag_runs, count };
    },
    [appid, readFlow],
  );
  const { dataLayer, queryParams } = useTableData<DagRun>({
    request,
    // Without the scenes nobody knows which flows the choice means.
    needs: readList,
    initialValues: useMemo(() => (first.length ? { ids: first } : {}), [first]),
  });
  const { pagination, dataSource, refresh } = dataLayer;
  // Asks for the page that is shown with the same filters, past the table's own loading, so rows
  // change in place. `request` gives the count as well, which isn't needed here.
  const rows = useLiveRuns(dataSource, async () => {
    const { results } = await request({ ...queryParams, p: pagination.current, count: pagination.pageSize });
    return results;
  });

  const detail = useRef<DetailDrawerHandle>(null);
  // The run whose summary is open; undefined closes the dialog.
  const [shown, setShown] = useState<DagRun>();
  // Keys are strings because `flowOf` returns one.
  const names = useMemo(() => {
    const flows = (scenes ?? []).flatMap((scene) => scene.flows);
    return new Map(flows.map(({ id, label }) => [String(id), label]));
  }, [scenes]);

  const columns = useMemo<DynamicColumn<DagRun>[]>(() => {
    const time = (value: unknown) => formatTime(value as string);
    return [
      {
        key: 'flow',
        title: t('columns.liuchengmingcheng'),
        width: 220,
        // "12_3_loop" is looked up as "12" and marked as a loop. A flow that isn't in the scenes
        // shows its id.
        render: (_value, { dag_id }) => {
          const name = names.get(flowOf(dag_id)) ?? flowOf(dag_id);
          return dag_id.endsWith('_loop') ? t('xunhuan', { name }) : name;
        },
      },
      {
        key: 'state',
        title: t('columns.zhuangtai'),
        dataIndex: 'state',
        width: 110,
        render: (state) => <StatusDot type={dotOf(String(state))}>{getLogText(state)}</StatusDot>,
      },
      { key: 'start_date', title: t('columns.kaishishijian'), dataIndex: 'start_date', width: 150, render: time },
      { key: 'end_date', title: t('columns.jieshushijian'), dataIndex: 'end_date', width: 150, render: time },
      {
        key: 'note',
        title: t('columns.xiaoxi'),
        dataIndex: 'note',
        width: 320,
        // The note of a successful run is left out.
        render: (note, { state }) => (state === 'success' ? '' : <NoteTooltip value={note} />),
      },
    ];
  }, [t, names]);
  // Undefined unless the choice means one flow that has a view; this also hides the summary action
  // below.
  const fields = flow?.summary?.default_show_dag ? flow.summary.summary_fields : undefined;
  const actions = useMemo<TableAction<DagRun>[]>(
    () => [
      {
        key: 'detail',
        label: t('actions.xiangqing'),
        // Without a label the drawer takes the flow's own.
        onClick: (run) => detail.current?.openRun(run),
      },
      {
        key: 'summary',
        label: t('actions.zhaiyao'),
        hidden: () => !fields?.length,
        onClick: setShown,
      },
    ],
    [t, fields],
  );
  const queryConditions = useMemo<QueryCondition[]>(
    () => [
      {
        key: 'ids',
        label: t('columns.liuchengmingcheng'),
        type: 'custom',
        width: 300,
        // A failed reading of views is dropped here: the option stays without children, and the
        // flow can still be chosen.
        render: (field) => (
          <FlowChoice
            {...field}
            options={options}
            onRead={(id) => void readFlow(id).catch(() => {})}
            onPath={setPath}
          />
        ),
      },
      {
        key: 'state',
        label: t('columns.zhuangtai'),
        type: 'select',
        width: 160,
        options: STATES.map((value) => ({ value, label: t(`states.${value}`) })),
      },
      { ...daysFilter('start_date'), label: t('columns.kaishishijian') },
      ...indexConditions(flow?.summary, t),
    ],
    [t, options, readFlow, flow],
  );
  // The table gets the live rows in place of the loaded ones; paging and the rest stay those of
  // the data layer.
  const list = useModernListPage({
    columns,
    queryConditions,
    storageKey: 'dataspace-flow-run-visible-columns-v1',
    rowKey: 'dag_run_id',
    actionColumnWidth: 130,
    dataLayer: useMemo(() => ({ ...dataLayer, dataSource: rows }), [dataLayer, rows]),
  });
  return (
    <ModernListLayout {...head} actions={picker} {...list.layoutProps}>
      <DynamicTable {...list.tableProps} actions={actions} />
      <DetailDrawer ref={detail} callback={() => void refresh()} />
      <BasicModal
        open={Boolean(shown)}
        title={t('actions.zhaiyao')}
        showFooter={false}
        onCancel={() => setShown(undefined)}
      >
        <DetailList items={summaryDetails(shown?.summary, fields)} />
      </BasicModal>
    </ModernListLayout>
  );
}

interface FlowChoiceProps extends FieldProps {
  options: SceneOption[];
  /** A flow was opened whose views are not yet known. */
  onRead(flow: Id): void;
  /**
   * Told of each choice beside `onChange`, because the page needs it outside the filter.
   */
  onPath(path: Path): void;
}

/** A scene, a flow of it, or one view of that flow's runs. */
function FlowChoice({ options, onRead, onPath, value, onChange, ...field }: FlowChoiceProps) {
  const path = (value ?? []) as Path;
  // An address may name the scene of a flow that stands for itself.
  const isKnown = path.length < 2 || options.some((option) => option.value === path[0]);
  // If scene 5 has just flow 12, the option is 12 itself and there is no 5. The path [5, 12] is
  // then shown as [12], while the filter keeps its value.
  return (
    <Cascader
      {...field}
      changeOnSelect
      options={options as never}
      value={(isKnown ? value : path.slice(1)) as never}
      loadData={(chosen) => {
        // The last one is the option being opened. Scenes have their flows already, so just a flow
        // leads to a reading.
        const last = chosen.at(-1) as SceneOption | undefined;
        if (last?.isflow && last.value !== false) onRead(last.value);
      }}
      onChange={(path) => {
        const next = (path ?? []) as Path;
        // A cleared choice becomes undefined, so the filter counts as not set, while the page gets
        // an empty path.
        onChange?.(next.length ? next : undefined);
        onPath(next);
      }}
    />
  );
}
