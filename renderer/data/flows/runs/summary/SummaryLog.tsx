/*
 * Loads the ended runs page by page and lets people turn a result round, run failed ones again,
 * open details and export to Excel. Rows go from `useTableData` through `useChangingRows`, which
 * lays corrections over them, to `useModernListPage` for display. `flows`, made from the loaded
 * scenes, gives the names in column, filter and export as well as the type needed to open a flow.
 * Corrections are sent to the server first and then marked in the shown rows, while a retry
 * reloads the list.
 */
import { DownloadOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useCallback, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SummaryRun } from '../../../../contracts/flowRun';
import type { Id } from '../../../../contracts/widget';
import { getExeclForAntd } from '../../../../platform/workbook';
import {
  batchChangeStatusAPI,
  getSummaryRuns,
  retrySummaryRuns,
  summaryRecordChangeStatusAPI,
} from '../../../../services/flowRun';
import { PERMISSIONS } from '../../../../shell/core/permissions';
import { showConfirm } from '../../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../../shell/ui/hooks/useSingleRun';
import type { BatchAction } from '../../../../shell/ui/list/BatchBar';
import { formatTime } from '../../../../shell/ui/list/formatTime';
import { ModernListLayout } from '../../../../shell/ui/list/ModernListLayout';
import type { QueryCondition } from '../../../../shell/ui/list/queryCondition';
import { StatusTag } from '../../../../shell/ui/list/StatusTag';
import { useModernListPage } from '../../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../../shell/ui/list/useTableData';
import type { DynamicColumn } from '../../../../shell/ui/table/columns';
import { DynamicTable } from '../../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../../shell/ui/table/TableAction';
import { useChangingRows } from '../../../parts/useChangingRows';
import { useFollowedRows } from '../../../parts/useFollowedRows';
import { useOpenFlow, useProject } from '../../project/useProject';
import { DetailDrawer, type DetailDrawerHandle } from '../detail/DetailDrawer';
import { daysFilter, flowOf } from '../runs';
import { readScenes } from '../sceneOptions';

const { f_kr_flow_run } = PERMISSIONS.m_kr;
/**
 * Both the `code` that a row gets when it is marked as failed here and the value that the filter
 * sends for failed runs. The display tests for 0 alone, so other codes show as failed too.
 */
const FAILED_BY_HAND = 100;
/**
 * The export asks for page 1 with this count instead of going through pages, so this bounds how
 * many rows one file can get.
 */
const MOST_EXPORTED = 100_000;

