import { FieldType } from '../../contracts/widget';
import { CompareType, type OrderCode, StrFilterType, type TextCode } from '../../kernel/conditions';
import type texts from '../../locales/zh/chartshow.json';

type TextKey = keyof typeof texts;
/** Turns the key of a text into the text, in the reader's language. */
export type Translate = (key: TextKey) => string;

export interface Named<Value> {
  name: string;
  value: Value;
}

/** Without those by the order of texts, which only query panels ask for. */
export type OfferedText = Exclude<TextCode, 21 | 22 | 23 | 24>;

/** The conditions on numbers and dates, and those on texts, in the order of their codes, with the keys of their names. */
const ORDERED: Readonly<Record<OrderCode, TextKey>> = {
  [CompareType.Equal]: 'dengyu',
  [CompareType.NoEqual]: 'budengyu',
  [CompareType.GreaterThan]: 'dayu',
  [CompareType.GreaterEqual]: 'dayudengyu',
  [CompareType.LessThan]: 'xiaoyu',
  [CompareType.LessEqual]: 'xiaoyudengyu',
  [CompareType.Null]: 'weikong',
  [CompareType.NoNull]: 'buweikong',
};
const TEXTS: Readonly<Record<OfferedText, TextKey>> = {
  [StrFilterType.Match]: 'dengyu',
  [StrFilterType.Contain]: 'baohan',
  [StrFilterType.Null]: 'weikong',
  [StrFilterType.StartWith]: 'kaitoushi',
  [StrFilterType.EndWith]: 'jieweishi',
  [StrFilterType.NoMatch]: 'budengyu',
  [StrFilterType.NoContain]: 'bubaohan',
  [StrFilterType.NoNull]: 'buweikong',
  [StrFilterType.NoStartWith]: 'kaitoubushi',
  [StrFilterType.NoEndWith]: 'jieweibushi',
};

export const operatorsOf = (type: FieldType, t: Translate): Named<number>[] =>
  Object.entries(type === FieldType.text ? TEXTS : ORDERED).map(([code, key]) => ({
    name: t(key),
    value: Number(code),
  }));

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
