import type { Rect } from '../../../contracts/sheet';
import { cellKey, intersection } from '../../../kernel/cells/addresses';
import type { CellPicture, CellSource } from '../../grid/contracts';

/** The cells of a sheet as far as they stand on one page. What is merged across its edge is a merged cell on both sides. */
export class PageCells implements CellSource {
  readonly rows: CellSource['rows'];
  readonly cols: CellSource['cols'];
  readonly freeze: [number, number] = [0, 0];
  readonly padding: CellSource['padding'];
  private readonly parts: Rect[];
  /** Where the text of a merged cell stands that began on another page. */
  private readonly anchors = new Map<string, Rect>();

  constructor(
    private readonly source: CellSource,
    page: Rect,
    /** Only their lines are left. */
    private readonly isEmpty = false,
  ) {
    this.rows = source.rows;
    this.cols = source.cols;
    this.padding = source.padding;
    this.parts = source.merges(page).flatMap((merge) => {
      const part = intersection(merge, page);
      if (part && (part.sr !== merge.sr || part.sc !== merge.sc)) this.anchors.set(cellKey(part.sr, part.sc), merge);
      return part ?? [];
    });
  }

  merges(): Rect[] {
    return this.parts;
  }

  picture(row: number, column: number): CellPicture | null {
    const { sr, sc } = this.anchors.get(cellKey(row, column)) ?? { sr: row, sc: column };
    const picture = this.source.picture(sr, sc);
    return this.isEmpty && picture ? { borders: picture.borders } : picture;
  }
}
