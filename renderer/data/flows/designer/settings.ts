/*
 * Translates between a flow record and the values of the settings form. `settingsForm` turns
 * durations into minutes and summary fields into references; `settingsRecord` goes the other way
 * and needs the earlier record too, to keep what the form doesn't show.
 */
import type { FlowRecord, SummaryField } from '../../../contracts/flow';
import type { Json } from '../../../contracts/widget';
import { referenceText, soleReference } from '../../../kernel/references/text';

/** The fields by which runs can be found: two texts and two dates. */
export const INDEX_FIELDS = ['index_str1', 'index_str2', 'index_datetime1', 'index_datetime2'] as const;

export interface SettingsForm {
  label: string;
  delay?: number | null;
  max_delay?: number | null;
  max_retries?: number | null;
  default_show_dag: string;
  /** By the index field: its name, and a reference to the value of a step. */
  summary: Json;
}

const DURATION = /^P(?:([\d.]+)D)?(?:T(?:([\d.]+)H)?(?:([\d.]+)M)?(?:([\d.]+)S)?)?$/;

/** "PT5M" are five minutes, "PT1H" sixty, "PT30S" half a one. */
function minutesOf(duration: unknown): number | undefined {
  const [, days = 0, hours = 0, minutes = 0, seconds = 0] = DURATION.exec(String(duration)) ?? [];
  // "P1DT2H" gives 1440 + 120 = 1560. A text that doesn't match and a duration of zero both end as
  // undefined, an empty input.
  return Number(days) * 1440 + Number(hours) * 60 + Number(minutes) + Number(seconds) / 60 || undefined;
}

/** As it was stored, while nobody has changed it. */
function durationOf(minutes: number | null | undefined, stored: string | undefined): string | undefined {
  // A stored "PT1H" shows as 60 and goes back as "PT1H", not as "PT60M".
  if ((minutes ?? undefined) === minutesOf(stored)) return stored;
  if (!minutes) return undefined;
  // 90 becomes "PT90M" and 1.5 becomes "PT90S", so that no fraction is written.
  return Number.isInteger(minutes) ? `PT${minutes}M` : `PT${Math.round(minutes * 60)}S`;
}

export function settingsForm({ id, label, summary, retry_policy: policy }: FlowRecord): SettingsForm {
  const shown = summary?.default_show_dag;
  return {
    label,
    delay: minutesOf(policy?.delay),
    max_delay: minutesOf(policy?.max_delay),
    max_retries: policy?.max_retries,
    default_show_dag: typeof shown === 'string' && shown ? shown : String(id),
    summary: Object.fromEntries(
      (summary?.summary_fields ?? []).map(({ index_field, label: name, node_id, rule, key }) => {
        // Without a `rule` the path comes from the key: "7_body.id" of step 7 gives "body.id".
        const path = rule ?? key?.replace(`${node_id}_`, '');
        return [index_field, { label: name, value: referenceText(path ? `${node_id}.${path}` : String(node_id)) }];
      }),
    ),
  };
}

/** A field without a value of a step is no field. */
function summaryFields(summary: Json): SummaryField[] {
  return INDEX_FIELDS.flatMap((index_field) => {
    const { label, value } = (summary[index_field] ?? {}) as { label?: string; value?: string };
    const path = soleReference(value);
    // "12.data.name" splits into step 12 and rule "data.name"; a bare "12" refers to the whole
    // step and leaves the rule empty.
    const [, node_id, rule = ''] = /^(\d+)\.?(.*)$/.exec(path ?? '') ?? [];
    if (!node_id) return [];
    // An empty name falls back to the rule.
    return [{ index_field, node_id: Number(node_id), label: label?.trim() || rule, key: `${node_id}_${rule}`, rule }];
  });
}

export function settingsRecord(
  { label, delay, max_delay, max_retries, default_show_dag, summary }: SettingsForm,
  { retry_policy: policy, summary: shown }: Pick<FlowRecord, 'retry_policy' | 'summary'>,
) {
  const isOurs = ({ index_field }: SummaryField) => INDEX_FIELDS.some((known) => known === index_field);
  // Fields under other index names have no place in the form; they are carried over unchanged,
  // behind the edited ones.
  const others = (shown?.summary_fields ?? []).filter((field) => !isOurs(field));
  return {
    label: label.trim(),
    retry_policy: {
      ...policy,
      delay: durationOf(delay, policy?.delay),
      max_delay: durationOf(max_delay, policy?.max_delay),
      max_retries: max_retries ?? undefined,
    },
    summary: { ...shown, default_show_dag, summary_fields: [...summaryFields(summary), ...others] },
  };
}
