/*
 * Edits the sources of a pipeline inside the surrounding form and asks the server about the chosen
 * one: which resources there are, what schema one has and what its rows look like. Edits go
 * straight into the form value sources, which is watched and so redraws the panel. Answers go
 * through onView into findings that the parent keeps, each under a key made of what the question
 * was about. When those inputs change, the key changes too and the old answer no longer shows,
 * though going back to them brings it up again. Questions need the source to be saved first.
 */
import { DeleteOutlined, EyeOutlined, PlusOutlined, SearchOutlined } from '@ant-design/icons';
import { AutoComplete, Button, Form, Input, Select, Switch, Tooltip } from 'antd';
import { type Dispatch, type SetStateAction, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { DiscoveredResource, PipelineRecord, ResourceSchema } from '../../contracts/pipelines';
import type { Id } from '../../contracts/widget';
import type { TextKey } from '../../locales/texts';
import {
  getPipelineResourceSchema,
  listPipelineResources,
  type PipelinePreview,
  previewPipeline,
} from '../../services/pipeline';
import { failureText } from '../../shell/core/failures';
import { listText } from '../../shell/core/translations';
import { CodeEditor } from '../../shell/ui/editor/CodeEditor';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRuns } from '../../shell/ui/hooks/useSingleRun';
import { SourcePreviewTable } from '../jobs/parts/SourcePreviewTable';
import { PipelineStatus } from './PipelineStatus';
import {
  JSON_NAMES,
  jsonLabel,
  jsonMistake,
  jsonText,
  newSource,
  type PipelineForm,
  pipelineForm,
  pipelineRecord,
  type SourceForm,
  UNKNOWN_PLACE,
  withResource,
} from './record';

export interface SourcesPanelProps {
  id?: Id;
  /** As the server has it: only that can be looked into. */
  stored?: PipelineRecord;
  /** Outlives the panel, which every save replaces. */
  view: SourcesView;
  /**
   * Takes an updater function as well as a value; the panel relies on that, since answers may
   * arrive after the view has changed.
   */
  onView: Dispatch<SetStateAction<SourcesView>>;
}

/** Which source is chosen, and what has been found out about each, by what it is about. */
export interface SourcesView {
  /**
   * An index into the sources of the form. It may point past the end, in which case the panel
   * falls back to the first source.
   */
  place: number;
  /**
   * The keys come in three depths, built in SourcesPanel: connection and source key for resources,
   * those plus the resource for the schema, and those plus the stored read settings for the
   * preview.
   */
  findings: Record<string, Findings>;
}

interface Findings {
  resources?: DiscoveredResource[];
  schema?: ResourceSchema;
  preview?: PipelinePreview;
}

const NO_SOURCES: SourceForm[] = [];

