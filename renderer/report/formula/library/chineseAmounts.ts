/*
 * Writes numbers in Chinese numerals: NUMBERSTRING the whole part of a number in one of three
 * styles, MONEYSTRING an amount in 元, 角 and 分. Both hand their digits as text to inWords, which
 * works on groups of four. Through ofValues lists are computed value by value, and a thrown error
 * becomes the result.
 */
import { plainText } from '../../../kernel/numbers';
import { errors, isEmpty, type Value } from '../values';
import { ofValues } from './adapter';

interface Numerals {
  digits: string;
  /** Of the places in a group of four digits, from the lowest. */
  places: readonly string[];
}

const ORDINARY: Numerals = { digits: '零一二三四五六七八九', places: ['', '十', '百', '千'] };
const CAPITAL: Numerals = { digits: '零壹贰叁肆伍陆柒捌玖', places: ['', '拾', '佰', '仟'] };
/** Of the groups of four digits, from the lowest. */
const GROUPS = ['', '万', '亿', '兆'];

/** Groups of four digits, the lowest first. */
function groupsOf(digits: string): string[] {
  const groups: string[] = [];
  // Cuts from the end, so only the highest group can be short: 1234567 gives 4567 and 123.
  for (let end = digits.length; end > 0; end -= 4) groups.push(digits.slice(Math.max(0, end - 4), end));
  return groups;
}

/** A whole number in words, with one 零 for each gap between digits: 1205 is 一千二百零五, and 10001 一万零一. */
function inWords(digits: string, numerals: Numerals): string {
  const groups = groupsOf(digits).map((group, place) => {
    const written = [...group.padStart(4, '0')]
      .map((digit, index) => numerals.digits[Number(digit)]! + (digit === '0' ? '' : numerals.places[3 - index]))
      .join('')
      .replace(/零+$/, '');
    // A group of zeros stays empty and must not get its 万 or 亿.
    return written && written + (GROUPS[place] ?? '');
  });
  // An empty group becomes 零 only if a lower one has digits: 100000001 is 一亿零一, but 10000 just 一万.
  // Runs of 零 shrink to one, and the one from padding the highest group goes.
  return groups
    .map((group, place) => (group === '' && groups.slice(0, place).some(Boolean) ? '零' : group))
    .reverse()
    .join('')
    .replace(/零+/g, '零')
    .replace(/^零/, '');
}

function numberString(value: Value, type: Value): Value {
  const [digits] = /^\s*[+-]?\d+/.exec(typeof value === 'number' ? plainText(value) : String(value ?? '')) ?? [];
  const numerals = { 1: ORDINARY, 2: CAPITAL }[Number(type)];
  // Style 3 goes digit by digit and keeps zeros in front: "007" is 〇〇七.
  if (Number(type) === 3)
    return (digits ?? '').trim().replace(/\d/g, (digit) => '〇一二三四五六七八九'[Number(digit)]!);
  if (digits !== undefined && Number(digits) === 0) return '零';
  if (!digits || !numerals || Number(digits) < 0) return '';
  // Ten alone is 十 or 拾, without the one that inWords would put before it.
  if (Number(digits) === 10) return numerals.places[1]!;
  return inWords(digits.trim().replace(/^\+?0*/, ''), numerals);
}

const MAX_DIGITS = 16;

interface Amount {
  isNegative: boolean;
  yuan: string;
  jiao: number;
  fen: number;
}

const AMOUNT = /^([+-]?)(\d+)(?:\.(\d*))?(?:e([+-]?\d+))?$/i;

/** Reads an amount by its digits, so that none of 16 is lost, and rounds it to the fen. */
function parseAmount(value: Value): Amount {
  const given = typeof value === 'string' || typeof value === 'number' ? AMOUNT.exec(String(value).trim()) : null;
  if (!given) throw errors.value;
  const [, sign, whole = '', fraction = '', exponent = '0'] = given;
  const integer = whole.replace(/^0+(?=\d)/, '');
  // The place of the decimal point within the digits: 2 for 12.345, and 4 for 1.5e3, whose digits
  // 15 are filled up with zeros below. Limiting it also bounds that filling.
  const point = integer.length + Number(exponent);
  if (!Number.isSafeInteger(Number(exponent)) || point > MAX_DIGITS) throw errors.num;
  const digits = integer + fraction;
  // The digit behind the fen rounds.
  const end = point + 2;
  const isUp = end >= 0 && Number(digits[end] ?? 0) >= 5;
  // For 12.345 the digits 1234 are rounded up to 1235, so 12 yuan, 3 jiao and 5 fen. BigInt keeps
  // all 18 digits exact, and the padding leaves at least one digit for the yuan.
  const fen = (BigInt(digits.slice(0, Math.max(0, end)).padEnd(end, '0') || 0) + (isUp ? 1n : 0n))
    .toString()
    .padStart(3, '0');
  const yuan = fen.slice(0, -2);
  // Rounding up can add a digit, as sixteen nines with .995 do.
  if (yuan.length > MAX_DIGITS) throw errors.num;
  return { isNegative: sign === '-' && Number(fen) !== 0, yuan, jiao: Number(fen.at(-2)), fen: Number(fen.at(-1)) };
}

function moneyString(value: Value): string {
  if (isEmpty(value) || (typeof value === 'string' && value.trim() === '')) return '零元整';
  const { isNegative, yuan, jiao, fen } = parseAmount(value);
  const hasYuan = Number(yuan) !== 0;
  if (!hasYuan && jiao === 0 && fen === 0) return '零元整';
  // 1005.06 is 壹仟零伍元零陆分, with 零 for the missing jiao, and 0.5 is 伍角整.
  return [
    isNegative && '负',
    hasYuan && `${inWords(yuan, CAPITAL)}元`,
    jiao !== 0 && `${CAPITAL.digits[jiao]}角`,
    fen !== 0 && hasYuan && jiao === 0 && '零',
    fen === 0 ? '整' : `${CAPITAL.digits[fen]}分`,
  ]
    .filter(Boolean)
    .join('');
}

export const chineseAmounts = ofValues({ NUMBERSTRING: numberString, MONEYSTRING: moneyString });
