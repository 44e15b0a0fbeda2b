import { uniqBy } from 'lodash';
import { normalizeShow } from '../../dashboard/records/headerTree';
import { cellAggType } from '../../kernel/aggregation';
import { isGiven, type PlainRecord, recordOf, recordsIn } from '../../kernel/records';
import type { TableBinding, TableDefinition, TableField, TableKind } from './contracts';

const ACROSS = 2;
const GRAND_TOTALS = ['总合计行', '总合计列'];

/** A table with rows alone has one grand total. */
const groupOf = (total: unknown) => (GRAND_TOTALS.includes(String(total)) ? GRAND_TOTALS[0] : total);

const withoutMissing = (record: PlainRecord) =>
  Object.fromEntries(Object.entries(record).filter(([, one]) => isGiven(one)));

/** A total with its look, which scripts write as they do that of the body. */
function totalSetting(total: PlainRecord, say: (text: string) => string): PlainRecord {
  const { column, fontColor, fontSize, fontName, fontBold, fontItalic, underline, align, bgcolor, ...others } = total;
  const textStyle = withoutMissing({
    color: fontColor,
    fontSize,
    fontFamily: fontName,
    fontWeight: fontBold && 'bold',
    fontStyle: fontItalic && 'italic',
    textDecoration: underline && 'underline',
    ...recordOf(others.textStyle),
  });
  return {
    TotalName: say(GRAND_TOTALS.includes(String(column)) ? '总计' : '小计'),
    ...withoutMissing({ backgroundColor: bgcolor, textAlign: align }),
    ...others,
    TotalSelection: column,
    textStyle,
  };
}

/** Headers of dashboards have the colour and the place of their text elsewhere. */
function headSetting({ fontColor, align, ...head }: PlainRecord): PlainRecord {
  const { textStyle } = head;
  return {
    ...withoutMissing({ textAlign: align }),
    ...head,
    textStyle: { ...withoutMissing({ color: fontColor }), ...recordOf(textStyle) },
  };
}

/** The totals of one side: the first for each of its dimensions, and one for all rows. Others have nothing to sum up. */
function totalsFor(list: unknown, dimensions: readonly TableField[]): PlainRecord[] {
  const isBound = (name: string) =>
    GRAND_TOTALS.includes(name) || dimensions.some(({ name: own, field, uuid }) => [own, field, uuid].includes(name));
  return uniqBy(
    recordsIn(list).filter(({ column }) => isBound(String(column))),
    ({ column }) => groupOf(column),
  );
}

/** The settings of a dashboard's table that say the same as the definition, which stays as it is. */
export function toSettings(
  kind: TableKind,
  definition: TableDefinition,
  { indexs }: TableBinding,
  say: (text: string) => string,
): PlainRecord {
  const { basic, total, head, ...others } = definition;
  const { customWidth, numberColumns, numberColumnsName, ...ownBasic } = recordOf(basic);
  const { row, col, aggs } = recordOf(total);
  const isAcross = ({ axis }: TableField) => Number(axis) === ACROSS;
  const totals = (list: unknown, dimensions: readonly TableField[]) =>
    totalsFor(list, dimensions).map((one) => totalSetting(one, say));
  const widths = recordsIn(customWidth);
  return {
    ...others,
    head: headSetting(recordOf(head)),
    basic: {
      ...ownBasic,
      showNumberColumns: Boolean(numberColumns),
      numberColumnsName: numberColumnsName || say('序号'),
      ...(widths.length > 0 && { widthType: 3, customWidth: widths.map((rule) => ({ ...rule, value: 1 })) }),
    },
    total: {
      ...(kind === 3
        ? {
            totalEventRow: totals(
              row,
              indexs.filter((field) => !isAcross(field)),
            ),
            totalEventCol: totals(col, indexs.filter(isAcross)),
          }
        : // The same definition may serve a cross table, too.
          { totalEvent: totals([...recordsIn(row), ...recordsIn(col)], indexs) }),
      aggregate: Object.entries(recordOf(aggs)).map(([uuid, aggregate]) => ({ uuid, aggregate })),
    },
  };
}

/** The first condition of a rule, in however many groups it stands. */
function firstCondition(conditions: unknown): PlainRecord {
  const [first] = recordsIn(conditions);
  return first?.params ? firstCondition(first.params) : recordOf(first);
}

/** The fields as tables bind them. Without a word about it, the last dimension of a cross table goes across. */
export function bindFields(
  kind: TableKind,
  { indexs, columns }: Partial<TableBinding>,
  warnings: unknown = [],
): TableBinding {
  const known = (field: PlainRecord) => {
    const names = [field.uuid, field.field, field.name].filter(isGiven).map(String);
    const own = recordsIn(warnings).filter(({ conditions, filter }) => {
      const { column, field: named } = firstCondition(conditions ?? recordOf(filter).params);
      return names.includes(String(column ?? named));
    });
    return {
      ...field,
      ...(isGiven(field.show) && { show: normalizeShow(field.show) }),
      ...(field.processbar ? { processbar: { ...recordOf(field.processbar), open: true } } : {}),
      ...(own.length > 0 && { warn: [...recordsIn(field.warn), ...own] }),
    } as unknown as TableField;
  };
  // A cell of a cross table has room for one value.
  const aggregation = (aggregate: unknown) => {
    const code = Number(aggregate) || aggregate;
    return kind === 3 && !cellAggType.resolveAggName(code) ? 'sum' : code;
  };
  const measures = recordsIn(columns).map((field) => ({ ...known(field), aggregate: aggregation(field.aggregate) }));
  // Those of a cross table show all that they bind.
  const dimensions = recordsIn(indexs)
    .map(known)
    .filter(({ show }) => kind !== 3 || show !== false);
  const last = dimensions.at(-1);
  if (kind === 3 && last && dimensions.length > 1 && dimensions.every(({ axis }) => !isGiven(axis))) {
    dimensions.splice(-1, 1, { ...last, axis: ACROSS });
  }
  return { indexs: dimensions, columns: measures as TableField[] };
}
