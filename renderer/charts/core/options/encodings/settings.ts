import { isRecord, listOf, mergeRecords, recordOf, withoutNulls } from '../../../../kernel/records';
import type { EncodedField } from './fields';

interface Channel {
  fields: EncodedField[];
}

export interface ColourSettings extends Channel {
  /** "continuous" and "steps" colour by value also what is no measure. */
  mode: string;
  palette: string;
  minColor: string;
  maxColor: string;
  steps: number;
}

export interface SizeSettings extends Channel {
  min: number;
  max: number;
  /** "sqrt", "log", or evenly. */
  scale: string;
}

export interface LabelSettings extends Channel {
  show: boolean;
  template: string;
  position: string;
  allowOverlap: boolean;
  autoAdjust: boolean;
  rotation: number;
}

export interface TooltipSettings extends Channel {
  show: boolean;
  trigger: string;
  /** One tooltip for all series of a category. */
  shared: boolean;
  template: string;
  background: string;
}

/** What an ad-hoc analysis binds to the look of its marks. */
export interface VisualEncodings {
  version: 1;
  color: ColourSettings;
  size: SizeSettings;
  label: LabelSettings;
  tooltip: TooltipSettings;
  detail: Channel;
}

export const CHANNELS = ['color', 'size', 'label', 'tooltip', 'detail'] as const;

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
export function readEncodings(record: unknown): VisualEncodings | undefined {
  if (!isRecord(record) || record.version !== 1) return undefined;
  const saved = CHANNELS.map((channel) => [channel, withoutNulls(recordOf(record[channel]))]);
  const encodings = mergeRecords(DEFAULTS, Object.fromEntries(saved));
  for (const channel of CHANNELS) {
    encodings[channel].fields = listOf(encodings[channel].fields).filter(isRecord);
  }
  return encodings;
}
