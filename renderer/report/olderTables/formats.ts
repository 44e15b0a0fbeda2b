import { numberStyle } from '../../charts/core/data/format/format';
import type { CellNumberFormat } from '../../contracts/sheet';
import { recordOf } from '../../kernel/records';
import type { TableField } from './contracts';

const GROUPS = { 0: undefined, 3: 1, 4: 2 } as const;

/** The format of a number field as cells have it, whose readers go on with the number behind it. */
export function cellFormat(format: TableField['format']): CellNumberFormat | undefined {
  if (!format) return undefined;
  const { scale, decimal, group } = numberStyle(format) ?? {};
  const { type, value } = recordOf(format.replaceNull);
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
