/** Labels that agents write as the text of a function. Nobody runs it: it is computed as the formulas of forms are. */
import { chartshow } from '../../charts/core/base/chartshow';
import { LETTERS } from '../../kernel/numberFormat';
import { isGiven, isRecord } from '../../kernel/records';
import { compileLabel, type Names } from '../../kernel/script/compile';
import { CHINESE_UNITS } from '../chineseUnits';

type Formatter = (payload: unknown, place?: unknown) => unknown;

/** "function…", "async…", or an arrow with its arguments. */
export const isFunctionText = (text: unknown): text is string =>
  typeof text === 'string' && /^\s*(?:function\b|async\b|(?:\([^)]*\)|[\w$]+)\s*=>)/.test(text);

/** The value of whatever the chart library hands to a formatter: of a point with several numbers the last one. */
export function getFormatterInputValue(payload: unknown): unknown {
  const value = isRecord(payload) && 'value' in payload ? payload.value : payload;
  if (!Array.isArray(value)) return value;
  const isNumber = (entry: unknown) => entry !== null && entry !== '' && Number.isFinite(Number(entry));
  return value.findLast(isNumber) ?? value;
}

/** There may be thousands of labels. So each has few steps, and none has a loop or another function inside. */
const MOST_STEPS = 100;
const LONGEST = 2000;
const MAY_REPEAT = /\b(?:for|while)\b|(?:=>|\bfunction\b).*(?:=>|\bfunction\b)/s;

const { abs, ceil, floor, max, min, round } = Math;
const KNOWN: Names = { Number: (value: unknown) => Number(value), Math: { abs, ceil, floor, max, min, round } };

/** The unit that a label lacks which is nothing but its value, divided by this number. */
function missingUnit(label: string, value: number, divisor: number): string {
  const decimals = /^-?[\d,]+(?:\.(\d+))?$/.exec(label);
  if (!decimals || value === 0) return '';
  const difference = abs(Number(label.replaceAll(',', '')) - value / divisor);
  if (difference > 0.51 * 10 ** -(decimals[1]?.length ?? 0)) return '';
  const letter = chartshow.getLang() === 'en' && LETTERS.find(({ size }) => size === divisor)?.text;
  return letter || (Object.keys(CHINESE_UNITS).find((unit) => CHINESE_UNITS[unit] === divisor) ?? '');
}

/** Nothing where a text does more than to write a label, or asks for what isn't known here. */
export function buildNumberFormatter(code: string): Formatter | undefined {
  if (code.length > LONGEST || MAY_REPEAT.test(code)) return undefined;
  const text = code.replace(/\bvar\b/g, 'let');
  const asksForPoint = /\.\s*(?:value|name|seriesName|percent|data)\b/.test(text);
  const asksForList = /\bvalue\s*\[/.test(text);
  const divisor = Number(/\/\s*([\d.]+(?:e\d+)?)/i.exec(text)?.[1]);
  try {
    const compute = compileLabel(`(${text})(point, place)`);
    const write = (payload: unknown, place: unknown) => {
      const value = getFormatterInputValue(payload);
      if (!isGiven(value) || !Number.isFinite(Number(value))) return value;
      const own = asksForList && isRecord(payload) ? payload.value : value;
      const point = asksForPoint ? { ...(isRecord(payload) && payload), value: own } : own;
      const label = String(compute({ ...KNOWN, point, place }, MOST_STEPS) ?? '');
      if (/NaN|Infinity/.test(label)) throw new Error(`"${label}" is no label`);
      return label + missingUnit(label, Number(value), divisor);
    };
    write({ name: '', seriesName: '', percent: 1, value: 1 }, 0);
    return (payload, place) => {
      try {
        return write(payload, place);
      } catch {
        return getFormatterInputValue(payload);
      }
    };
  } catch {
    return undefined;
  }
}
