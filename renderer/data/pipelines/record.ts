/** A pipeline as its editor holds it, and as the server keeps it. */

import type {
  ConnectionRef,
  DiscoveredResource,
  PipelineRecord,
  PipelineSchedule,
  PipelineSource,
} from '../../contracts/pipelines';
import type { Id, Json } from '../../contracts/widget';
import { type Join, joinLists, joinRecords } from '../../kernel/join';
import { isRecord, withoutNulls } from '../../kernel/records';
import type { Say } from '../../locales/texts';
import type { Missing } from '../jobs/parts/JobEditor';

/**
 * The settings that are edited as JSON texts, each with the key of its label. `JSON_NAMES` and the
 * checks in `missingIn` follow from this map, but `newSource`, `sourceForm` and `pipelineRecord`
 * name the fields one by one and must be changed along with it.
 */
const JSON_FIELDS = {
  filter_config: 'filterConfig',
  pagination_config: 'paginationConfig',
  ods: 'odsConfig',
} as const;
type JsonField = keyof typeof JSON_FIELDS;

export const JSON_NAMES = Object.keys(JSON_FIELDS) as JsonField[];
export const jsonText = (field: JsonField) => (field === 'ods' ? 'ods_json' : `${field}_json`) as JsonTextName;
type JsonTextName = 'filter_config_json' | 'pagination_config_json' | 'ods_json';

/** Its settings that are records stand as texts beside the others. */
export type SourceForm = Omit<PipelineSource, JsonField> & Record<JsonTextName, string>;

export interface PipelineForm {
  name: string;
  description: string;
  connection_kind: ConnectionRef['kind'];
  /**
   * An empty string means that no connection is chosen yet; `missingIn` reports it.
   */
  connection_id: Id | '';
  sources: SourceForm[];
  schedule_mode: 'manual' | 'scheduled';
  /**
   * This and the members below are held whatever the mode is, so switching back and forth loses no
   * entry. `toScheduleConfig` stores only those that apply.
   */
  schedule_frequency: string;
  schedule_time: string;
  schedule_weekday: number;
  schedule_interval_minutes: number;
}

/**
 * Also the base of every stored source in `sourceForm`: a member that an older record lacks gets
 * its value from here.
 */
export const newSource = (): SourceForm => ({
  source_key: '',
  resource: '',
  resource_kind: 'table',
  selected_fields: [],
  extraction_mode: 'full',
  enabled: true,
  filter_config_json: '',
  pagination_config_json: '',
  ods_json: '',
});

/**
 * An empty record becomes an empty text, so the field looks unused; `recordIn` turns it back into
 * `{}`.
 */
const jsonOf = (value: unknown) =>
  isRecord(value) && Object.keys(value).length > 0 ? JSON.stringify(value, null, 2) : '';

/**
 * The defaults come first and the stored members over them. Nulls are taken out in between, or
 * they would replace the defaults.
 */
const sourceForm = ({ filter_config, pagination_config, ods, ...source }: PipelineSource): SourceForm => ({
  ...newSource(),
  ...withoutNulls(source),
  filter_config_json: jsonOf(filter_config),
  pagination_config_json: jsonOf(pagination_config),
  ods_json: jsonOf(ods),
});

export function pipelineForm(pipeline?: PipelineRecord): PipelineForm {
  // These defaults only stand in for `undefined`. A description that is null passes them and gets
  // its own fallback below.
  const { name = '', description = '', draft_config, schedule_config: schedule = {} } = pipeline ?? {};
  const stored = draft_config?.sources ?? [];
  // The pipeline's own connection comes first, then the one in its draft, and the first source
  // only where neither is there.
  const { kind, id } = pipeline?.connection_ref ?? draft_config?.connection_ref ?? connectionIn(stored[0]);
  // The form has at least one source, so the editor has something to show for a new pipeline.
  return {
    name,
    description: description ?? '',
    connection_kind: kind,
    connection_id: id,
    sources: stored.length ? stored.map(sourceForm) : [newSource()],
    schedule_mode: schedule.mode === 'scheduled' ? 'scheduled' : 'manual',
    schedule_frequency: schedule.frequency ?? 'daily',
    schedule_time: schedule.time ?? '08:00',
    schedule_weekday: schedule.weekday ?? 1,
    schedule_interval_minutes: schedule.interval_minutes ?? 60,
  };
}

