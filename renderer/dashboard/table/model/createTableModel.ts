import type { TableModel } from './contracts';
import { plainHeader } from './header';
import { SpanIndex } from './spans';

type Parts = Pick<TableModel, 'type' | 'columns' | 'rows' | 'source'> & Partial<TableModel>;

/** A model with all that its kind has no need to say. */
export const createTableModel = (parts: Parts): TableModel =>
  Object.freeze({
    frozenColumnCount: 0,
    spans: new SpanIndex(),
    meta: {},
    ...parts,
    headerRows: parts.headerRows?.length ? parts.headerRows : plainHeader(parts.columns),
  });
