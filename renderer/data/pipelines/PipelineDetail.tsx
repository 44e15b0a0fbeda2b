/*
 * Shows the form of one pipeline and offers to validate, publish, deploy and run it. For a stored
 * pipeline the record, its versions and its deployments are read together and handed to the
 * editor, which turns the record into form values when it mounts. A reload mounts a new editor
 * unless the form holds changes; a small mutable object carries the open step and the changed flag
 * between the two. Saving compares with the last known record, and actions on the pipeline read
 * everything again afterwards.
 */
import { Button, Form, Input, Radio, Select, Tag } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate, useParams } from 'react-router';
import type { PipelineDeployment, PipelineRecord, PipelineVersion } from '../../contracts/pipelines';
import type { Id } from '../../contracts/widget';
import type { Say, TextKey } from '../../locales/texts';
import {
  createPipeline,
  deployPipeline,
  getPipeline,
  getPipelineDeployments,
  getPipelineVersions,
  publishPipeline,
  runPipeline,
  updatePipeline,
  validatePipeline,
} from '../../services/pipeline';
import { failureText } from '../../shell/core/failures';
import { useFeaturePermission } from '../../shell/core/featurePermissions';
import { onBackOnline } from '../../shell/core/networkStatus';
import { PERMISSIONS } from '../../shell/core/permissions';
import { showConfirm } from '../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { LoadFailed } from '../../shell/ui/feedback/LoadFailed';
import { DateControl } from '../../shell/ui/form/DateControl';
import { NumberInput } from '../../shell/ui/form/NumberInput';
import { isNumber } from '../../shell/ui/form/StyledDynamicForm';
import { useSingleRuns } from '../../shell/ui/hooks/useSingleRun';
import { formatTime } from '../../shell/ui/list/formatTime';
import { saveChanges } from '../../shell/ui/saving/saveChanges';
import { JobEditor } from '../jobs/parts/JobEditor';
import { useJobEditor } from '../jobs/parts/useJobEditor';
import { useConnectionLabel } from '../parts/useConnectionLabel';
import { PipelineStatus } from './PipelineStatus';
import { joinDrafts, missingIn, type PipelineForm, pipelineForm, pipelineRecord, UNKNOWN_PLACE } from './record';
import { SourcesPanel, type SourcesPanelProps, type SourcesView } from './SourcesPanel';
import { useConnections } from './useConnections';
import { EnvironmentSwitch, useWpgsLiteContext } from './usePipelineFrame';
import './pipelines.css';

/**
 * The three answers of one load are set together, so versions and deployments are replaced along
 * with the record they belong to.
 */
interface Loaded {
  pipeline: PipelineRecord;
  versions: PipelineVersion[];
  deployments: PipelineDeployment[];
  /** Another one is another form. */
  turn: number;
}

const { f_pipeline_publish, f_pipeline_run, f_pipeline_edit } = PERMISSIONS.m_pipeline;

/** Makes or changes a pipeline, and brings it to where it runs. */
export default function PipelineDetail() {
  const { id = 'new' } = useParams();
  // Held above the editor, because a reload can mount a new editor and the view of the sources
  // would start over with it.
  const [view, onView] = useState<SourcesView>({ place: 0, findings: {} });
  const sources = { view, onView };
  // The key gives each id its own component, so the load counter, the place and the loaded data of
  // one pipeline don't pass to the next.
  return id === 'new' ? (
    <Editor place={{ step: 'basic' }} sources={sources} />
  ) : (
    <StoredPipeline key={id} id={id} sources={sources} />
  );
}

/**
 * Until the first answer the editor stands under key 0 without a record. Loads count from 1, so
 * the first answer mounts a new editor that can fill its form.
 */
