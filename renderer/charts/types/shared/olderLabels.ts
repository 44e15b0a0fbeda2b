import { isGiven, isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import type { LabelOption } from '../../../platform/drawing';
import type { Extensions } from '../../contracts';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';

const KEYS = ['position', 'align', 'distance', 'rotate', 'fontFamily', 'fontSize', 'fontWeight', 'fontStyle', 'color'];

/** A label as older records keep it: what belongs to a switch may stand in the place of the switch. */
export function labelOfSetting({ show, ...settings }: PlainRecord): LabelOption {
  const own: PlainRecord = { ...(isRecord(show) && show), ...settings };
  const given = KEYS.filter((key) => isGiven(own[key])).map((key) => [key, own[key]]);
  const { color, ...label }: PlainRecord = { ...recordOf(own.textStyle), ...Object.fromEntries(given) };
  return {
    ...label,
    ...(isGiven(color) && { color: resolveColor(color, undefined, themeManager.tokens.textColorPrimary) }),
    ...(isGiven(show) && { show: Boolean(show) }),
  };
}

/** The label of all series in older records: the record itself, or one in it. */
export function oldLabelOf(seriesLabels: Extensions['seriesLabels']): LabelOption {
  const label = isRecord(seriesLabels?.label) ? seriesLabels.label : recordOf(seriesLabels);
  return labelOfSetting(isRecord(label.normal) ? label.normal : label);
}
