import type { QueryParam } from '../../../contracts/query';
import type { Spreadsheet } from '../../grid/workbook/Spreadsheet';
import type { BatchModel } from '../toolbar/buttons';

export class BatchDialog {
  constructor(
    readonly workbook: Spreadsheet,
    readonly options: { model: BatchModel; params: readonly QueryParam[] },
  ) {}
  open(): void {}
}
