/*
 * Walks the user through a flow's settings, one group of fields at a time. The loaded
 * configuration supplies the flows for the menu and the groups; the chosen key selects a group,
 * whose GroupForm reports typing, step results and the field to describe back to the page. Drafts
 * are held by flow and group, results by step id. Moving on first saves the shown form through its
 * ref, then judges the step results known by that time, and only then shows the next group or the
 * closing message.
 */
import { Button, Empty, Result, Spin } from 'antd';
import isEmpty from 'lodash/isEmpty';
import pickBy from 'lodash/pickBy';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useParams } from 'react-router';
import type { FieldSchema } from '../../../contracts/flow';
import type { Id } from '../../../contracts/widget';
import { getFlowById } from '../../../services/flow';
import { getQuickConfig, type NodeGroup } from '../../../services/flowNode';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { EditorShell } from '../../../shell/ui/layout/EditorShell';
import { useLeftDesign } from '../../../shell/ui/saving/useLeftDesign';
import { agreeToStop } from '../agreeToStop';
import type { Draft } from '../designer/FlowSession';
import { storableDrafts } from '../designer/leftDrafts';
import { DescriptionPanel } from './DescriptionPanel';
import { GroupForm, type GroupFormHandle } from './GroupForm';
import { mayMoveOn, type StepResult } from './mayMoveOn';
import { QuickMenu } from './QuickMenu';
import './quick.css';