function StoredPipeline({ id, sources }: Pick<EditorProps, 'sources'> & { id: Id }) {
  const { t } = useTranslation(['pages/wpgsLite', 'common']);
  const [loaded, setLoaded] = useState<Loaded>();
  const [problem, setProblem] = useState<string>();
  // Raised by each load and by unmounting. An answer counts only while its own number is still the
  // current one.
  const turn = useRef(0);
  /** Where the user is, for the form that a newer record gets. */
  const place = useRef<Place>({ step: 'basic' });

  // The load that began last wins. If load 4 answers after load 5 has begun, its answer is
  // dropped, whichever of them finishes first.
  async function load(): Promise<void> {
    turn.current += 1;
    const own = turn.current;
    try {
      // One failed request fails the whole load, and what was loaded before stays as it is.
      const [pipeline, versions, deployments] = await Promise.all([
        getPipeline(id),
        getPipelineVersions(id),
        getPipelineDeployments(id),
      ]);
      if (own !== turn.current) return;
      // Clearing the problem also ends the wait for the network, since that effect depends on it.
      setProblem(undefined);
      // What was typed since the save stays.
      setLoaded((last) => ({
        pipeline,
        versions,
        deployments,
        turn: last && place.current.isChanged ? last.turn : own,
      }));
    } catch (failure) {
      // The text is awaited too, so the turn is compared after it: a newer load may have begun in
      // the meantime.
      const text = await failureText(failure, t('loadFailed'));
      if (own === turn.current) setProblem(text);
    }
  }
  // Runs once per mount, which is enough because the key fixes the id. The cleanup raises the
  // counter, so answers that come after leaving no longer set state.
  useEffect(() => {
    void load();
    return () => {
      turn.current += 1;
    };
  }, []);
  // What stands there is kept: it may have been changed.
  useEffect(() => (problem ? onBackOnline(() => void load()) : undefined), [problem]);

  // The error page appears only while nothing has been loaded. After a failed reload the editor
  // stays, with whatever was typed in it.
  if (problem && !loaded) return <LoadFailed title={problem} onRetry={load} />;
  // The place is handed over as the same object each time, so what the editor writes into it can
  // be read in load.
  const editor = { id, loaded, place: place.current, sources, onReload: load };
  return <Editor key={loaded?.turn ?? 0} {...editor} />;
}

/**
 * One mutable object per stored pipeline. The editor writes it at each render, load reads
 * isChanged to decide whether the form may be replaced, and the next editor starts at step.
 */
interface Place {
  step: string;
  isChanged?: boolean;
}

/**
 * Three cases: no id is a new pipeline, an id without loaded is one still being read, and an id
 * with loaded is ready for editing.
 */
interface EditorProps {
  id?: Id;
  loaded?: Loaded;
  place: Place;
  sources: Pick<SourcesPanelProps, 'view' | 'onView'>;
  onReload?(): Promise<void>;
}

/** As the form would save it, had nobody touched it. */
const storedRecord = (pipeline?: PipelineRecord) => pipelineRecord(pipelineForm(pipeline), pipeline);

type Action = 'publish' | 'deploy' | 'run';
const DONE: Record<Action, TextKey<'pages/wpgsLite'>> = {
  publish: 'pipelinePublished',
  deploy: 'pipelineDeployed',
  run: 'pipelineStarted',
};
const QUESTIONS: Record<Action, TextKey<'pages/wpgsLite'>> = {
  publish: 'confirmPublish',
  deploy: 'confirmDeploy',
  run: 'confirmRun',
};
/**
 * A shared array, so that the default is the same object at each render.
 */
const NO_VERSIONS: PipelineVersion[] = [];

/**
 * Two paths leave the form: saving, which useJobEditor drives through the save function given to
 * it, and the actions, which go through act or validate and save first where they work on the
 * stored draft.
 */
