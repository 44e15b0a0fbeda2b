import { isMissing, isRecord, type PlainRecord } from '../../../kernel/records';
import type { StyleRecord } from '../../../widgets/base/styles';
import { cssLength } from '../../core/frame/cssValues';
import { resolveColorForDom } from '../../core/theme/domStyles';

/** A text of a display widget as its dashboard has it. */
export const themeText = (fontSize = 'var(--lm-chart-text-size-css, 20px)', color = '#091E40') => ({
  fontFamily: 'var(--lm-chart-text-family, sans-serif)',
  fontSize,
  fontWeight: 'normal',
  fontStyle: 'normal',
  textDecoration: 'none',
  color: `var(--lm-chart-text-color, var(--lm-text-color-primary, ${color}))`,
});

/** Settings without the empty ones, at any depth. Lists stay as they are. */
export function stripEmpty(settings: unknown): PlainRecord {
  if (!isRecord(settings)) return {};
  const entries = Object.entries(settings).map(([key, value]) => [key, isRecord(value) ? stripEmpty(value) : value]);
  return Object.fromEntries(
    entries.filter(([, value]) => !isMissing(value) && !(isRecord(value) && Object.keys(value).length === 0)),
  );
}

/** Of these, one takes an element out of its widget, and one sets all others. */
const REFUSED = ['position', 'cssText'];

/** Styles of an author for an element. What is empty, or left to the theme, is not in there. */
export function elementStyle(settings: unknown): StyleRecord {
  const entries = Object.entries(stripEmpty(settings)).map(([name, value]) => {
    if (isRecord(value)) return [name, resolveColorForDom(value)];
    return [name, name === 'fontSize' ? cssLength(value) : value];
  });
  return Object.fromEntries(
    entries.filter(
      ([name, value]) => !REFUSED.includes(String(name)) && value !== '' && ['string', 'number'].includes(typeof value),
    ),
  ) as StyleRecord;
}
