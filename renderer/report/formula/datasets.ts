import type { ReportDataset } from '../../contracts/sheet';
import { normalizeRawRowsToObjects } from '../template/rawRows';
import type { FormulaDataset } from './library/getfield';

/** The answers of a report's datasets as GETFIELD reads them. Their rows become records when a formula asks for them. */
export function formulaDatasetsOf(datasets: readonly ReportDataset[], revision: number): FormulaDataset[] {
  return datasets.map((dataset) => {
    let rows: readonly unknown[] | undefined;
    return {
      name: dataset.name,
      oname: dataset.oname,
      revision,
      get rows() {
        rows ??= normalizeRawRowsToObjects('response_data' in dataset ? dataset.response_data : dataset.data);
        return rows;
      },
    };
  });
}