/** Everything that a finished flow has to be told, on one page and without its canvas. */
export default function QuickConfiguration() {
  const { t } = useTranslation(['pages/flowForm', 'pages/flows']);
  const { flow = '' } = useParams();
  const isEditable = useFeaturePermission().hasFeature(PERMISSIONS.m_kr.f_kr_flow_edit);
  // The callback reads `typed`, which is declared further down, so it must not run during this
  // call, only after the render has passed that line.
  const left: { work: Typed } | undefined = useLeftDesign<Typed>(`quick configuration ${flow}`, undefined, () => {
    // Drafts whose params are empty once storableDrafts has gone over them are dropped; if none
    // remains, the callback returns false instead of work.
    const work = pickBy(storableDrafts(typed), ({ params }) => !isEmpty(params));
    return !isEmpty(work) && { work, from: undefined };
  });
  // Only the first draft's key decides where the page begins. `3/a/b` gives flow `3` and the parts
  // `a` and `b`, which are joined again below, so a group key may itself contain a slash. Without
  // drafts the flow comes from the address.
  const [begunFlow = flow, ...begunGroup] = Object.keys(left?.work ?? {})[0]?.split('/') ?? [];
  const [flowId, setFlowId] = useState(begunFlow);
  const { value: config, hasFailed, loading, reload } = useLoaded(flowId, getQuickConfig);
  const [chosen, setChosen] = useState<string | undefined>(begunGroup.join('/'));
  const [about, setAbout] = useState<FieldSchema>();
  const [datas, setDatas] = useState<Record<number, StepResult>>({});
  const [typed, setTyped] = useState<Typed>(left?.work ?? {});
  const [isFinished, setFinished] = useState(false);
  const form = useRef<GroupFormHandle>(null);
  // A key in `typed` counts as unsaved work, so a draft that is done with has to lose its key, not
  // just its content.
  useUnsavedChanges(Object.keys(typed).length > 0);

  const groups = config?.node_groups ?? NO_GROUPS;
  // findIndex gives -1 for a key that these groups don't have, for instance after a change of
  // flow; the page then shows the first group.
  const place = Math.max(
    0,
    groups.findIndex(({ key }) => key === chosen),
  );
  const group = groups[place];
  // Names the draft and is also the form's React key: another flow or group mounts a new form,
  // which starts from its own draft.
  const key = `${flowId}/${group?.key}`;
  useEffect(() => setAbout(undefined), [key]);

  // A group without steps is never done here, although mayMoveOn would let it pass; save() treats
  // that case by itself.
  const isDone = ({ node_ids: nodeIds, type: groupType }: NodeGroup, results = datas) =>
    nodeIds.length > 0 &&
    mayMoveOn({
      nodeIds,
      datas: results,
      statusObj: Object.fromEntries(nodeIds.map((id) => [id, isPassed(results[id])])),
      groupType,
      hasGroups: groups.length > 0,
    });

  // Holds the results ahead of the next render: save() goes on after an await with the `datas` of
  // its own render, which lacks whatever came in meanwhile.
  const latest = useRef(datas);
  // False keeps the user in the group: the form did not save, or its steps don't yet allow moving
  // on. For a group without steps a successful save is enough.
  async function save(): Promise<boolean> {
    if (!group || !(await form.current?.save())) return false;
    return group.node_ids.length === 0 || isDone(group, latest.current);
  }
  const [isBusy, moveOn] = useSingleRun(async () => {
    // Without the permission to edit nothing is saved or checked; the button just leads through
    // the groups.
    if (isEditable && !(await save())) return;
    // Whoever has gone to another group meanwhile stays there.
    if (place + 1 < groups.length) setChosen((now) => (now === chosen ? groups[place + 1]!.key : now));
    else setFinished(true);
  });

  // The flow's id is text here, as it may come from the address, hence the comparison as strings.
  const label = config?.flows.find(({ id }) => String(id) === flowId)?.label;
  if (isFinished) {
    return (
      <Result
        status="success"
        title={t('quick.finished')}
        subTitle={label}
        extra={<Button onClick={() => setFinished(false)}>{t('quick.goBack')}</Button>}
      />
    );
  }
  return (
    <EditorShell title={label ?? t('quick.title')} className="yqt-quick">
      {config && (
        <QuickMenu
          flows={config.flows}
          {...{ flowId, setFlowId, groups, isDone }}
          current={group?.key}
          setKey={setChosen}
        />
      )}
      <main>
        {!config && loading && <Spin className="yqt-quick-spin" />}
        {hasFailed && !loading && (
          <Empty description={t('quick.unread')}>
            <Button onClick={() => void reload()}>{t('retry')}</Button>
          </Empty>
        )}
        {config && !group && <Empty description={t('quick.nothing')} />}
        {group && (
          <>
            <GroupForm
              key={key}
              ref={form}
              group={group}
              disabled={!isEditable}
              typed={typed[key]}
              maySave={() =>
                getFlowById(flowId).then(
                  ({ enable }) => agreeToStop(enable),
                  () => false, // the HTTP client has told the user why
                )
              }
              describe={setAbout}
              onChange={(change) =>
                setTyped(({ [key]: before, ...others }) => {
                  // The form hands over a function of its former draft; a falsy result removes the
                  // key. The updater works on the newest state, so changes in quick succession
                  // build on each other.
                  const now = change(before);
                  return now ? { ...others, [key]: now } : others;
                })
              }
              onResult={(node, { state, selected_id, output }) => {
                // An output that is no list yields no record ids, and mayMoveOn then asks only
                // whether the steps are set up. Samples without an id are left out: `[{
                // _sample_data_id: 'a' }, {}]` becomes `['a']`.
                const samples = Array.isArray(output) ? output : [];
                const recordIdList = samples.map(({ _sample_data_id: id }) => id as Id).filter(Boolean);
                // The ref is written before the state, so that two results arriving before a
                // render are both kept.
                latest.current = { ...latest.current, [node]: { state, selected_id, recordIdList } };
                setDatas(latest.current);
              }}
            >
              <h2>{group.label}</h2>
            </GroupForm>
            <footer>
              <Button disabled={place === 0 || isBusy} onClick={() => setChosen(groups[place - 1]!.key)}>
                {t('common:shangyibu')}
              </Button>
              <Button
                type="primary"
                loading={isBusy}
                disabled={!isEditable && place + 1 === groups.length}
                onClick={() => void moveOn()}
              >
                {place + 1 < groups.length ? t('common:xiayibu') : t('done')}
              </Button>
            </footer>
          </>
        )}
      </main>
      <DescriptionPanel description={about?.description ?? ''} descriptionLabel={about?.label ?? ''} />
    </EditorShell>
  );
}

/** What was typed and not saved, by flow and group: it is there again after a look at another group, and the next login. */
type Typed = Readonly<Record<string, Draft>>;

/**
 * One array for as long as nothing is loaded, so `groups` keeps its identity between renders.
 */
const NO_GROUPS: NodeGroup[] = [];
/**
 * A step without a result has not passed.
 */
const isPassed = (result?: StepResult) => result?.state === 1 || result?.state === 2;
