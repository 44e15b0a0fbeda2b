import type { ColumnEntry, ConditionParam, RowPermissionRule, SheetRights } from '../../renderer/contracts/grants';
import type { Id } from '../../renderer/contracts/widget';
import type { Account } from '../data/company';
import type { Select } from './Database';
import { quoted, whereText } from './where';

export interface MaskingRule {
  algorithm: 0 | 1;
  keep_prefix: number;
  keep_suffix: number;
  replace_char: string;
  replace_value: string;
}

export interface SheetLimits extends SheetRights {
  /** Of a form, the records that are open to the reader, where these aren't all. */
  records?: readonly number[];
}

/** Who may see what of a sheet: the store asks at every read. */
export interface ReadRights {
  sheetRights(sheet: Id, reader: Account): SheetLimits;
  /** What conditions on the reader compare with. */
  attributesOf(reader: Account): Record<string, string>;
  maskingRule(id: Id): MaskingRule | undefined;
}

/** For a store whose sheets are open to all. */
export const openToAll: ReadRights = {
  sheetRights: () => ({ rows: null, columns: null }),
  attributesOf: () => ({}),
  maskingRule: () => undefined,
};

/** The rows that any of the rules shows, as a WHERE text over the stored columns. */
export function shownRows(
  rules: readonly RowPermissionRule[],
  columns: readonly string[],
  attributes: Record<string, string>,
  now: Date,
): Select {
  const texts = rules.map((rule) => {
    const groups = [rule, ...(rule.children ?? [])].map((group) => ({
      ...group,
      params: group.params.map((condition) => fixed(condition, columns, attributes)),
    }));
    return whereText(groups, now);
  });
  return { sql: `(${texts.map(({ sql }) => sql).join(' or ')})`, values: texts.flatMap(({ values }) => values) };
}

/** A condition on a column that is gone, or on an attribute that the reader lacks, holds for no row. */
function fixed(condition: ConditionParam, columns: readonly string[], attributes: Record<string, string>) {
  const own = condition.value_type === 2 ? attributes[String(condition.value)] : condition.value;
  const isKnown = columns.includes(condition.column) && own !== undefined;
  return isKnown ? { ...condition, value: own } : { ...condition, type: -1 };
}

/** How a reader sees a column that isn't open to him. */
export type Mask = 'masked' | 'hidden';

export function maskOf(column: string, entries: readonly ColumnEntry[] | null): Mask | undefined {
  if (!entries) return undefined;
  const entry = entries.find(({ o_name }) => o_name === column);
  if (!entry) return 'hidden';
  return entry.masking_rule === null ? undefined : 'masked';
}

/** No text of people has it. */
const MARK = `char(${0x10fffd})`;

/**
 * A masked value without its mark. Steps get masked values with a mark behind them, which tells 王* from another 王*, and
 * nothing else about either.
 */
export const unmarked = (value: string): string =>
  `case when instr(${value}, ${MARK}) then nullif(substr(${value}, 1, instr(${value}, ${MARK}) - 1), '') else ${value} end`;

/** A column's value as a reader gets it: as it is, masked, or none. */
export function shownValue(
  column: string,
  entries: readonly ColumnEntry[] | null,
  { maskingRule }: ReadRights,
  isMarked = false,
): Select {
  const value = quoted(column);
  const mask = maskOf(column, entries);
  if (!mask) return { sql: value, values: [] };
  const rule = entries?.find(({ o_name }) => o_name === column)?.masking_rule;
  const shown =
    mask === 'hidden'
      ? { sql: 'null', values: [] }
      : maskedValue(isMarked ? unmarked(value) : value, maskingRule(rule as Id));
  return isMarked ? { ...shown, sql: `coalesce(${shown.sql}, '') || mark(${value})` } : shown;
}

/** One that is not longer than what the rule keeps is replaced as a whole, and so is each whose rule is gone. */
function maskedValue(found: string, rule: MaskingRule | undefined): Select {
  const value = `cast(${found} as text)`;
  if (!rule || rule.algorithm === 1) {
    return { sql: `case when ${value} is not null then ? end`, values: [rule?.replace_value || '*'] };
  }
  const [before, after] = [Math.trunc(rule.keep_prefix) || 0, Math.trunc(rule.keep_suffix) || 0];
  const stars = (length: string) => `replace(hex(zeroblob(${length})), '00', ?)`;
  const star = rule.replace_char || '*';
  return {
    sql: `case when length(${value}) > ${before + after}
      then substr(${value}, 1, ${before}) || ${stars(`length(${value}) - ${before + after}`)} || substr(${value}, length(${value}) + 1 - ${after})
      else ${stars(`length(${value})`)} end`,
    values: [star, star],
  };
}
