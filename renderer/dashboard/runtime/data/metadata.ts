import type { FormulaColumns } from '../../../charts/core/data/weightedMean';
import { getFormulaColumns } from '../../../charts/core/data/weightedMean';
import { biColumnsConfig, type DatasetColumn } from '../../../charts/core/server/biData';
import type { Id } from '../../../contracts/widget';
import type { RuntimeWidget } from '../widget';

export interface ColumnMetadata {
  formulaColumns: FormulaColumns;
  validColumns: DatasetColumn[];
  /** Those that rows come with: of a sheet that is processed, the ones after that. */
  rowColumns: DatasetColumn[];
}

const NOTHING: ColumnMetadata = { formulaColumns: {}, validColumns: [], rowColumns: [] };

/** The columns of the datasets of one dashboard. What could not be read is asked for again. */
export class ColumnMetadataService {
  readonly #known = new Map<string, Promise<ColumnMetadata>>();

  getMetadata(id: Id | null | undefined): Promise<ColumnMetadata> {
    if (id === undefined || id === null || id === '') return Promise.resolve(NOTHING);
    const key = String(id);
    const known = this.#known.get(key) ?? this.#read(id);
    this.#known.set(key, known);
    return known;
  }

  async #read(id: Id): Promise<ColumnMetadata> {
    const { columns, processing_columns } = (await biColumnsConfig(id)).response_data ?? {};
    if (!columns) {
      this.#known.delete(String(id));
      return NOTHING;
    }
    const validColumns = columns.filter(({ valid }) => valid);
    const rowColumns = (processing_columns?.length ? processing_columns : columns).filter(
      ({ valid }) => valid !== false,
    );
    return { validColumns, rowColumns, formulaColumns: getFormulaColumns(validColumns) };
  }

  /** Hands the calculated columns of a dataset to widgets, before they get its rows. */
  async applyToCharts(widgets: readonly RuntimeWidget[], id: Id | null | undefined): Promise<void> {
    const { formulaColumns } = await this.getMetadata(id);
    for (const widget of widgets) widget.setFormulaColumns(formulaColumns);
  }

  /** Forgets one dataset, or all. */
  invalidate(id?: Id): void {
    if (id === undefined) this.#known.clear();
    else this.#known.delete(String(id));
  }
}
