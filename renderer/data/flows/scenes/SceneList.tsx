/*
 * Lists the scenes of an application and offers what can be done with them: rename, switch, run,
 * copy, unbind, delete and create. Rows come through `request` and `useTableData`. Handlers that
 * change a scene don't touch the rows themselves but call the service and then `refresh`, so the
 * table shows what the server has. Riskier changes go through `showConfirm` first, and permissions
 * decide which columns, buttons and actions appear.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button, Switch } from 'antd';
import { useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import type { Scene } from '../../../contracts/flowRun';
import {
  cloneImplementAPI,
  deleteImplementAPI,
  getImplememtAPI,
  getImplementManualFieldsAPI,
  implementUnbindAPI,
  updateImplementAPI,
} from '../../../services/flowScene';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { pushUnbindFlowId } from '../../../shell/core/flowWorkbench';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { getAppKeyObj } from '../../../shell/ui/appKey';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { type Query, useTableData } from '../../../shell/ui/list/useTableData';
import { saveName } from '../../../shell/ui/saving/saveName';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { useOpenFlow, useProject } from '../project/useProject';
import { ManualRun, type ManualRunHandle } from '../runs/ManualRun';
import { CreateScene } from './create/CreateScene';
import { EditLable } from './EditLable';

const { f_kr_flow_add, f_kr_flow_edit, f_kr_flow_del } = PERMISSIONS.m_kr;
const { f_kr_flow_enable, f_kr_flow_run, f_kr_flow_log } = PERMISSIONS.m_kr;

/**
 * `rename` reads the scenes again as one page of this size and looks for its scene by id in it.
 */
const MOST_SCENES = 1000;

/**
 * Splits paging and sorting from the filters, which the service takes apart: `{ p: 2, count: 20,
 * ordering: 'label', enable: 'true', appid: 7 }` becomes `p`, `count` and `ordering` beside
 * `params` with `enable`, `appid` and the application key. The key is spread last and wins over a
 * filter of the same name. Standing outside the component, it is the same function on each render.
 */
const request = ({ p, count, ordering, ...params }: Query & { p: number; count: number }) =>
  getImplememtAPI({ p, count, params: { ...params, ...getAppKeyObj() }, ordering: ordering as string | undefined });

