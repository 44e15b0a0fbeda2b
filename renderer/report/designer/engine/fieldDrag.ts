/*
 * Carries a field from start() to the cell where it is dropped, using the browser's drag events on
 * the sheet's overlay. While a field is held, dragover marks the target; drop works out the cell
 * again, ends the drag and hands cell and field to the bind callback. A drag that did not begin
 * with start() is neither accepted nor bound.
 */
import type { TypeName } from '../../../contracts/sheet';
import { listen, type Release } from '../../../widgets/base/events';
import type { Sheet } from '../../grid/view/Sheet';

export interface DraggedField {
  source: string;
  field: string;
  fieldType: TypeName;
}

/** A field on its way from the list of datasets to a cell. The marked cell under the pointer is the one that takes it. */
export class FieldDrag {
  private dragged: DraggedField | undefined;
  private readonly releases: Release[];

  constructor(
    private readonly sheet: Sheet,
    private readonly bind: (ri: number, ci: number, field: DraggedField) => void,
  ) {
    const { el } = sheet.overlayerEl;
    this.releases = [
      listen(el, 'dragover', (event) => {
        if (!this.dragged) return;
        // Without this the browser refuses the drop and sends no drop event.
        event.preventDefault();
        this.mark(this.cellAt(event));
      }),
      listen(el, 'dragleave', () => this.mark()),
      listen(el, 'drop', (event) => this.drop(event)),
      listen(document, 'dragend', () => this.end()),
    ];
  }

  start(event: DragEvent, field: DraggedField): void {
    this.dragged = field;
    if (!event.dataTransfer) return;
    event.dataTransfer.setData('text/plain', field.field);
    event.dataTransfer.effectAllowed = 'copy';
  }

  /** Of merged cells the first. */
  private cellAt(event: DragEvent): { ri: number; ci: number } | undefined {
    // Undefined clears the mark on dragover and binds nothing on drop.
    const { ri, ci, isout } = this.sheet.cellAt(event);
    return isout || ri < 0 || ci < 0 ? undefined : { ri, ci };
  }

  private mark(cell?: { ri: number; ci: number }): void {
    const { data, selector } = this.sheet;
    // "merge" counts the extra rows and columns: [1, 2] on cell (3, 4) marks rows 3 to 4 and
    // columns 4 to 6.
    const [rows, columns] = (cell && data.getCell(cell.ri, cell.ci)?.merge) ?? [0, 0];
    selector.showTarget(cell && { sri: cell.ri, sci: cell.ci, eri: cell.ri + rows, eci: cell.ci + columns });
  }

  private drop(event: DragEvent): void {
    const { dragged } = this;
    if (!dragged) return;
    event.preventDefault();
    // The pointer may have gone on since it was marked.
    const cell = this.cellAt(event);
    // Ends before binding, so the dragend that follows finds nothing left to do.
    this.end();
    if (cell) this.bind(cell.ri, cell.ci, dragged);
  }

  private end(): void {
    if (this.dragged) this.mark();
    this.dragged = undefined;
  }

  destroy(): void {
    for (const release of this.releases) release();
  }
}
