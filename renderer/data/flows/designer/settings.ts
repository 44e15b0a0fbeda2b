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

/** "PT5M" are five minutes. */
function minutesOf(duration: unknown): number | undefined {
  return typeof duration === 'string' ? Number(duration.replace(/PT|M/g, '')) || undefined : undefined;
}
const durationOf = (minutes: number | null | undefined) => (minutes ? `PT${minutes}M` : undefined);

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
    const [, node_id, rule = ''] = /^(\d+)\.?(.*)$/.exec(path ?? '') ?? [];
    if (!node_id) return [];
    return [{ index_field, node_id: Number(node_id), label: label?.trim() || rule, key: `${node_id}_${rule}`, rule }];
  });
}

export function settingsRecord({ label, delay, max_delay, max_retries, default_show_dag, summary }: SettingsForm) {
  return {
    label: label.trim(),
    retry_policy: { delay: durationOf(delay), max_delay: durationOf(max_delay), max_retries: max_retries ?? undefined },
    summary: { default_show_dag, summary_fields: summaryFields(summary) },
  };
}