/** The scenes of an application: groups of flows that are switched on, copied and deleted together. */
export function SceneList() {
  const { t } = useTranslation(['pages/sceneList', 'common']);
  const { appid, head, picker } = useProject();
  const { hasFeature } = useFeaturePermission();
  const message = useMessage();
  const navigate = useNavigate();
  const openFlow = useOpenFlow();
  const manualModal = useRef<ManualRunHandle>(null);
  const [isCreating, setCreating] = useState(false);
  const { dataLayer } = useTableData<Scene>({
    request,
    fixedParams: useMemo(() => ({ appid }), [appid]),
    remembersQuery: true,
  });
  const { refresh } = dataLayer;
  // Lets the memoised columns call the current `openFlow` on a click without being rebuilt
  // whenever it changes.
  const latest = useRef(openFlow);
  latest.current = openFlow;

  const columns = useMemo<DynamicColumn<Scene>[]>(() => {
    // Serves both directions; `enable` is the state wanted, not the present one. Nothing is sent
    // before the dialog is confirmed, and a failed update skips the reload.
    function toggle({ id, label }: Scene, enable: boolean) {
      const action = t(enable ? 'common:qiyong' : 'common:jinyong');
      showConfirm({
        title: action,
        okText: action,
        content: t('modal.confirmToggleEnable', { action, name: label ?? '' }),
        type: enable ? 'warning' : 'error',
        async onOk() {
          await updateImplementAPI(id, { enable });
          await refresh();
        },
      });
    }
    // `EditLable` reports its text whenever the input is left, so blank and unchanged names have
    // to be stopped here. Otherwise a mere click into the name and out again would save it.
    async function rename({ id, label }: Scene, text: string) {
      if (!text.trim() || text === label) return;
      await saveName({
        ...{ before: label ?? '', name: text },
        // Gives `saveName` the name as the server has it now, which may differ from `before` if
        // someone else has renamed the scene since the list was loaded.
        async read() {
          const { results } = await request({ p: 1, count: MOST_SCENES, appid });
          const latest = results.find((one) => one.id === id);
          // Two cases stay apart: undefined when the scene isn't found, an empty string when it is
          // there without a name. This `latest` is the scene just read and hides the ref of the
          // same name.
          return latest && (latest.label ?? '');
        },
        write: (name) => updateImplementAPI(id, { label: name }),
      }).catch(() => {}); // the HTTP client has told the user why
      // Runs after a failure too, since the error was caught above, and brings back the name that
      // the server holds.
      await refresh();
    }
    return [
      {
        key: 'label',
        title: t('columns.mingcheng'),
        dataIndex: 'label',
        width: 240,
        sorter: true,
        render: (_label, scene) =>
          hasFeature(f_kr_flow_edit) ? (
            <EditLable value={scene.label} onChange={(text) => void rename(scene, text)} />
          ) : (
            scene.label
          ),
      },
      {
        key: 'interface',
        title: t('columns.leixing'),
        width: 180,
        render: (_value, scene) => scene.interface?.label ?? '',
      },
      {
        key: 'flows',
        title: t('columns.liucheng'),
        width: 320,
        // `latest.current` is read on the click, not while rendering, so the newest function is
        // called.
        render: (_value, scene) => (
          <span className="yqt-scene-flows">
            {scene.flows.map(({ id, label }) => (
              <Button key={id} type="link" onClick={() => latest.current(id, scene.interface?.type)}>
                {label}
              </Button>
            ))}
          </span>
        ),
      },
      ...(hasFeature(f_kr_flow_enable)
        ? [
            {
              key: 'enable',
              title: t('columns.zhuangtai'),
              dataIndex: 'enable' as const,
              width: 80,
              // `checked` follows the row, so the switch keeps its position while the dialog is
              // open or when it is cancelled, and moves once the reload brings the new state.
              render: (_value: unknown, scene: Scene) => (
                <Switch
                  size="small"
                  checked={scene.enable}
                  aria-label={scene.label}
                  onChange={(enable) => toggle(scene, enable)}
                />
              ),
            },
          ]
        : []),
    ];
  }, [t, hasFeature, appid, refresh]);

  // The log's address depends on the number of flows: scene 5 with the single flow 8 leads to
  // `runs?flowid=8`, while with two flows or none it leads to `runs?id=5`.
  const actions = useMemo<TableAction<Scene>[]>(
    () => [
      {
        key: 'run',
        label: t('actions.shoudongyunxing'),
        permission: f_kr_flow_run,
        // The fields are fetched before the dialog opens, so a failed request leaves it closed.
        // The first flow stands for the scene; without flows the dialog gets an empty id and no
        // name.
        async onClick({ id, flows }) {
          const fields = await getImplementManualFieldsAPI({ id });
          manualModal.current?.openFn({ fields, flowId: flows[0]?.id ?? '', name: flows[0]?.label });
        },
      },
      {
        key: 'log',
        label: t('actions.rizhi'),
        permission: f_kr_flow_log,
        // There a scene with one flow is that flow.
        onClick: ({ id, flows: [flow, ...others] }) =>
          navigate(`/dataspace/project/${appid}/runs?${flow && !others.length ? `flowid=${flow.id}` : `id=${id}`}`),
      },
      {
        key: 'copy',
        label: t('common:fuzhi'),
        permission: f_kr_flow_add,
        onClick: ({ id }) =>
          showConfirm({
            title: t('modal.qingquerenfuzhi'),
            async onOk() {
              try {
                await cloneImplementAPI(id);
                message.success(t('message.yifuzhi'));
              } finally {
                // In `finally`, so the list is read again even when copying has failed; the
                // success message is skipped then.
                await refresh();
              }
            },
          }),
      },
      {
        key: 'unbind',
        label: t('modal.jiechubangding'),
        permission: f_kr_flow_edit,
        // `useTypes` leaves kinds of type -1 out of its offer as well. A scene without an
        // `interface` keeps the action.
        hidden: (scene) => scene.interface?.type === -1,
        onClick: ({ id, flows }) =>
          showConfirm({
            title: t('modal.jiechubangding'),
            content: t('modal.querenjiechubangding'),
            type: 'error',
            async onOk() {
              await implementUnbindAPI(id);
              // The service unbinds the whole scene by its id, but this record is kept by flow,
              // hence the loop. It comes after the request so that a refused one leaves no flow
              // recorded as unbound.
              for (const flow of flows) pushUnbindFlowId(flow.id);
              message.success(t('message.jiechubangdingchenggong'));
              await refresh();
            },
          }),
      },
      {
        key: 'delete',
        label: t('common:shanchu'),
        danger: true,
        permission: f_kr_flow_del,
        disabled: ({ enable }) => enable, // it is switched off first
        onClick: ({ id }) =>
          showConfirm({
            title: t('modal.qingquerenshanchu'),
            okText: t('common:shanchu'),
            type: 'error',
            async onOk() {
              // The message and the reload wait for the server; if it refuses, the row stays as it
              // is.
              await deleteImplementAPI(id);
              message.success(t('message.yishanchu'));
              await refresh();
            },
          }),
      },
    ],
    [t, appid, message, navigate, refresh],
  );

  // The filter for `enable` has the strings 'true' and 'false' as its values, whereas the rows
  // hold a boolean. `lockedKeys` refers to the column by its `key`, so the two must be changed
  // together.
  const list = useModernListPage({
    columns,
    queryConditions: useMemo(
      () => [
        { key: 'label', label: t('columns.mingcheng') },
        {
          key: 'enable',
          label: t('columns.zhuangtai'),
          type: 'select' as const,
          width: 180,
          options: [
            { value: 'true', label: t('common:qiyong') },
            { value: 'false', label: t('common:jinyong') },
          ],
        },
      ],
      [t],
    ),
    storageKey: 'dataspace-scene-visible-columns-v1',
    lockedKeys: ['label'],
    actionColumnWidth: 200,
    dataLayer,
  });
  return (
    <ModernListLayout
      {...head}
      actions={
        <>
          {picker}
          {hasFeature(f_kr_flow_add) && (
            <Button type="primary" icon={<PlusOutlined />} onClick={() => setCreating(true)}>
              {t('actions.xinjian')}
            </Button>
          )}
        </>
      }
      {...list.layoutProps}
    >
      <DynamicTable {...list.tableProps} actions={actions} />
      <ManualRun ref={manualModal} />
      <CreateScene
        open={isCreating}
        appid={appid}
        onClose={() => setCreating(false)}
        onCreated={() => {
          // `CreateScene` calls this once the scene is made and its follow-up work is through. The
          // dialog closes at once and doesn't wait for the reload.
          setCreating(false);
          void refresh();
        }}
      />
    </ModernListLayout>
  );
}
