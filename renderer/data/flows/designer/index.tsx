/*
 * Renders the workbench of one flow: canvas, step panel and the actions above them. The page reads
 * the id from the address, gets a session for it and hands that down by context; the components
 * below read the session's store and send changes through its methods. Nothing but a spinner or a
 * failure notice appears until the flow is there, and the actions rely on that. Drafts left from
 * an earlier login are put back into the same store.
 */
import { ExperimentOutlined, PlayCircleOutlined, SettingOutlined } from '@ant-design/icons';
import { Badge, Button, Space, Spin, Switch } from 'antd';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import { flowManunalFieldsAPI } from '../../../services/flow';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { selectWorkBenchSlice, setRightWitdh } from '../../../shell/core/flowWorkbench';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { storage } from '../../../shell/core/storage';
import { useAppStore } from '../../../shell/core/store';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { EditorShell } from '../../../shell/ui/layout/EditorShell';
import { SplitterLayout } from '../../../shell/ui/layout/SplitterLayout';
import { ChoicePanel } from '../../../shell/ui/menu/ChoicePanel';
import { useLeftDesign } from '../../../shell/ui/saving/useLeftDesign';
import { FlowCanvas } from '../canvas/FlowCanvas';
import { StepPanel } from '../panel/StepPanel';
import { ManualRun, type ManualRunHandle } from '../runs/ManualRun';
import { untestedSteps } from '../steps';
import type { FlowView } from './FlowSession';
import { FlowSettings } from './FlowSettings';
import { storableDrafts } from './leftDrafts';
import { UntestedList } from './UntestedList';
import { FlowContext, useFlow, useFlowSession, useFlowView } from './useFlow';
import './designer.css';

const { f_kr_flow_edit, f_kr_flow_enable, f_kr_flow_run } = PERMISSIONS.m_kr;

/** The page at /flows/workbench. Its address names the flow: `?state={"id":12}`. */
export default function FlowWorkbench() {
  const [query] = useSearchParams();
  const id = useMemo(() => {
    try {
      // `{"id":"12"}` also gives 12, while an id that is missing or no number becomes 0.
      return Number((JSON.parse(query.get('state') ?? '') as { id?: unknown }).id) || 0;
    } catch {
      // A missing `state` ends here too, because an empty text is no JSON.
      return 0;
    }
  }, [query]);
  const session = useFlow(id);
  return (
    <FlowContext value={session}>
      <FlowDesigner key={id} />
    </FlowContext>
  );
}

const WIDTH_KEY = 'flow-designer-panel-width';
/**
 * In a window narrower than twice this, half the window is the minimum instead: 500 at a width of
 * 1000.
 */
const LEAST_WIDTH = 532;

function FlowDesigner() {
  const { hasFeature } = useFeaturePermission();
  // Only the label is selected, so a test result or a moved selection doesn't render the whole
  // designer again. It is undefined until a flow has been read.
  const label = useFlowView(({ flow }) => flow?.label);
  const hasFailed = useFlowView((view) => view.hasFailed);
  const hasDrafts = useFlowView(({ drafts }) => Object.keys(drafts).length > 0);
  useUnsavedChanges(hasDrafts);
  const session = useFlowSession();
  // The callback reads the store itself and so gets the drafts of the moment when it is called,
  // not those of the last render. Without drafts it gives false.
  const left = useLeftDesign<FlowView['drafts']>(`flow ${session.id}`, undefined, () => {
    const { drafts } = session.store.getState();
    return Object.keys(drafts).length > 0 && { work: storableDrafts(drafts), from: undefined };
  });
  useEffect(() => {
    // Drafts already in the store win over those left behind. If the flow arrives after this,
    // `load` selects a step that has a draft and drops drafts of steps that no longer exist.
    if (left) session.restoreDrafts(left.work);
  }, [session, left]);
  const known = useAppStore(selectWorkBenchSlice).rightWitdh;
  // Worked out once, so that dragging the splitter doesn't change the default size. A stored 700
  // stays 700, a stored 400 becomes 532, and with nothing usable stored the width from the app's
  // store counts.
  const [width] = useState(() => Math.max(LEAST_WIDTH, Number(storage.get(WIDTH_KEY)) || known));
  const isEditable = hasFeature(f_kr_flow_edit);

  // Must come before the check of the label: after a failed first read there is no label either,
  // and the spinner would never end.
  if (hasFailed) return <Unread />;
  if (label === undefined) return <Spin className="yqt-flow-wait" />;
  const canvas = <FlowCanvas isEditable={isEditable} />;
  return (
    <EditorShell title={label} className="yqt-flow-designer" actions={<Actions isEditable={isEditable} />}>
      {isEditable ? (
        <SplitterLayout
          leftPanel={canvas}
          rightPanel={<StepPanel />}
          leftDefaultSize="40%"
          rightDefaultSize={width}
          rightMinSize={Math.min(LEAST_WIDTH, window.innerWidth / 2)}
          rightMaxSize="66.6%"
          onResizeEnd={([, right = width]) => {
            setRightWitdh(right);
            storage.set(WIDTH_KEY, String(Math.round(right)));
          }}
        />
      ) : (
        canvas
      )}
    </EditorShell>
  );
}

