import type { DataBlock } from '../../renderer/contracts/widget';
import type { AdHocAnalysisRequest, AnalysisFieldEntry } from '../../renderer/contracts/workspace';
import { aggregateGroups, cellAggType, chartPolicy, weightedMeans } from '../../renderer/kernel/aggregation';
import { analysisColumns } from '../../renderer/kernel/analysisColumns';
import { type Expression, parseExpression } from '../../renderer/kernel/expression';
import { DataFrame } from '../../renderer/kernel/frame/DataFrame';
import { askedAmount, tidySum } from '../../renderer/kernel/numbers';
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
    const value = Number(expression.evaluate((name) => numberIn(columns.get(name)?.[place])));
    return Number.isFinite(value) ? tidySum(value) : null;
  });
}

export interface Analyses {
  /** Nothing for a data sheet that isn't there. */
  analyse(
    sheet: string,
    request: Partial<AdHocAnalysisRequest>,
    reader: Pick<SampleRequest, 'account' | 'organisationId'>,
  ): Promise<DataBlock | undefined>;
}

/** The results of ad-hoc analyses: rows of a data sheet, filtered and grouped as somebody has dragged its fields. */
export function analysisDataRoutes(server: SampleServer): Analyses {
  const { store } = server;

  server.post(
    '/api/yqt/datasheet/:id/analysis_data/',
    async ({ params: { id = '' }, body, ...reader }) => (await analyses.analyse(id, body, reader)) ?? notFound(),
  );

  const analyses: Analyses = {
    async analyse(id, { d_fields = [], m_fields = [], f_fields = [], params = [], row }, reader) {
      const { account, organisationId } = reader;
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
      const isGrouped = m_fields.some(({ aggregate }) => aggregate);
      const { rowGroups: groups } = frame.groupby(isGrouped ? d_fields.map(({ column_id }) => column_id) : []);
      const read = (name: string) => frame.getColumnData(name);
      const idOf = (shown: string) => known.find((column) => column.name === shown)?.o_name ?? shown;
      const masked = store.maskedColumns(id, account);
      const expressionOf = ({ formula }: { formula?: string }) =>
        formula ? parseExpression(formula, { isName: () => true }) : undefined;
      /** A column that the reader may not see comes to nothing, and not to 0; so does what a formula makes of it. */
      const isHidden = (field: AnalysisFieldEntry): boolean => {
        const column = columnOf(field)!;
        const behind = expressionOf(column)?.names;
        return behind ? behind.some((shown) => masked[shown]) : masked[column.name]?.mask_type === HIDDEN;
      };
      const results = fields.map((field): readonly unknown[] => {
        if (isHidden(field)) return new Array(isGrouped ? groups.count : frame.size).fill(null);
        const column = columnOf(field)!;
        const expression = expressionOf(column);
        const aggregation = cellAggType.resolveAggName(field.aggregate);
        if (aggregation === 'weightMean') {
          if (!expression) throw new RefusedRequest(400, `“${column.name}”不是计算字段，不能加权平均`);
          return weightedMeans(expression, (shown) => read(idOf(shown)), groups, chartPolicy);
        }
        const values = expression
          ? calculated(expression, frame.size, (shown) => read(idOf(shown)))
          : read(field.column_id);
        return isGrouped ? aggregateGroups(aggregation ?? 'head', values, groups, chartPolicy) : values;
      });

      const columns = analysisColumns(fields.map(({ column_id }) => column_id));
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
