import type { DataBlock, VisualEncodings } from '../../../../contracts/widget';
import { isRecord, listOf, mergeRecords, recordOf, withoutNulls } from '../../../../kernel/records';
import type { FormulaColumns } from '../../data/weightedMean';

export const CHANNELS = ['color', 'size', 'label', 'tooltip', 'detail'] as const;

/** What is known of the rows behind the marks. By it the measures of labels and colours say what the marks say. */
export interface RowsBehind {
  /** They are groups, which hold the bound measures as they are shown. */
  grouped?: boolean;
  /** The formulas of calculated columns, whose means are weighted. */
  formulas?: FormulaColumns;
  /** Columns that the reader may not see. */
  masked?: DataBlock['masked_columns'];
}

export interface ReadEncodings extends VisualEncodings {
  behind?: RowsBehind;
}

const DEFAULTS: VisualEncodings = {
  version: 1,
  color: { fields: [], mode: 'auto', palette: 'default', minColor: '#e6f4ff', maxColor: '#0958d9', steps: 5 },
  size: { fields: [], min: 8, max: 40, scale: 'sqrt' },
  label: {
    fields: [],
    show: true,
    template: '',
    position: 'top',
    allowOverlap: false,
    autoAdjust: true,
    rotation: 0,
  },
  tooltip: { fields: [], show: true, trigger: 'item', shared: false, template: '', background: '#ffffff' },
  detail: { fields: [] },
};

/** A record with all its settings; nothing for one of another version. */
export function readEncodings(record: unknown): ReadEncodings | undefined {
  if (!isRecord(record) || record.version !== 1) return undefined;
  const saved = CHANNELS.map((channel) => [channel, withoutNulls(recordOf(record[channel]))]);
  const encodings = mergeRecords(DEFAULTS, Object.fromEntries(saved));
  for (const channel of CHANNELS) {
    const fields: unknown[] = listOf(encodings[channel].fields);
    // Some stand there by their names alone.
    const named = fields.map((field) => (typeof field === 'string' && field ? { field, name: field } : field));
    encodings[channel].fields = named.filter(isRecord) as VisualEncodings['color']['fields'];
  }
  return encodings;
}
