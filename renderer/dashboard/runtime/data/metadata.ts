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

/** So long widgets wait for the columns when their rows are there. */
const PATIENCE_MS = 5000;

async function readColumns(id: Id): Promise<ColumnMetadata> {
  const { columns, processing_columns } = (await biColumnsConfig(id)).response_data ?? {};
  if (!columns) return NOTHING;
  const validColumns = columns.filter(({ valid }) => valid);
  const rowColumns = (processing_columns?.length ? processing_columns : columns).filter(({ valid }) => valid !== false);
  return { validColumns, rowColumns, formulaColumns: getFormulaColumns(validColumns) };
}

interface Reading {
  columns: Promise<ColumnMetadata>;
  /** Widgets had to draw without it. */
  isLate: boolean;
}

/** The columns of the datasets of one dashboard. What could not be read is asked for again. */
export class ColumnMetadataService {
  readonly #known = new Map<string, Reading>();

  constructor(
    /** Hears of columns that come after widgets had to draw without them. */
    private readonly cameLate: (id: Id) => void = () => {},
  ) {}

  /** Begins to read the columns, where nobody has, or where the last question is still without an answer. */
  ask(id: Id | null | undefined): void {
    if (id === undefined || id === null || id === '') return;
    const key = String(id);
    if (this.#known.get(key)?.isLate === false) return;
    const reading: Reading = { columns: readColumns(id), isLate: false };
    this.#known.set(key, reading);
    void reading.columns.then((columns) => {
      if (columns === NOTHING) {
        if (this.#known.get(key) === reading) this.#known.delete(key);
      } else if (reading.isLate) {
        reading.isLate = false;
        this.#known.set(key, reading);
        this.cameLate(id);
      }
    });
  }

  /** The columns of a dataset; nothing of one whose columns don't come in time. */
  async getMetadata(id: Id | null | undefined): Promise<ColumnMetadata> {
    if (!this.#known.has(String(id))) this.ask(id);
    const reading = this.#known.get(String(id));
    if (!reading || reading.isLate) return NOTHING;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const givenUp = new Promise<ColumnMetadata>((resolve) => {
      timer = setTimeout(() => {
        reading.isLate = true;
        resolve(NOTHING);
      }, PATIENCE_MS);
    });
    const found = await Promise.race([reading.columns, givenUp]);
    clearTimeout(timer);
    return found;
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
