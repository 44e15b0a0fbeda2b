import type { Column } from '../../../kernel/frame/Column';

/** Where the values of a column stand unchanged: in a dataset, or in some rows of another column. */
type Origin = { dataset: string; field: string } | { column: Column; rows: Int32Array };

const origins = new WeakMap<Column, Origin>();

export function withOrigin(column: Column | undefined, origin: Origin | undefined): Column | undefined {
  if (column && origin) origins.set(column, origin);
  return column;
}

export const originOf = (column: Column): Origin | undefined => origins.get(column);
