import { isRecord, type PlainRecord } from '../../../kernel/records';
import { firstValues } from '../../../kernel/sheetFields';
import { type FormulaType, normalizeFormulaDataType, typeOfValue } from '../inferType';

export interface FormulaField {
  name: string;
  dataType: FormulaType | undefined;
}

/** A dataset as the editors of formulas know it. */
export interface EditorDataset {
  name: string;
  displayName: string;
  /** Formulas may call it by this name, too. */
  alternateName: string;
  fields: FormulaField[];
}

const textOf = (...values: unknown[]): string => {
  const found = values.find((value) => value !== undefined && value !== null);
  return found === undefined ? '' : String(found);
};

/** The fields as the dataset lists them; otherwise those of its rows. */
function normalizeFields({ columns, response_data: rows }: PlainRecord): FormulaField[] {
  if (Array.isArray(columns) && columns.length > 0) {
    return columns
      .filter(isRecord)
      .map(({ name, value, data_type, dataType }) => ({
        name: textOf(name, value),
        dataType: normalizeFormulaDataType(data_type ?? dataType),
      }))
      .filter(({ name }) => name !== '');
  }
  return Array.from(firstValues(rows), ([name, value]) => ({ name, dataType: typeOfValue(value) }));
}

const normalizeFormulaDatasets = (datasets: unknown): EditorDataset[] =>
  (Array.isArray(datasets) ? datasets : [])
    .filter(isRecord)
    .map((dataset) => ({
      name: textOf(dataset.name, dataset.value),
      displayName: textOf(dataset.oname, dataset.label, dataset.name),
      alternateName: textOf(dataset.oname),
      fields: normalizeFields(dataset),
    }))
    .filter(({ name }) => name !== '');

const copyOf = (dataset: EditorDataset): EditorDataset => ({
  ...dataset,
  fields: dataset.fields.map((field) => ({ ...field })),
});

type Listener = (datasets: EditorDataset[]) => void;

/** The datasets that formulas may name. What it hands out are copies. */
export class DatasetMetadataProvider {
  #datasets: EditorDataset[];
  readonly #listeners = new Set<Listener>();

  constructor(datasets: unknown = []) {
    this.#datasets = normalizeFormulaDatasets(datasets);
  }

  setDatasets(datasets: unknown): void {
    this.#datasets = normalizeFormulaDatasets(datasets);
    const snapshot = this.getDatasets();
    for (const listener of [...this.#listeners]) listener(snapshot);
  }

  getDatasets(): EditorDataset[] {
    return this.#datasets.map(copyOf);
  }

  /** A dataset by its name, otherwise by its other name; letters count without their case. */
  resolveDataset(name: unknown): EditorDataset | undefined {
    const wanted = textOf(name).toLocaleLowerCase();
    if (!wanted) return undefined;
    const found =
      this.#datasets.find((dataset) => dataset.name.toLocaleLowerCase() === wanted) ??
      this.#datasets.find(({ alternateName }) => alternateName.toLocaleLowerCase() === wanted);
    return found && copyOf(found);
  }

  /** Hears of new datasets; returns the function that ends it. */
  subscribe(listener: Listener): () => void {
    if (typeof listener !== 'function') return () => undefined;
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }
}