/** How the runs of an application's flows have ended. People can correct a result, and run what has failed again. */
export function SummaryLog() {
  const { t } = useTranslation(['pages/summaryLog', 'pages/flows', 'common']);
  const { appid, head, picker } = useProject();
  const message = useMessage();
  const openFlow = useOpenFlow();
  // The memoised `actions` read the current `openFlow` through this ref. So they needn't list it
  // as a dependency and aren't rebuilt when it changes.
  const jump = useRef(openFlow);
  jump.current = openFlow;
  const detail = useRef<DetailDrawerHandle>(null);
  const { value: scenes } = useLoaded(appid, readScenes);
  // A scene "Orders" with the flows "Import" and "Check" gives "Orders · Import" and "Orders ·
  // Check"; with one flow it gives just "Orders". Until the scenes are loaded the list is empty,
  // and the table shows plain flow ids.
  const flows = useMemo(
    () =>
      (scenes ?? []).flatMap((scene) =>
        scene.flows.map(({ id, label }) => ({
          value: id,
          label: scene.flows.length > 1 ? `${scene.label} · ${label}` : scene.label,
          type: scene.interface?.type,
        })),
      ),
    [scenes],
  );
  const { dataLayer, queryParams } = useTableData<SummaryRun>({
    request: getSummaryRuns,
    fixedParams: useMemo(() => ({ appid }), [appid]),
  });
  const { refresh } = dataLayer;
  const { code } = queryParams;
  // Ids are added after a retry and not taken out again. That does no harm to the following below:
  // a run with an `end_date` no longer matches, although its id is still in the set.
  const [again, setAgain] = useState<ReadonlySet<Id>>(new Set());
  useFollowedRows(dataLayer, ({ id, end_date }) => again.has(id) && !end_date);
  // They stay in view although the filter may no longer want them: a slip can be put right at once.
  const { rows, changeRows } = useChangingRows(dataLayer.dataSource);
  // Sets the fields that the columns read: `code` for the tag, `msg` for the text and `is_edit`
  // for the note behind it. Call it after the server has accepted the change, since nothing here
  // takes a mark back.
  const mark = useCallback(
    (ids: readonly Id[], success: boolean) =>
      changeRows(ids, {
        code: success ? 0 : FAILED_BY_HAND,
        msg: t(success ? 'message.shoudongxiugaiweichenggong' : 'message.shoudongxiugaiweishibai'),
        is_edit: true,
      }),
    [t, changeRows],
  );
  // 0 is a real choice, the successful runs, so a plain truth test would take that filter for
  // none.
  const hasCode = code !== undefined && code !== null && code !== '';

  const columns = useMemo<DynamicColumn<SummaryRun>[]>(() => {
    const time = (value: unknown) => formatTime(value as string);
    return [
      {
        key: 'dag_id',
        title: t('columns.liuchengmingcheng'),
        width: 220,
        // Ids are compared as text because an option may hold a number while `flowOf` is matched
        // as a string. A flow that isn't among the scenes shows its id.
        render: (_value, { dag_id }) => {
          const flow = flowOf(dag_id);
          return flows.find(({ value }) => String(value) === flow)?.label ?? flow;
        },
      },
      {
        key: 'code',
        title: t('columns.zhuangtai'),
        dataIndex: 'code',
        width: 100,
        render: (value) => (
          <StatusTag type={value === 0 ? 'success' : 'error'}>
            {t(value === 0 ? 'status.chenggong' : 'status.shibai')}
          </StatusTag>
        ),
      },
      {
        key: 'msg',
        title: t('columns.xiaoxi'),
        dataIndex: 'msg',
        width: 360,
        render: (msg, { is_edit }) => (
          <>
            <span title={String(msg ?? '')}>{String(msg ?? '')}</span>
            {is_edit && ` ${t('note')}`}
          </>
        ),
      },
      { key: 'start_date', title: t('columns.kaishishijian'), dataIndex: 'start_date', width: 150, render: time },
      { key: 'end_date', title: t('columns.jieshushijian'), dataIndex: 'end_date', width: 150, render: time },
    ];
  }, [t, flows]);

  const actions = useMemo<TableAction<SummaryRun>[]>(
    () => [
      {
        key: 'detail',
        label: t('actions.xiangqing'),
        // The row calls it `run_id`, the drawer `dag_run_id`.
        onClick: ({ dag_id, run_id }) => detail.current?.openRun({ dag_id, dag_run_id: run_id }),
      },
      {
        key: 'mark',
        label: t('actions.xiugaizhuangtai'),
        permission: f_kr_flow_run,
        // The new result is the opposite of the old one: `code` 100 sends `success: true` and the
        // row gets 0, while `code` 0 sends `false` and the row gets 100. If the request fails,
        // neither the mark nor the message follows.
        async onClick({ id, code: before }) {
          const answer = await summaryRecordChangeStatusAPI({ id, success: before !== 0 });
          mark([id], before !== 0);
          message.success(typeof answer === 'string' && answer ? answer : t('message.xiugaichenggong'));
        },
      },
      {
        key: 'flow',
        label: t('actions.chakanliucheng'),
        onClick({ dag_id }) {
          const flow = flowOf(dag_id);
          jump.current(flow, flows.find(({ value }) => String(value) === flow)?.type);
        },
      },
    ],
    [t, message, flows, mark],
  );

  /** All selected rows have one result when the list is filtered by it; the change turns that round. */
  const batchActions = useMemo<BatchAction<SummaryRun>[]>(() => {
    // `Number` lets 0 and '0' from the filter count alike. It would also turn null and '' into 0,
    // but then `hasCode` is false and the batch change isn't offered.
    const isSuccess = Number(code) === 0;
    const status = t(isSuccess ? 'status.shibai' : 'status.chenggong');
    const change: BatchAction<SummaryRun> = {
      key: 'mark',
      label: t('buttons.piliangxiugai', { status }),
      permission: f_kr_flow_run,
      onClick({ selectedRows }) {
        const ids = selectedRows.map(({ id }) => id);
        showConfirm({
          title: t('modal.piliangxiugai_title'),
          content: t('modal.piliangxiugai_content', { status }),
          type: 'error',
          // The ids and the new result were fixed when the button was clicked, so the dialog's
          // text and the request agree even if the filter changes meanwhile.
          async onOk() {
            await batchChangeStatusAPI({ ids, success: !isSuccess });
            mark(ids, !isSuccess);
            message.success(t('message.xiugaichenggong'));
          },
        });
      },
    };
    return [
      {
        key: 'retry',
        label: t('buttons.chongxinzhixing'),
        permission: f_kr_flow_run,
        // The ids join `again` before the reload, so that rows which come back without an end date
        // are followed at once. The reload stands in `finally` because it is wanted after a failed
        // request too; the error still goes on to the caller.
        async onClick({ selectedRows, clearSelection }) {
          try {
            const ids = selectedRows.map(({ id }) => id);
            await retrySummaryRuns(ids);
            // Earlier retries are kept: {1, 2} and the ids 2 and 3 give {1, 2, 3}. A new set is
            // needed, as React ignores a state update with the same object.
            setAgain((before) => new Set([...before, ...ids]));
            message.success(t('message.yichongxinzhixing'));
            clearSelection();
          } finally {
            await refresh();
          }
        },
      },
      ...(hasCode ? [change] : []),
    ];
  }, [t, message, code, hasCode, mark, refresh]);

  // Asks the server anew with the filters of the list, so the file covers more than the visible
  // page. Corrections are in it as the server has them, not as `rows` shows them.
  const [isExporting, exportToExcel] = useSingleRun(async () => {
    // `p` and `count` come last so that they win over paging values in `queryParams`.
    const query = { ...queryParams, appid, p: 1, count: MOST_EXPORTED };
    const reply = await getSummaryRuns(query).catch(() => undefined); // the HTTP client has told the user why
    if (!reply) return;
    const names = new Map(flows.map(({ value, label }) => [String(value), label]));
    // The columns' `render` functions aren't passed on. Cells are found by column key, so names,
    // results and times are written into the row as text under those keys first. `msg` goes out
    // unchanged, without the note about a correction.
    await getExeclForAntd({
      fileName: t('pages/flows:project.summary'),
      columns: columns.map(({ key, title }) => ({ title: String(title), dataIndex: String(key) })),
      dataSource: reply.results.map((row) => ({
        ...row,
        dag_id: names.get(flowOf(row.dag_id)) ?? flowOf(row.dag_id),
        code: t(row.code === 0 ? 'status.chenggong' : 'status.shibai'),
        start_date: formatTime(row.start_date),
        end_date: formatTime(row.end_date),
      })),
    });
  });

  // The page gets the data layer with `rows` in place of its `dataSource`; with the original one,
  // results marked by hand wouldn't show.
  const list = useModernListPage({
    columns,
    queryConditions: useMemo<QueryCondition[]>(
      () => [
        {
          key: 'flow',
          label: t('columns.liuchengmingcheng'),
          type: 'select',
          options: [{ value: null, label: t('status.quanbu') }, ...flows],
        },
        {
          key: 'code',
          label: t('columns.zhuangtai'),
          type: 'select',
          width: 160,
          options: [
            { value: 0, label: t('status.chenggong') },
            { value: FAILED_BY_HAND, label: t('status.shibai') },
          ],
        },
        { ...daysFilter('start_date'), label: t('columns.kaishishijian') },
      ],
      [t, flows],
    ),
    storageKey: 'dataspace-flow-summary-visible-columns-v1',
    actionColumnWidth: 200,
    dataLayer: useMemo(() => ({ ...dataLayer, dataSource: rows }), [dataLayer, rows]),
    batchActions,
  });
  return (
    <ModernListLayout
      {...head}
      actions={
        <>
          {picker}
          <Button icon={<DownloadOutlined />} loading={isExporting} onClick={() => void exportToExcel()}>
            {t('buttons.daochurizhi')}
          </Button>
        </>
      }
      {...list.layoutProps}
    >
      <DynamicTable {...list.tableProps} actions={actions} />
      <DetailDrawer ref={detail} callback={() => void refresh()} />
    </ModernListLayout>
  );
}
