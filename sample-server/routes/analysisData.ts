/*
 * Answers an ad-hoc analysis of one data sheet. The store's select is wrapped so that its columns
 * carry the ids of the request, the filters are nested around it, and the rows become a DataFrame.
 * Calculated columns, periods, grouping and aggregation then happen in memory, with one array of
 * results for each field, which are turned into rows at the end. The route shares `analyse` with
 * callers of the returned object, but only those can pass periods.
 */
import type { DataBlock } from '../../renderer/contracts/widget';
import type { AdHocAnalysisRequest, AnalysisFieldEntry } from '../../renderer/contracts/workspace';
import { aggregateGroups, cellAggType, chartPolicy, weightedMeans } from '../../renderer/kernel/aggregation';
import { analysisColumns } from '../../renderer/kernel/analysisColumns';
import { type Expression, parseExpression } from '../../renderer/kernel/expression';
import { DataFrame } from '../../renderer/kernel/frame/DataFrame';
import { askedAmount, tidySum } from '../../renderer/kernel/numbers';
import type { periodIn } from '../../renderer/kernel/periods';
import { notFound, RefusedRequest, type SampleRequest } from '../http';
import { readableSheet } from '../permissions/portalContent';
import type { SampleServer } from '../server';
import { quoted, type Select } from '../store';

const HIDDEN = 'col_permission';

const numberIn = (value: unknown): number => askedAmount(value) ?? Number(value);

/** A value for each row, from the columns that the formula names. */
function calculated(expression: Expression, count: number, column: (shown: string) => readonly unknown[]): unknown[] {
  const columns = new Map(expression.names.map((name) => [name, column(name)]));
  return Array.from({ length: count }, (_, place) => {
    // A result that is not finite, such as a division by 0, becomes null, since JSON has neither
    // NaN nor Infinity.
    const value = Number(expression.evaluate((name) => numberIn(columns.get(name)?.[place])));
    return Number.isFinite(value) ? tidySum(value) : null;
  });
}

export interface Analyses {
  /**
   * Nothing for a data sheet that isn't there. `periods` belong to the dimensions: rows of one month are one group then, and
   * not one for each moment.
   */
  analyse(
    sheet: string,
    request: Partial<AdHocAnalysisRequest>,
    reader: Pick<SampleRequest, 'account' | 'organisationId'>,
    periods?: readonly ReturnType<typeof periodIn>[],
  ): Promise<DataBlock | undefined>;
}

