import { FieldType } from '../../contracts/widget';
import { CompareType, StrFilterType } from '../../kernel/conditions';

/** Turns the key of a text into the text, in the reader's language. */
export type Translate = (key: string) => string;

export interface Named<Value> {
  name: string;
  value: Value;
}

/** The conditions on numbers and dates, and those on texts, with the keys of their names. */
const ORDERED: readonly [number, string][] = [
  [CompareType.Equal, 'dengyu'],
  [CompareType.NoEqual, 'budengyu'],
  [CompareType.GreaterThan, 'dayu'],
  [CompareType.GreaterEqual, 'dayudengyu'],
  [CompareType.LessThan, 'xiaoyu'],
  [CompareType.LessEqual, 'xiaoyudengyu'],
  [CompareType.Null, 'weikong'],
  [CompareType.NoNull, 'buweikong'],
];
const TEXTS: readonly [number, string][] = [
  [StrFilterType.Match, 'dengyu'],
  [StrFilterType.Contain, 'baohan'],
  [StrFilterType.Null, 'weikong'],
  [StrFilterType.StartWith, 'kaitoushi'],
  [StrFilterType.EndWith, 'jieweishi'],
  [StrFilterType.NoMatch, 'budengyu'],
  [StrFilterType.NoContain, 'bubaohan'],
  [StrFilterType.NoNull, 'buweikong'],
  [StrFilterType.NoStartWith, 'kaitoubushi'],
  [StrFilterType.NoEndWith, 'jieweibushi'],
];

export const operatorsOf = (type: FieldType, t: Translate): Named<number>[] =>
  (type === FieldType.text ? TEXTS : ORDERED).map(([value, key]) => ({ name: t(key), value }));

export const kindsOf = (t: Translate): Named<FieldType>[] => [
  { name: t('riqi'), value: FieldType.date },
  { name: t('shuzi'), value: FieldType.number },
  { name: t('wenben'), value: FieldType.text },
];

/** Whether a condition compares with something. The others only ask whether there is a value. */
export function needsOperand(type: FieldType, code: number): boolean {
  const alone: readonly number[] =
    type === FieldType.text ? [StrFilterType.Null, StrFilterType.NoNull] : [CompareType.Null, CompareType.NoNull];
  return !alone.includes(code);
}
