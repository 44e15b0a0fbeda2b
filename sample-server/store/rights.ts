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

/** A column's value as a reader gets it: as it is, masked, or none. */
export function shownValue(
  column: string,
  entries: readonly ColumnEntry[] | null,
  { maskingRule }: ReadRights,
): Select {
  if (!entries) return { sql: quoted(column), values: [] };
  const entry = entries.find(({ o_name }) => o_name === column);
  if (!entry) return { sql: 'null', values: [] };
  return entry.masking_rule === null
    ? { sql: quoted(column), values: [] }
    : maskedValue(column, maskingRule(entry.masking_rule));
}

/** One that is not longer than what the rule keeps is replaced as a whole, and so is each whose rule is gone. */
function maskedValue(column: string, rule: MaskingRule | undefined): Select {
  const value = `cast(${quoted(column)} as text)`;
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