function Unread() {
  const { t } = useTranslation('pages/flows');
  return <LoadFailed title={t('unread')} onRetry={() => location.reload()} />;
}

function Actions({ isEditable }: { isEditable: boolean }) {
  const { t } = useTranslation('pages/flows');
  const { hasFeature } = useFeaturePermission();
  // Never undefined here, as `FlowDesigner` renders the actions only once the flow has a label.
  const flow = useFlowView((view) => view.flow)!;
  const drafts = useFlowView((view) => view.drafts);
  const session = useFlowSession();
  // The settings are mounted only while this is true, so each opening starts from the current
  // flow.
  const [hasSettings, setSettings] = useState(false);
  const manual = useRef<ManualRunHandle>(null);
  // Skipped steps are left out of this count but stay in the list: with three listed and one of
  // them skipped, the badge shows 2.
  const open = useMemo(
    () => untestedSteps(flow.nodes, drafts).filter(({ why }) => why !== 'skipped').length,
    [flow.nodes, drafts],
  );
  // `session.enable` swallows a failure and leaves the flow as it was, so the switch, which shows
  // `flow.enable`, stays where it is.
  const [isSwitching, enable] = useSingleRun(() => session.enable(!flow.enable));
  const [isAsking, run] = useSingleRun(async () => {
    // If the fields can't be read, the dialog for the run doesn't open.
    const fields = await flowManunalFieldsAPI({ flowId: flow.id }).catch(() => undefined);
    if (fields) manual.current?.openFn({ fields, flowId: flow.id, unsaved: Object.keys(drafts).length });
  });

  // Only asks; the request goes out on OK. Switching on with untested steps names their number,
  // every other case gets the general question.
  function toggle(isOn: boolean) {
    const action = t(isOn ? 'common:qiyong' : 'common:jinyong');
    showConfirm({
      title: action,
      okText: action,
      content: isOn && open ? t('enableUntested', { count: open }) : t('confirmEnable', { action, name: flow.label }),
      type: isOn ? 'warning' : 'error',
      onOk: enable,
    });
  }
  return (
    <Space>
      {isEditable && (
        <>
          <ChoicePanel
            placement="bottomRight"
            title={t('untestedSteps')}
            content={(close) => <UntestedList onSeek={close} />}
          >
            <Badge count={open} size="small" offset={[-4, 2]}>
              <Button icon={<ExperimentOutlined />}>{t('untestedSteps')}</Button>
            </Badge>
          </ChoicePanel>
          <Button icon={<SettingOutlined />} onClick={() => setSettings(true)}>
            {t('settings')}
          </Button>
          {hasSettings && <FlowSettings open onClose={() => setSettings(false)} />}
        </>
      )}
      {hasFeature(f_kr_flow_run) && (
        <Button icon={<PlayCircleOutlined />} loading={isAsking} onClick={() => void run()}>
          {t('manualRun')}
        </Button>
      )}
      <Switch
        checked={flow.enable}
        loading={isSwitching}
        disabled={!hasFeature(f_kr_flow_enable)}
        checkedChildren={t('on')}
        unCheckedChildren={t('off')}
        aria-label={t('on')}
        onChange={toggle}
      />
      <ManualRun ref={manual} />
    </Space>
  );
}