/** The sources of a pipeline, one beside the other, and the settings of the chosen one. */
export function SourcesPanel({ id, stored, view, onView }: SourcesPanelProps) {
  const { t } = useTranslation('pages/wpgsLite');
  const message = useMessage();
  const form = Form.useFormInstance<PipelineForm>();
  // The inputs of this panel are not registered with the form by name, so preserve is needed for
  // the watch to report their values.
  const sources = (Form.useWatch('sources', { form, preserve: true }) as SourceForm[] | undefined) ?? NO_SOURCES;
  const kind = Form.useWatch('connection_kind', { form, preserve: true }) as string | undefined;
  const connection = Form.useWatch('connection_id', { form, preserve: true }) as Id | undefined;
  const { place, findings } = view;
  // The names in running are those given to once. The helpers ask and tool must build the same
  // text from action and source key, or a button would not show its own request as loading.
  const [running, once] = useSingleRuns();
  const rows = useRef<HTMLDivElement>(null);
  const source = sources[place] ?? sources[0];
  // Follows the same fallback as source, so edits hit the source that is shown. It also keys the
  // settings block, which makes React build fresh inputs when another source is chosen.
  const current = sources[place] ? place : 0;
  // The hooks stand above this return because React needs them to run in the same order on each
  // render.
  if (!source) return null;

  const key = source.source_key.trim();
  const asStored = pipelineForm(stored).sources.find(({ source_key }) => source_key === key);
  // A source that is not stored yet is described by the settings of a new one.
  const { selected_fields, filter_config_json, pagination_config_json } = asStored ?? newSource();
  // As JSON the parts cannot run together: the keys "a" and "b" stay apart from a single "ab",
  // which plain joining would not ensure.
  const connected = JSON.stringify([kind, connection, key]);
  // Typing another resource changes this key but not the one above, so the discovered resources
  // stay on offer while schema and preview disappear.
  const table = JSON.stringify([connected, source.resource.trim()]);
  /** The server reads them by the stored settings. */
  const readRows = JSON.stringify([table, selected_fields, filter_config_json, pagination_config_json]);
  const { resources } = findings[connected] ?? {};
  const { schema } = findings[table] ?? {};
  const { preview: foundRows } = findings[readRows] ?? {};
  const known = schema?.fields?.map(({ name }) => name) ?? [];
  // With the known fields a and b and a selection of a and c, this gives c and the form warns
  // about it. Without a known schema nothing can be called gone, so there is no warning.
  const gone = known.length ? source.selected_fields?.filter((name) => !known.includes(name)) : undefined;
  // True when the connection and the source key in the form match the stored record. Other edits,
  // such as to a filter, do not matter here. The ids are compared as text because the form and the
  // record may hold them as different types.
  const isStored =
    stored?.connection_ref?.kind === kind &&
    String(stored?.connection_ref?.id) === String(connection) &&
    Boolean(stored?.draft_config?.sources?.some(({ source_key }) => source_key === key));

  const setSources = (next: SourceForm[]) => form.setFieldValue('sources', next);
  const change = (part: Partial<SourceForm>) => {
    // Reads the form rather than the sources of this render, so that two changes in quick
    // succession both survive.
    const latest: SourceForm[] = form.getFieldValue('sources');
    // Makes a new array and a new source instead of changing the old ones. The index must exist,
    // since with throws a RangeError otherwise.
    setSources(latest.with(current, { ...latest[current]!, ...part }));
  };
  const setPlace = (next: number) => onView((before) => ({ ...before, place: next }));
  // Replaces what was found under this key and leaves the other keys alone. The updater form lets
  // two answers that arrive close together both be kept.
  const learn = (about: string, part: Findings) =>
    onView((before) => ({ ...before, findings: { ...before.findings, [about]: part } }));

  /** Asks the server about the chosen source; what it says belongs to that source, whichever is chosen by then. */
  const ask = (name: string, failed: TextKey<'pages/wpgsLite'>, question: (own: Id) => Promise<void>) =>
    once(`${name} ${key}`, async () => {
      // The question needs a pipeline id and a stored source; the check also narrows id for the
      // call below.
      if (id === undefined || !isStored) return;
      try {
        await question(id);
      } catch (failure) {
        // A failed question leaves earlier findings in place and just shows the message.
        message.error(await failureText(failure, t(failed)));
      }
    });
  const preview = () =>
    ask('preview', 'previewFailed', async (own) => {
      const request = { source_key: key, resource: source.resource.trim(), limit: 20 };
      const answer = await previewPipeline(own, request);
      // The key is the one from the moment of asking. If the resource is edited meanwhile, the
      // rows are filed under the old name and do not show up beside the new one.
      learn(readRows, { preview: answer });
      // A preview may bring the schema along, which then fills the field options without a
      // separate request.
      if (answer.schema) learn(table, { schema: answer.schema });
      // The table is not in the page until React has rendered the new finding, so the scroll waits
      // for the next frame.
      requestAnimationFrame(() => rows.current?.scrollIntoView({ block: 'nearest' })); // they stand below the form
    });
  const discover = () =>
    ask('resources', 'resourceDiscoveryFailed', async (own) => {
      const answer = await listPipelineResources(own, { source_key: key });
      learn(connected, { resources: answer.resources ?? [] });
    });
  const loadSchema = () =>
    ask('schema', 'schemaLoadFailed', async (own) => {
      // Unlike the preview, this sends the settings as they stand in the form, saved or not.
      // Putting the chosen source alone into sources makes it the first one in the converted
      // record.
      const record = pipelineRecord({ ...(form.getFieldsValue(true) as PipelineForm), sources: [source] });
      const [asked] = record.draft_config?.sources ?? [];
      if (!asked?.resource) return;
      const answer = await getPipelineResourceSchema(own, {
        source_key: key,
        resource: asked.resource,
        selected_fields: asked.selected_fields,
        filter_config: asked.filter_config,
        pagination_config: asked.pagination_config,
        extraction_mode: asked.extraction_mode,
        resource_kind: asked.resource_kind,
        catalog: asked.catalog,
        schema: asked.schema,
        table: asked.table,
      });
      learn(table, answer);
      const hash = answer.schema?.schema_hash;
      // Without a hash the schema is still kept for the field options, but the form stays
      // untouched.
      if (!hash) return;
      // Read again after the wait, because sources may have been edited, added or removed. The
      // hash goes to the source that still has the same key and resource, not to a position: if
      // "orders" has become "orders2" by then, nothing is written.
      const latest: SourceForm[] = form.getFieldValue('sources');
      setSources(
        latest.map((one) =>
          one.source_key.trim() === key && one.resource === source.resource ? { ...one, schema_hash: hash } : one,
        ),
      );
    });

  // Builds the button for one question. Each needs a stored source; schema and preview also need a
  // resource, while looking for resources works without one.
  const tool = (name: 'resources' | 'schema' | 'preview', icon: React.ReactNode, run: () => unknown) => (
    <Tooltip title={isStored ? undefined : t('saveFirst')}>
      <Button
        icon={icon}
        disabled={!isStored || (name !== 'resources' && !source.resource.trim())}
        loading={running.has(`${name} ${key}`)}
        onClick={() => void run()}
      >
        {t(`tools.${name}`)}
      </Button>
    </Tooltip>
  );

  return (
    <div className="yqt-lite-sources">
      <ul>
        {sources.map((one, index) => (
          <li key={index}>
            <button type="button" aria-current={index === current || undefined} onClick={() => setPlace(index)}>
              <strong>{one.resource || one.source_key || `${t('resource')} ${index + 1}`}</strong>
              <small>{one.resource_kind || 'table'}</small>
              <PipelineStatus status={one.enabled === false ? 'paused' : 'enabled'} />
            </button>
          </li>
        ))}
        <li>
          <Button
            type="dashed"
            block
            icon={<PlusOutlined />}
            onClick={() => {
              setSources([...sources, newSource()]);
              // The length before the addition is the index of the new source: with three sources
              // it lands at index 3.
              setPlace(sources.length);
            }}
          >
            {t('addSource')}
          </Button>
        </li>
      </ul>
      <div key={current}>
        <div className="yqt-lite-tools">
          {tool('resources', <SearchOutlined />, discover)}
          {tool('schema', <SearchOutlined />, loadSchema)}
          {tool('preview', <EyeOutlined />, preview)}
          <Button
            danger
            icon={<DeleteOutlined />}
            disabled={sources.length === 1}
            onClick={() => {
              setSources(sources.toSpliced(current, 1));
              // Moves to the source before the removed one. Removing index 2 selects 1, and
              // removing index 0 stays at 0, where the next source now stands. The button is
              // disabled for a single source, so one remains.
              setPlace(Math.max(0, current - 1));
            }}
          >
            {t('removeSource')}
          </Button>
        </div>
        <Form.Item label={t('resource')} required htmlFor="source_resource">
          <AutoComplete
            id="source_resource"
            value={source.resource}
            options={resources?.map(({ resource }) => ({ value: resource }))}
            showSearch={{
              // A whole name is a choice that was made, not a search: it hides no other.
              filterOption: (text, option) =>
                resources?.some(({ resource }) => resource === text) || String(option?.value).includes(text),
            }}
            onChange={(resource: string) => change({ resource, ...UNKNOWN_PLACE })}
            onSelect={(resource: string) => {
              // Typing goes through onChange, which resets the place to UNKNOWN_PLACE; picking a
              // discovered resource fills in what the server reported about it. A name that was
              // not discovered finds nothing here and changes nothing more.
              const chosen = resources?.find((one) => one.resource === resource);
              if (chosen) change(withResource(source, chosen));
            }}
          />
        </Form.Item>
        <div className="yqt-lite-pair">
          <Form.Item label={t('sourceKey')} htmlFor="source_key">
            <Input
              id="source_key"
              placeholder={`source_${current + 1}`}
              value={source.source_key}
              onChange={({ target }) => change({ source_key: target.value })}
            />
          </Form.Item>
          <Form.Item label={t('extractionMode')} htmlFor="extraction_mode">
            <Select
              id="extraction_mode"
              value={source.extraction_mode}
              options={(['full', 'incremental'] as const).map((value) => ({ value, label: t(`extraction.${value}`) }))}
              onChange={(extraction_mode) => change({ extraction_mode })}
            />
          </Form.Item>
        </div>
        <Form.Item
          label={t('selectedFields')}
          htmlFor="selected_fields"
          validateStatus={gone?.length ? 'warning' : undefined}
          help={gone?.length ? t('goneFields', { names: listText(gone) }) : undefined}
        >
          <Select
            id="selected_fields"
            mode="tags"
            placeholder={schema?.fields ? `${t('allFields')} (${schema.fields.length})` : t('allFields')}
            value={source.selected_fields}
            options={schema?.fields?.map(({ name, type }) => ({
              value: name,
              label: type ? `${name} (${type})` : name,
            }))}
            onChange={(selected_fields: string[]) => change({ selected_fields })}
          />
        </Form.Item>
        <Form.Item label={t('sourceEnabled')} layout="horizontal">
          <Switch checked={source.enabled !== false} onChange={(enabled) => change({ enabled })} />
        </Form.Item>
        {foundRows && (
          <div ref={rows} className="yqt-lite-preview">
            <SourcePreviewTable preview={foundRows} />
          </div>
        )}
        {JSON_NAMES.map((field) => {
          const name = jsonText(field);
          // Checked anew on each render. Text with a mistake still goes into the form, so typing
          // is not blocked; the field is just marked with the line.
          const line = jsonMistake(source[name]);
          return (
            <Form.Item
              key={field}
              label={t(jsonLabel(field))}
              validateStatus={line ? 'error' : undefined}
              help={line ? t('wrongJson', { line }) : undefined}
            >
              <CodeEditor
                language="json"
                minimal
                height={96}
                placeholder="{}"
                value={source[name]}
                onChange={(text) => change({ [name]: text })}
              />
            </Form.Item>
          );
        })}
      </div>
    </div>
  );
}