/** Older pipelines name their connection only in their sources. */
function connectionIn(source?: PipelineSource): { kind: ConnectionRef['kind']; id: Id | '' } {
  // Empty strings count as absent here, hence `||`: a source with `datasource_id: ''` and
  // `external_connection_id: 7` gives 7.
  return {
    kind: source?.source_type === 'external_connection' ? 'external_connection' : 'datasource',
    id: source?.datasource_id || source?.external_connection_id || '',
  };
}

/**
 * Takes the members that the form decides out of the loaded schedule and keeps the rest. Without
 * that, a change from weekly to daily would leave the old weekday behind. For daily at 08:00 the
 * result is the rest plus mode, frequency and time; for a manual schedule it is the rest alone.
 */
export function toScheduleConfig(form: PipelineForm, loaded: PipelineSchedule = {}): PipelineSchedule {
  const { schedule_mode: mode, schedule_frequency: frequency } = form;
  const {
    mode: _mode,
    frequency: _frequency,
    time: _time,
    weekday: _day,
    interval_minutes: _pause,
    ...others
  } = loaded;
  if (mode !== 'scheduled') return others;
  return {
    ...others,
    mode,
    frequency,
    ...((frequency === 'daily' || frequency === 'weekly') && { time: form.schedule_time }),
    ...(frequency === 'weekly' && { weekday: form.schedule_weekday }),
    ...(frequency === 'interval' && { interval_minutes: form.schedule_interval_minutes }),
  };
}

/** Where a text is no record: the line of the mistake. Nothing for one that is, or for an empty text. */
export function jsonMistake(text: string): number | undefined {
  // These settings are optional, so an empty text is no mistake.
  if (!text.trim()) return undefined;
  try {
    return isRecord(JSON.parse(text)) ? undefined : 1;
  } catch (error) {
    const { message } = error as Error;
    // Engines word this error differently. Some name the line; others give a position, from which
    // the line is counted below; where there is neither, the end of the text is taken.
    const line = /line (\d+)/.exec(message)?.[1];
    if (line) return Number(line);
    const place = Number(/position (\d+)/.exec(message)?.[1] ?? text.length);
    return text.slice(0, place).split('\n').length;
  }
}

/**
 * Throws on a text that is no JSON, and `pipelineRecord` with it, so texts have to pass
 * `jsonMistake` before a form is turned into a record.
 */
const recordIn = (text: string): Json => (text.trim() ? JSON.parse(text) : {});

/** Every source by its own key; one without gets the next that is free. */
function sourceKeys(sources: readonly SourceForm[]): string[] {
  // Collects all given keys before the first new one is made, so a source without a key can't take
  // one that stands further down: `['', 'source_1']` becomes source_2 and source_1.
  const taken = new Set(sources.map(({ source_key }) => source_key.trim()).filter(Boolean));
  return sources.map(({ source_key }, place) => source_key.trim() || nextKey(taken, place + 1));
}

/**
 * Counts up to the first free key and enters it in the caller's set, so the next call with the
 * same set can't return it again.
 */
function nextKey(taken: Set<string>, number: number): string {
  const key = `source_${number}`;
  if (taken.has(key)) return nextKey(taken, number + 1);
  taken.add(key);
  return key;
}

/** What is saved. The draft keeps all that the editor doesn't know. */
export function pipelineRecord(form: PipelineForm, loaded?: PipelineRecord): Omit<PipelineRecord, 'id'> {
  const kind = form.connection_kind || 'datasource';
  const id = form.connection_id ?? '';
  const isDatabase = kind === 'datasource';
  const keys = sourceKeys(form.sources);
  const sources = form.sources.map((source, place): PipelineSource => {
    const { filter_config_json, pagination_config_json, ods_json, ...rest } = source;
    // The members of the form come first, and the cleaned and derived ones replace them. Each
    // source gets the connection of the pipeline, and the id of the other kind is emptied, so a
    // change of connection leaves no old id in a source.
    return {
      ...rest,
      source_key: keys[place]!,
      resource: source.resource?.trim() ?? '',
      source_type: isDatabase ? 'db' : 'external_connection',
      datasource_id: isDatabase ? id : '',
      external_connection_id: isDatabase ? null : id,
      filter_config: recordIn(filter_config_json),
      pagination_config: recordIn(pagination_config_json),
      ods: recordIn(ods_json),
    };
  });
  const connection_ref = { kind, id };
  // The loaded draft is spread first, so that members unknown here survive, such as `days` in the
  // test. The same list is written as `sources` and as `resources`. Whether the pipeline is
  // enabled isn't part of the form: it stays as loaded, and a new one starts disabled.
  return {
    name: form.name.trim(),
    description: form.description ?? '',
    connection_ref,
    draft_config: { ...loaded?.draft_config, connection_ref, sources, resources: sources },
    schedule_config: toScheduleConfig(form, loaded?.schedule_config),
    enabled: loaded?.enabled ?? false,
  };
}

