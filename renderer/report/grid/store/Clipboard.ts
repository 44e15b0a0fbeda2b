import type { CellArea } from '../../../contracts/sheet';

/** The cells that were copied or cut last, and the sheet that has them. The sheets of a workbook share one. */
export class Clipboard<Sheet extends object> {
  sheet: Sheet | undefined;
  range: CellArea | undefined;
  isCut = false;

  get isClear(): boolean {
    return !this.range;
  }

  get isCopy(): boolean {
    return Boolean(this.range) && !this.isCut;
  }

  /** The cells, where they are those of this sheet. */
  rangeOn(sheet: Sheet): CellArea | undefined {
    return sheet === this.sheet ? this.range : undefined;
  }

  take(sheet: Sheet, range: CellArea, isCut: boolean): void {
    this.sheet = sheet;
    this.range = { ...range };
    this.isCut = isCut;
  }

  clear(): void {
    this.sheet = undefined;
    this.range = undefined;
    this.isCut = false;
  }
}
