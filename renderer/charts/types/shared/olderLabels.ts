import { isGiven, isRecord, type PlainRecord } from '../../../kernel/records';
import type { LabelOption } from '../../../platform/drawing';
import type { Extensions } from '../../contracts';

const KEYS = ['position', 'align', 'distance', 'rotate'];

/** A label as older records keep it: what belongs to a switch may stand in the place of the switch. */
export function labelOfSetting({ show, ...settings }: PlainRecord): LabelOption {
  const own: PlainRecord = { ...(isRecord(show) && show), ...settings };
  const given = KEYS.filter((key) => isGiven(own[key])).map((key) => [key, own[key]]);
  return {
    ...(isRecord(own.textStyle) && own.textStyle),
    ...Object.fromEntries(given),
    ...(isGiven(show) && { show: Boolean(show) }),
  };
}

/** The label of all series in older records. */
export function oldLabelOf(seriesLabels: Extensions['seriesLabels']): LabelOption {
  const { label } = seriesLabels ?? {};
  return isRecord(label) ? labelOfSetting(isRecord(label.normal) ? label.normal : label) : {};
}
