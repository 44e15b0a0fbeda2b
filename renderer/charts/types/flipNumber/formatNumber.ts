import type { FlipSettings } from './settings';

type Digits = {
  number: Pick<FlipSettings['number'], 'integerDigits'>;
  separator: Pick<FlipSettings['separator'], 'decimals' | 'thousandSeparator'>;
};

/** The most decimals that a number can have, and more digits than anybody reads. */
const MOST_DIGITS = 100;

const countOf = (setting: unknown) => Math.min(Math.max(0, Math.trunc(Number(setting)) || 0), MOST_DIGITS);

/** A number as a counter shows it, with as many digits as its author wants or more: none of its own is left out. */
export function formatNumber(value: number, { number, separator }: Digits): string {
  const decimals = countOf(separator.decimals);
  const text = (decimals === 0 ? Math.round(value) : value).toLocaleString('en', {
    useGrouping: false,
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
  });
  const [, sign = '', digits = '', fraction = ''] = /^(-?)(\d+)(.*)$/.exec(text) ?? [];
  const shown = digits.padStart(countOf(number.integerDigits), '0');
  const grouped = separator.thousandSeparator ? shown.replace(/\B(?=(\d{3})+$)/g, ',') : shown;
  const isZero = !/[1-9]/.test(digits + fraction);
  return (isZero ? '' : sign) + grouped + fraction;
}
