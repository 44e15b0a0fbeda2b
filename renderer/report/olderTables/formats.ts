/*
 * Turns the number format of a field into the shorter one that cells carry. `cellFormat` renames
 * the settings and drops those that say nothing, and `warnedFormat` lays a warning's settings over
 * the field's before it takes the same way.
 */
import { numberStyle } from '../../charts/core/data/format/format';
import type { CellNumberFormat } from '../../contracts/sheet';
import type { Json } from '../../contracts/widget';
import { recordOf } from '../../kernel/records';
import type { TableField } from './contracts';

/**
 * Digits in a group to the cell's code: groups of three give 1, groups of four give 2.
 */
const GROUPS = { 0: undefined, 3: 1, 4: 2 } as const;

/** The format of a number field as cells have it, whose readers go on with the number behind it. */
export function cellFormat(format: TableField['format']): CellNumberFormat | undefined {
  if (!format) return undefined;
  const { scale, decimal, group } = numberStyle(format) ?? {};
  const { type, value } = recordOf(format.replaceNull);
  // A zero scale, decimal or minus becomes undefined here, so it leaves no entry below.
  const own: CellNumberFormat = {
    multiplying: scale || undefined,
    decimal: decimal || undefined,
    quantile: group && GROUPS[group],
    minus: Number(format.minus) || undefined,
    removePreText: format.removePrefix as string | undefined,
    removeNextText: format.removeSuffix as string | undefined,
    addPreText: (format.addPrefix ?? format.prefix) as string | undefined,
    addNextText: (format.addSuffix ?? format.suffix) as string | undefined,
    replaceNullText: type ? { type: Number(type), value: String(value ?? '') } : undefined,
  };
  const given = Object.entries(own).filter(([, setting]) => setting !== undefined && setting !== '');
  return given.length > 0 ? Object.fromEntries(given) : undefined;
}

/** The same with what a warning says of the number. */
export function warnedFormat(format: TableField['format'], writing: Json): CellNumberFormat | undefined {
  const { decimal, multiplier, scale, quantile, thousandSeparator, prefix, suffix, emptyReplace } = writing;
  const own = {
    decimal,
    multiplying: multiplier ?? scale,
    quantile,
    thousandSeparator,
    addPrefix: prefix,
    addSuffix: suffix,
    replaceNull: emptyReplace && { type: 1, value: emptyReplace },
  };
  // Zero is dropped as well, so a warning with decimal 0 leaves the field's own 2 in force.
  const given = Object.entries(own).filter(([, setting]) => setting !== undefined && setting !== '' && setting !== 0);
  // Spread last, the warning wins; its `addPrefix` also goes before a plain `prefix`.
  return cellFormat({ ...format, ...Object.fromEntries(given) });
}
