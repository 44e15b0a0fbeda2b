import type { CellArea } from '../../../contracts/sheet';

/** The cells that were copied or cut last. */
export class Clipboard {
  range: CellArea | undefined;
  isCut = false;

  get isClear(): boolean {
    return !this.range;
  }

  get isCopy(): boolean {
    return Boolean(this.range) && !this.isCut;
  }

  take(range: CellArea, isCut: boolean): void {
    this.range = { ...range };
    this.isCut = isCut;
  }

  clear(): void {
    this.range = undefined;
    this.isCut = false;
  }
}