function Editor({ id, loaded, place, sources, onReload }: EditorProps) {
  const { t } = useTranslation(['pages/wpgsLite', 'common']);
  const message = useMessage();
  const navigate = useNavigate();
  const { hasFeature } = useFeaturePermission();
  const { environment, pathTo } = useWpgsLiteContext();
  const { pipeline, versions = NO_VERSIONS, deployments = [] } = loaded ?? {};
  const [running, once] = useSingleRuns();
  // Computed once at mounting; a later record reaches the form through a new key. It stays
  // undefined while a stored pipeline is being read, so that the defaults of a new one are not
  // taken for its content.
  const [initial] = useState(() => (id === undefined || pipeline ? pipelineForm(pipeline) : undefined));
  // Carries the new id from save to onSaved, which uses it to choose between a reload and a change
  // of page.
  const created = useRef<Id>(undefined);
  // The record that changes are measured against. It outlives reloads that keep the form, so it is
  // moved on after each save and not taken from the pipeline prop again.
  const known = useRef(storedRecord(pipeline));

  const { form, values, isChanged, saveNow, editor } = useJobEditor<PipelineForm>({
    place: `pipeline ${id ?? 'new'}`,
    isNew: id === undefined,
    initial,
    firstStep: place.step,
    missingIn: (held) => missingIn(held, t),
    // Ends in three ways: true once stored, false if saveChanges gives nothing back, and a thrown
    // failure after its message has been shown.
    async save(held) {
      const record = pipelineRecord(held, pipeline);
      try {
        if (id === undefined) created.current = (await createPipeline(record)).id;
        else {
          // The stored record is read again through partsOf, which sends it through the form and
          // back. The known record was made in the same way, so defaults filled in by the form
          // don't look like changes.
          const saved = await saveChanges({
            record: `pipeline ${id}`,
            known: known.current,
            value: record,
            read: () => getPipeline(id),
            partsOf: storedRecord,
            write: (changes) => updatePipeline(id, changes),
            nameOf: {
              name: t('name'),
              description: t('description'),
              connection_ref: t('connection'),
              draft_config: t('steps.sources'),
              schedule_config: t('schedule'),
            },
            join: { draft_config: joinDrafts },
          });
          // Leaves the known record as it was and skips the success message.
          if (!saved) return false;
          // Without this a second save from the same form would still compare with the record from
          // before the first.
          known.current = saved;
        }
      } catch (failure) {
        message.error(await failureText(failure, t('saveFailed')));
        // Thrown on so that the caller learns of the failure; swallowing it would lead on to the
        // success message below.
        throw failure;
      }
      message.success(t(id === undefined ? 'pipelineCreated' : 'pipelineUpdated'));
      return true;
    },
    onLeave: () => navigate(pathTo('')),
    isKept: id !== undefined,
    // After creating, the page of the new pipeline replaces the empty form in the history, so
    // going back doesn't open that form again. Otherwise the stored pipeline is reloaded.
    onSaved: () =>
      created.current === undefined
        ? void onReload?.()
        : void navigate(pathTo(String(created.current)), { replace: true }),
  });
  // Written while rendering and without setting state, so it causes no further render, and a load
  // that ends later finds the latest step and flag.
  Object.assign(place, { step: editor.active, isChanged });

  // The first published version in the order received is the one that can be deployed.
  const published = versions.find(({ status }) => status === 'published');
  const deployment = deployments.find((one) => one.environment === environment);
  // Ids are compared as strings, so 7 matches '7'. Without a deployment in this environment the
  // search is for 'undefined', and a version with a real id doesn't match.
  const active = versions.find((version) => String(version.id) === String(deployment?.active_version));
  const calls: Record<Action, (own: Id) => Promise<unknown>> = {
    publish: publishPipeline,
    // The assertion rests on act, which turns back before the dialog if no version is published.
    deploy: (own) => deployPipeline(own, environment, published!.id),
    run: (own) => runPipeline(own, { environment }),
  };
  // Checks what the action needs, asks with the facts that apply, and makes the call only after
  // the user agrees. The values it uses are those of the render in which the button was clicked.
  function act(action: Action): void {
    if (id === undefined) return;
    if (action === 'deploy' && !published) return void message.warning(t('deployRequiresPublish'));
    // Publishing is held back at the first missing entry, whose step is opened so that the user
    // sees where it belongs. Deploying and running skip this check because they don't use the
    // form.
    const unfinished = action === 'publish' && values && missingIn(values, t)[0];
    if (unfinished) {
      editor.onActivate(unfinished.step);
      return void message.warning(unfinished.text);
    }
    // A publication is one of the stored draft: what stands in the form has to be there first. All else takes a version.
    const savesFirst = isChanged && action === 'publish';
    // Names the version that the action concerns. With version 4 published and version 3 active
    // here, deploying asks about 4 and running about 3. If none is active, the question to run
    // names no version but the run is not held back.
    const version = { publish: undefined, deploy: published, run: active }[action];
    // Facts that don't apply are falsy and are filtered out below. Publishing names just the
    // pipeline, as it belongs to no environment.
    const facts = [
      pipeline?.name,
      version && `${t('version')} ${version.number ?? version.id}`,
      action !== 'publish' && t(`environments.${environment}`),
    ];
    showConfirm({
      title: t(QUESTIONS[action]),
      content: (
        <>
          {facts.filter(Boolean).join(' · ')}
          {version && <p>{t('laterChanges')}</p>}
        </>
      ),
      okText: t(savesFirst ? 'saveAndPublish' : action),
      cancelText: t('cancel'),
      // The action's name is the key for once, and the same key in running shows its button as
      // loading.
      onOk: () =>
        once(action, async () => {
          // The save has to succeed before the call, or the older draft would be published.
          if (savesFirst && !(await saveNow())) return;
          try {
            await calls[action](id);
            message.success(t(DONE[action]));
          } catch (failure) {
            message.error(await failureText(failure, t(`${action}Failed`)));
          }
          // Reached after a failed call too, so the versions and deployments on the page are read
          // again in both cases.
          await onReload?.();
        }),
    });
  }
  // The check takes an id, not the form's values, so changes are saved first; if that gives false,
  // nothing is checked.
  const validate = () =>
    once('validate', async () => {
      if (id === undefined || (isChanged && !(await saveNow()))) return;
      try {
        const { valid, errors = [] } = await validatePipeline(id);
        if (valid) message.success(t('validationPassed'));
        else message.warning([t('validationFailed'), ...errors].join('\n'));
      } catch (failure) {
        message.error(await failureText(failure, t('validationFailed')));
      }
      // isChanged still has its value from the click, even though the save has happened since. The
      // reload therefore follows just when there was something to save.
      if (isChanged) await onReload?.();
    });

  // Without the right this gives false, which React renders as nothing. With it, the button is
  // disabled until the record is there.
  const button = (action: Action | 'validate', right: string) =>
    hasFeature(right) && (
      <Button
        key={action}
        loading={running.has(action)}
        disabled={!pipeline}
        onClick={() => void (action === 'validate' ? validate() : act(action))}
      >
        {t(action)}
      </Button>
    );

  // A new pipeline gets neither the action buttons nor the step with versions, since both need an
  // id. It is also not read-only here, whatever the right to edit says.
  return (
    <JobEditor
      title={pipeline?.name ?? t(id === undefined ? 'createPipeline' : 'pipeline')}
      facts={pipeline?.description}
      actions={
        <>
          <EnvironmentSwitch />
          {id !== undefined && [
            button('validate', f_pipeline_edit),
            button('publish', f_pipeline_publish),
            button('deploy', f_pipeline_publish),
            button('run', f_pipeline_run),
          ]}
        </>
      }
      steps={[
        {
          key: 'basic',
          title: t('steps.basic'),
          hint: t('hints.basic'),
          content: <Basics />,
        },
        {
          key: 'sources',
          title: t('steps.sources'),
          hint: t('hints.sources'),
          content: <SourcesPanel id={id} stored={pipeline} {...sources} />,
        },
        ...(id === undefined
          ? []
          : [
              {
                key: 'versions',
                title: t('steps.versions'),
                hint: t('hints.versions'),
                content: <Versions versions={versions} deployments={deployments} />,
              },
            ]),
      ]}
      summary={[
        {
          key: 'sources',
          label: t('steps.sources'),
          value: values?.sources.map(({ resource }) => resource).join('\n'),
        },
        { key: 'schedule', label: t('schedule'), value: values && scheduleSummary(values, t) },
        {
          key: 'active',
          label: t('activeVersion'),
          value: active && (active.number ?? active.id),
        },
      ]}
      {...editor}
      isReadOnly={id !== undefined && !hasFeature(f_pipeline_edit)}
      form={form}
    />
  );
}