/** The results of ad-hoc analyses: rows of a data sheet, filtered and grouped as somebody has dragged its fields. */
export function analysisDataRoutes(server: SampleServer): Analyses {
  const { store } = server;

  // The handler may name `analyses` before its declaration, because it runs only when a request
  // arrives.
  server.post(
    '/api/yqt/datasheet/:id/analysis_data/',
    async ({ params: { id = '' }, body, ...reader }) => (await analyses.analyse(id, body, reader)) ?? notFound(),
  );

  const analyses: Analyses = {
    async analyse(id, { d_fields = [], m_fields = [], f_fields = [], params = [], row }, reader, periods = []) {
      const { account, organisationId } = reader;
      // Making the select comes first, since it refuses an account that may not use the sheet. The
      // check after it gives undefined, which the route turns into “not found”.
      const sheet = store.sheet(id, account, params);
      if (!readableSheet(server, reader, id)) return undefined;
      const known = store.columns(id, account);
      const fields = [...d_fields, ...m_fields];
      const columnOf = ({ column_id }: AnalysisFieldEntry) => known.find(({ o_name }) => o_name === column_id);
      const unknown = fields.find((field) => !columnOf(field));
      if (unknown) throw new RefusedRequest(400, `数据表没有字段“${unknown.column_id}”`);

      // From here on the columns have the names that the request knows.
      const stored = known.filter(({ formula }) => !formula);
      const names = stored.map((column) => `${quoted(column.name)} as ${quoted(column.o_name)}`);
      const source = { sql: `select ${names.join()} from (${sheet.sql})`, values: sheet.values };
      const rows = await store.run(organisationId, filtered(source, f_fields));
      const frame = DataFrame.ofReply(rows);
      const read = (name: string) => frame.getColumnData(name);
      // Formulas name columns as they are shown, but the frame knows them by o_name.
      const idOf = (shown: string) => known.find((column) => column.name === shown)?.o_name ?? shown;
      const masked = store.maskedColumns(id, account);
      const expressionOf = ({ formula }: { formula?: string }) =>
        formula ? parseExpression(formula, { isName: () => true }) : undefined;
      /** A column that the reader may not see comes to nothing, and not to 0; so does what a formula makes of it. */
      const isHidden = (field: AnalysisFieldEntry): boolean => {
        // A plain column is emptied only by the mask type HIDDEN; with another mask it keeps its
        // values here, and the mask goes into `masked_columns`. A formula is emptied by a mask of
        // any type on a column that it names.
        const column = columnOf(field)!;
        const behind = expressionOf(column)?.names;
        return behind ? behind.some((shown) => masked[shown]) : masked[column.name]?.mask_type === HIDDEN;
      };
      const valuesOf = (field: AnalysisFieldEntry, place: number): readonly unknown[] => {
        const expression = expressionOf(columnOf(field)!);
        if (expression) return calculated(expression, frame.size, (shown) => read(idOf(shown)));
        // Dimensions stand first in `fields`, so the place of a field is also that of its period.
        // A value for which the period gives nothing stays as it is, and calculated columns have
        // returned before this.
        const period = periods[place];
        return period ? read(field.column_id).map((value) => period(value) ?? value) : read(field.column_id);
      };
      // An aggregate of null or 0 does not group. Nor do dimensions alone: without a period or an
      // aggregate, their rows come back one by one.
      const isGrouped = periods.some(Boolean) || m_fields.some(({ aggregate }) => aggregate);
      // Keys are named by place and not by column, so a field that was dragged twice remains two
      // keys.
      const keys = isGrouped ? d_fields.map((field, place) => [place, valuesOf(field, place)] as const) : [];
      const { rowGroups: groups } =
        keys.length > 0 ? DataFrame.ofColumns(keys).groupby(keys.map(([place]) => place)) : frame.groupby([]);
      const results = fields.map((field, place): readonly unknown[] => {
        // There must be as many nulls as other fields have results, because the length of the
        // first field decides the number of rows.
        if (isHidden(field)) return new Array(isGrouped ? groups.count : frame.size).fill(null);
        const aggregation = cellAggType.resolveAggName(field.aggregate);
        // A ratio is made from sums here. With sales of 300 and 100 and costs of 150 and 90,
        // (sales - cost) / sales gives 160 / 400 = 0.4, while the mean of the two rows, 0.5 and
        // 0.1, would be 0.3.
        if (aggregation === 'weightMean') {
          const column = columnOf(field)!;
          const expression = expressionOf(column);
          if (!expression) throw new RefusedRequest(400, `“${column.name}”不是计算字段，不能加权平均`);
          return weightedMeans(expression, (shown) => read(idOf(shown)), groups, chartPolicy);
        }
        const values = valuesOf(field, place);
        // `head` serves the dimensions, whose values agree within a group, and also measures
        // without an aggregate in a grouped request.
        return isGrouped ? aggregateGroups(aggregation ?? 'head', values, groups, chartPolicy) : values;
      });

      const columns = analysisColumns(fields.map(({ column_id }) => column_id));
      // `row` is a limit: 7 cuts 12,000 rows to 7, a number above the count changes nothing, and 0
      // or null gives all rows.
      const count = results[0]?.length ?? 0;
      return {
        columns,
        data: Array.from({ length: Math.min(count, row || count) }, (_, place) =>
          results.map((values) => values[place]),
        ),
        masked_columns: Object.fromEntries(
          fields.flatMap((field, place) => {
            const mask = isHidden(field) ? { mask_type: HIDDEN } : masked[columnOf(field)!.name];
            return mask ? [[columns[place], mask]] : [];
          }),
        ),
      };
    },
  };

  /** Conditions see what the reader sees, or they would tell what a mask hides. */
  function filtered(sheet: Select, filters: readonly AnalysisFieldEntry[]): Select {
    const tests = filters.flatMap(({ complex_filters }) =>
      complex_filters ? [store.where(JSON.parse(complex_filters))] : [],
    );
    // Two filters become `select * from (select * from (sheet) where A) where B`. The inner values
    // go first, because their placeholders stand first in the text.
    return tests.reduce(
      (rows, { sql, values }) => ({
        sql: `select * from (${rows.sql}) where ${sql}`,
        values: [...rows.values, ...values],
      }),
      sheet,
    );
  }

  return analyses;
}