/**
 * Sources are matched by key, so two different ones with the same key would be taken for one.
 * `joinSources` therefore sorts out such keys before it calls this.
 */
const joinSourceLists = joinLists<PipelineSource>({
  keyOf: ({ source_key }) => source_key,
  nameOf: ({ resource, source_key }) => resource || source_key,
});

/** Two sources that two people have added get the same next key: the later one takes another. */
const joinSources: Join<PipelineSource[]> = (before = [], own = [], theirs = []) => {
  // Keys from before the changes are left alone: a source under one of them is the same source,
  // even if both sides gave it another resource.
  const known = new Set(before.map(({ source_key }) => source_key));
  const added = new Map(theirs.map(({ source_key, resource }) => [source_key, resource]));
  const taken = new Set([...own, ...theirs].map(({ source_key }) => source_key));
  const isTaken = ({ source_key: key, resource }: PipelineSource) =>
    !known.has(key) && added.has(key) && added.get(key) !== resource;
  // `taken` holds the keys of both sides, and each new key is added to it, so a renamed source
  // meets neither an existing nor another renamed one. With two own sources the search starts at
  // source_2; if that is taken, it gives source_3.
  return joinSourceLists(
    before,
    own.map((source) => (isTaken(source) ? { ...source, source_key: nextKey(taken, own.length) } : source)),
    theirs,
  );
};

/**
 * Both lists go through the same rule because `pipelineRecord` writes the same sources to both:
 * equal lists come out with equal keys.
 */
export const joinDrafts = joinRecords<Json>({
  members: { sources: joinSources as Join<unknown>, resources: joinSources as Join<unknown> },
}) as Join<PipelineRecord['draft_config']>;

/** What the old place of a source says is gone: where it lay, and its schema. */
export const UNKNOWN_PLACE = { catalog: '', schema: '', table: '', schema_hash: '' };

/** Takes over a place that was found in the connection. */
export const withResource = (source: SourceForm, found: DiscoveredResource): SourceForm => ({
  ...source,
  resource: found.resource,
  resource_kind: found.resource_kind || 'table',
  catalog: found.catalog ?? '',
  schema: found.schema ?? '',
  table: found.table ?? '',
  schema_hash: '',
});

export function missingIn(form: PipelineForm, t: Say<['pages/wpgsLite', 'common']>): Missing[] {
  const missing: Missing[] = [];
  if (!form.name?.trim()) missing.push({ step: 'basic', text: t('missing.name') });
  if (form.connection_id === '' || form.connection_id === undefined) {
    missing.push({ step: 'basic', text: t('missing.connection') });
  }
  // Blank keys are left out, since `pipelineRecord` gives each of them a free one.
  const keys = form.sources.map(({ source_key }) => source_key?.trim()).filter(Boolean);
  // The first key that already stood further up: in `['a', 'b', 'a']` place 2 finds `a` at place
  // 0. Further repeated keys are reported once this one is resolved.
  const twice = keys.find((key, place) => keys.indexOf(key) !== place);
  if (twice) missing.push({ step: 'sources', text: t('missing.twice', { key: twice }) });
  for (const [place, source] of form.sources.entries()) {
    // A source without resource and key goes by its number, counted from 1.
    const name = source.resource || source.source_key || `${t('resource')} ${place + 1}`;
    // The server finds resources for a stored pipeline only: a draft can be saved without them.
    if (!source.resource?.trim()) {
      missing.push({ step: 'sources', text: t('missing.resource', { name }), isHint: true });
    }
    for (const field of JSON_NAMES) {
      // Lines count from 1, so a mistake is never a falsy number.
      const line = jsonMistake(source[jsonText(field)] ?? '');
      if (line)
        missing.push({ step: 'sources', text: t('missing.json', { name, field: t(JSON_FIELDS[field]), line }) });
    }
  }
  return missing;
}

export const jsonLabel = (field: JsonField) => JSON_FIELDS[field];
