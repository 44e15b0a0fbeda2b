import { type PlainRecord, recordOf, recordsIn } from '../../kernel/records';
import type { TableBinding, TableDefinition, TableKind, TotalLook } from './contracts';

const GRAND_TOTALS = ['总合计行', '总合计列'];

const totalSetting = ({ column, ...look }: TotalLook): PlainRecord => ({
  TotalName: GRAND_TOTALS.includes(column) ? '总计' : '小计',
  TotalSelection: column,
  ...look,
});

/** The settings of a dashboard's table that say the same as the definition, which stays as it is. */
export function toSettings(kind: TableKind, { basic = {}, total, ...others }: TableDefinition): PlainRecord {
  const { customWidth, numberColumns, ...ownBasic } = basic;
  const rows = recordsIn(total?.row).map((look) => totalSetting(look as TotalLook));
  const columns = recordsIn(total?.col).map((look) => totalSetting(look as TotalLook));
  return {
    ...others,
    basic: {
      ...ownBasic,
      showNumberColumns: Boolean(numberColumns),
      ...(customWidth && { widthType: 3, customWidth: recordsIn(customWidth).map((rule) => ({ ...rule, value: 1 })) }),
    },
    total: {
      ...(kind === 3 ? { totalEventRow: rows, totalEventCol: columns } : { totalEvent: [...rows, ...columns] }),
      aggregate: Object.entries(recordOf(total?.aggs)).map(([uuid, aggregate]) => ({ uuid, aggregate })),
    },
  };
}

const ACROSS = 2;

/** The fields as tables bind them. Without a word about it, the last dimension of a cross table goes across. */
export function bindFields(kind: TableKind, { indexs = [], columns = [] }: Partial<TableBinding>): TableBinding {
  const known = (field: TableBinding['indexs'][number]) => {
    const bar = recordOf(field.processbar);
    return { ...field, ...(field.processbar ? { processbar: { ...bar, open: true } } : {}) };
  };
  const hasAxis = indexs.some(({ axis }) => Number(axis) === ACROSS);
  const dimensions = indexs.map((field, place) =>
    kind === 3 && !hasAxis && indexs.length > 1 && place === indexs.length - 1
      ? { ...known(field), axis: ACROSS }
      : known(field),
  );
  return { indexs: dimensions, columns: columns.map(known) };
}