/**
 * The order is that of the choices in the select.
 */
const FREQUENCIES = ['daily', 'weekly', 'interval'] as const;

/**
 * Time, day and minutes are all passed, whichever frequency is chosen, and the text takes what it
 * mentions. The casts serve the types of the text keys alone: a weekday of 3 looks up
 * 'cron.weekday.3', not the text of 1.
 */
function scheduleSummary(form: PipelineForm, t: Say<['pages/wpgsLite', 'common']>): string {
  if (form.schedule_mode !== 'scheduled') return t('schedules.manual');
  const { schedule_frequency, schedule_time: time, schedule_weekday, schedule_interval_minutes: minutes } = form;
  const day = t(`components/schedule:cron.weekday.${schedule_weekday as 1}`);
  return t(`scheduleText.${schedule_frequency as (typeof FREQUENCIES)[number]}`, { time, day, minutes });
}

function Basics() {
  const { t } = useTranslation(['pages/wpgsLite', 'components/schedule']);
  const form = Form.useFormInstance<PipelineForm>();
  // Calls a hook, so it has to run in the same order at each render and not inside a condition.
  // With preserve it also gives values that no mounted field holds.
  const watch = <Name extends keyof PipelineForm>(name: Name) =>
    Form.useWatch(name, { form, preserve: true }) as PipelineForm[Name] | undefined;
  // The fallback gives useConnections a kind even before the form has a value.
  const kind = watch('connection_kind') ?? 'datasource';
  const mode = watch('schedule_mode');
  const frequency = watch('schedule_frequency');
  const { connections, isLoading } = useConnections(kind);
  const connectionLabel = useConnectionLabel(connections);

  /** What was found in the old connection says nothing of the new one. */
  function forgetPlaces(): void {
    // Read straight from the form, because no field for the sources stands in this step. The
    // unknown place is spread last, so it overrides what each source had found.
    const sources: PipelineForm['sources'] = form.getFieldValue('sources');
    form.setFieldValue(
      'sources',
      sources.map((source) => ({ ...source, ...UNKNOWN_PLACE })),
    );
  }

  // The form keeps '' for no connection, but the select shows its placeholder for undefined, hence
  // the change in getValueProps. Emptying the minutes gives null, which normalize replaces with
  // the former number: clearing 30 leaves 30 in the form.
  return (
    <>
      <Form.Item
        name="name"
        label={t('name')}
        rules={[{ required: true, whitespace: true, message: t('missing.name') }]}
      >
        <Input maxLength={100} />
      </Form.Item>
      <Form.Item name="description" label={t('description')}>
        <Input.TextArea rows={2} maxLength={500} />
      </Form.Item>
      <Form.Item name="connection_kind" label={t('connection')}>
        <Radio.Group
          options={(['datasource', 'external_connection'] as const).map((value) => ({
            value,
            label: t(`kinds.${value}`),
          }))}
          onChange={() => {
            // The old id belongs to the list of the other kind. Setting it from code doesn't call
            // the select's onChange, so the places are forgotten explicitly as well.
            form.setFieldValue('connection_id', '');
            forgetPlaces();
          }}
        />
      </Form.Item>
      <Form.Item
        name="connection_id"
        rules={[{ required: true, message: t('missing.connection') }]}
        getValueProps={(id) => ({ value: id === '' ? undefined : id })}
      >
        <Select
          aria-label={t('connection')}
          placeholder={t('missing.connection')}
          loading={isLoading}
          showSearch={{ optionFilterProp: 'label' }}
          options={connections?.map(({ id, name }) => ({ value: id, label: name }))}
          labelRender={connectionLabel}
          onChange={forgetPlaces}
        />
      </Form.Item>
      <Form.Item name="schedule_mode" label={t('schedule')}>
        <Radio.Group
          options={(['manual', 'scheduled'] as const).map((value) => ({ value, label: t(`schedules.${value}`) }))}
        />
      </Form.Item>
      {mode === 'scheduled' && (
        <div className="yqt-lite-schedule">
          <Form.Item name="schedule_frequency">
            <Select
              aria-label={t('frequency')}
              options={FREQUENCIES.map((value) => ({ value, label: t(`frequencies.${value}`) }))}
            />
          </Form.Item>
          {frequency === 'weekly' && (
            <Form.Item name="schedule_weekday">
              <Select
                aria-label={t('weekday')}
                options={[1, 2, 3, 4, 5, 6, 7].map((value) => ({
                  value,
                  label: t(`components/schedule:cron.weekday.${value}`),
                }))}
              />
            </Form.Item>
          )}
          {frequency === 'interval' ? (
            <Form.Item name="schedule_interval_minutes" rules={[isNumber]} normalize={(next, before) => next ?? before}>
              <NumberInput tellsUnread min={1} precision={0} suffix={t('minutes')} aria-label={t('minutes')} />
            </Form.Item>
          ) : (
            <Form.Item name="schedule_time">
              <DateControl
                kind="timePicker"
                dateFormat="HH:mm"
                format="HH:mm"
                allowClear={false}
                aria-label={t('components/schedule:time')}
              />
            </Form.Item>
          )}
        </div>
      )}
    </>
  );
}

/**
 * Tags a version with each environment whose deployment names it, so one version can carry several
 * tags. A version without a number is shown by its id.
 */
function Versions({ versions, deployments }: Pick<Loaded, 'versions' | 'deployments'>) {
  const { t } = useTranslation('pages/wpgsLite');
  if (!versions.length) return <p>{t('noVersions')}</p>;
  return (
    <ul className="yqt-lite-versions">
      {versions.map(({ id, number, status, create_time, created_by }) => (
        <li key={id}>
          <strong>
            {t('version')} {number ?? id}
          </strong>
          <PipelineStatus status={status} />
          {deployments
            .filter(({ active_version }) => String(active_version) === String(id))
            .map(({ environment }) => (
              <Tag key={environment} color="blue">
                {t(`environments.${environment}`)}
              </Tag>
            ))}
          <small>{[created_by, formatTime(create_time)].filter(Boolean).join(' · ')}</small>
        </li>
      ))}
    </ul>
  );
}
