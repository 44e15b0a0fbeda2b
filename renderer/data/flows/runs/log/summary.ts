/*
 * Turns the summary settings of a flow into filters for the list of runs, and the values kept for
 * one run into labelled texts. Both go by the flow's `summary_fields`: the filters find a field by
 * its `index_field`, the texts find a value by step and rule.
 */
import type { FlowRecord } from '../../../../contracts/flow';
import type { Json } from '../../../../contracts/widget';
import type { Say } from '../../../../locales/texts';
import type { QueryCondition } from '../../../../shell/ui/list/queryCondition';
import { daysFilter } from '../runs';

type Summary = NonNullable<FlowRecord['summary']>;

/**
 * The keys are sent as filter names, and their order is that of the filters.
 */
const INDEX_LABELS = {
  index_str1: 'columns.laiyuandanjuzhujian',
  index_str2: 'columns.mubiaodanjuzhujian',
  index_datetime1: 'columns.laiyuandanjuriqi',
  index_datetime2: 'columns.mubiaodanjuriqi',
} as const;

/** The filters for what a flow keeps of each of its runs. */
export function indexConditions(summary: Summary | undefined, t: Say<['pages/logAll', 'common']>): QueryCondition[] {
  const { default_show_dag: view, summary_fields: fields } = summary ?? {};
  if (!view) return [];
  return Object.entries(INDEX_LABELS).flatMap(([key, text]) => {
    const field = fields?.find(({ index_field }) => index_field === key);
    // With `true` all four filters are offered. With a particular view, those stay whose field is
    // tied to a step.
    if (view !== true && !field?.node_id) return [];
    const label = field?.label || t(text);
    // Texts get a plain filter, dates a range of days.
    if (key.startsWith('index_str')) return [{ key, label }];
    return [{ ...daysFilter(key), label }];
  });
}

/** "7_name_idx_0" is a value of "7_name". */
const withoutPlace = (key: string) => key.replace(/_idx_(?!.*_idx_).*$/, '');

/** The summary of one run under the names that its flow has for the values. */
export function summaryDetails(values: Json | undefined, fields: Summary['summary_fields']) {
  // "7_name_idx_0" is stored as "7_name", so that a field finds it without knowing the place.
  const known = Object.fromEntries(Object.entries(values ?? {}).map(([key, value]) => [withoutPlace(key), value]));
  return (fields ?? []).map(({ key, node_id, rule, label, index_field }) => {
    // A field without a key is found by its parts: step 7 and rule "name" give "7_name".
    const value = known[key ? withoutPlace(key) : `${node_id}_${rule}`];
    // Null and undefined become empty, while 0 and false stay visible as text.
    const text = typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value ?? '');
    return { key: index_field, label, value: text };
  });
}
