/** Choices that come from the records of another form, or from a column of a data sheet. */
import { useMemo, useSyncExternalStore } from 'react';
import type { FormField } from '../../../contracts/form';
import type { Id, Json } from '../../../contracts/widget';
import { isRecord, recordOf } from '../../../kernel/records';
import { getFormOptionValues, getSheetOptionFields, getSheetOptionValues } from '../../../services/form';

/** `optionSourceConfig` of a field's `props`. */
export interface OptionSource {
  sourceType?: string;
  relatedFormId?: Id;
  relatedFormFieldId?: string;
  relatedFormLabelFieldId?: string;
  relatedDataSheetId?: Id;
  relatedDataSheetFieldId?: Id;
  relatedDataSheetLabelFieldId?: Id;
  /** The share under which the form is seen. */
  shareUid?: string;
}

export interface RemoteOption {
  label: string;
  value: unknown;
}

export interface RemoteOptionsState {
  options: RemoteOption[];
  loading: boolean;
}

const isComplete = (source: OptionSource): boolean =>
  source.sourceType === 'form'
    ? Boolean(source.relatedFormId && source.relatedFormFieldId)
    : source.sourceType === 'datasheet' && Boolean(source.relatedDataSheetId && source.relatedDataSheetFieldId);

function entriesOf(reply: unknown): unknown[] {
  if (Array.isArray(reply)) return reply;
  const { results, data } = recordOf(reply);
  return [results, data].find(Array.isArray) ?? (isRecord(data) ? entriesOf(data) : []);
}

const toOption = (entry: unknown): RemoteOption[] => {
  const value = isRecord(entry) ? entry.value : entry;
  if (value === undefined || value === null || value === '') return [];
  const label = isRecord(entry) ? entry.label : undefined;
  return [{ value, label: String(label ?? value) }];
};

export async function loadRemoteOptions(source: OptionSource, signal?: AbortSignal): Promise<RemoteOption[]> {
  if (!isComplete(source)) return [];
  if (source.sourceType === 'form') {
    const { relatedFormId = '', relatedFormFieldId = '', relatedFormLabelFieldId, shareUid } = source;
    const query = {
      form_id: relatedFormId,
      value_field: relatedFormFieldId,
      label_field: relatedFormLabelFieldId || relatedFormFieldId,
      share_uid: shareUid || undefined,
    };
    return entriesOf(await getFormOptionValues(query, signal)).flatMap(toOption);
  }
  const sheet = source.relatedDataSheetId!;
  const value = source.relatedDataSheetFieldId!;
  const label = source.relatedDataSheetLabelFieldId || value;
  const value_column = await lookupDatasheetColumn(sheet, value, signal);
  const label_column =
    String(label) === String(value) ? value_column : await lookupDatasheetColumn(sheet, label, signal);
  return entriesOf(await getSheetOptionValues(sheet, { value_column, label_column }, signal)).flatMap(toOption);
}

/** The name of a column that a saved form knows by its id, its name or its label. */
export async function lookupDatasheetColumn(sheet: Id, reference: Id, signal?: AbortSignal): Promise<string> {
  const wanted = String(reference);
  try {
    const columns = entriesOf(await getSheetOptionFields(sheet, signal)).filter(isRecord);
    const found = columns.find((column) =>
      ['value', 'id', 'o_name', 'name', 'label'].some((key) => String(column[key] ?? '') === wanted),
    );
    return String(found?.o_name || found?.value || wanted);
  } catch {
    return wanted;
  }
}

interface Load {
  state: RemoteOptionsState;
  fields: Set<() => void>;
  controller: AbortController;
}

const NONE: RemoteOptionsState = { options: [], loading: false };
const LOADING: RemoteOptionsState = { options: [], loading: true };

/** The options of one opened form: each source is read once, for however many fields and rows. */
export class RemoteOptions {
  readonly #loads = new Map<string, Load>();

  read = (key: string): RemoteOptionsState => (key ? (this.#loads.get(key)?.state ?? LOADING) : NONE);

  /** Returns the function that ends it. What nobody waits for any more is not loaded on. */
  watch(key: string, changed: () => void): () => void {
    if (!key) return () => {};
    const load = this.#loads.get(key) ?? this.#start(key);
    load.fields.add(changed);
    return () => {
      load.fields.delete(changed);
      if (load.fields.size > 0 || !load.state.loading) return;
      load.controller.abort();
      if (this.#loads.get(key) === load) this.#loads.delete(key);
    };
  }

  #start(key: string): Load {
    const load: Load = { state: LOADING, fields: new Set(), controller: new AbortController() };
    this.#loads.set(key, load);
    const end = (options: RemoteOption[]) => {
      if (load.controller.signal.aborted) return;
      load.state = { options, loading: false };
      for (const changed of load.fields) changed();
    };
    loadRemoteOptions(JSON.parse(key), load.controller.signal).then(end, () => end([]));
    return load;
  }
}

/**
 * Which options a field waits for; the empty text when it has its own. The caller's record names the share, if any, as
 * `share_uid` or `shareUid`.
 */
export function optionsKey({ props }: FormField, { share_uid, shareUid }: Json): string {
  const config = isRecord(props) ? props.optionSourceConfig : undefined;
  if (!isRecord(config) || !isComplete(config)) return '';
  return JSON.stringify({ ...config, shareUid: String(share_uid || shareUid || '') });
}

/** The options behind a key of `optionsKey`, kept current while the field is drawn. */
export function useRemoteOptions(key: string, loads: RemoteOptions): RemoteOptionsState {
  const read = useMemo(() => () => loads.read(key), [key, loads]);
  const subscribe = useMemo(() => (changed: () => void) => loads.watch(key, changed), [key, loads]);
  return useSyncExternalStore(subscribe, read);
}
