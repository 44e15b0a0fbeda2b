/*
 * Follows the links of a cell for readers, not in design mode: a single link at once, several
 * through a popup menu. The menu hands back only the position of the chosen link and takes the
 * cell from the selection, so the cell must be selected before open() is called.
 */
import { isSameName } from '../../../../kernel/cells/references';
import { linksEvent } from '../../legacy/cellLinks';
import type { CellHit } from '../../model/DataProxy';
import { PopupMenu } from '../PopupMenu';
import type { Sheet } from '../Sheet';

/** Follows the link of a pressed cell; of several the reader chooses one. */
export class LinkMenu {
  private readonly menu: PopupMenu;

  constructor(private readonly sheet: Sheet) {
    this.menu = new PopupMenu(sheet.overlayerEl.el, (key) => {
      const { ri, ci } = sheet.data.selector;
      this.follow(Number(key), ri, ci);
    });
  }

  open(event: MouseEvent, { ri, ci }: CellHit): void {
    const links = this.sheet.data.getCell(ri, ci)?.links ?? [];
    if (this.sheet.isDesign || links.length === 0) return;
    if (links.length === 1) {
      this.follow(0, ri, ci);
      return;
    }
    // A link without a name gets its number from one on: the second has key 1 and the label "2".
    const items = links.map(({ linkName }, key) => ({ key, label: linkName || `${key + 1}` }));
    this.menu.show(items, event.clientX, event.clientY);
  }

  private follow(index: number, ri: number, ci: number): void {
    const cell = this.sheet.data.getCell(ri, ci);
    if (cell) linksEvent(cell.links?.[index], cell, faceOf(this.sheet), ri, ci);
  }

  destroy(): void {
    this.menu.destroy();
  }
}

/** What links ask of a workbook. */
const faceOf = (sheet: Sheet) => ({
  sheet: sheet as Pick<Sheet, 'data'> & { trigger(event: string, ...values: unknown[]): void },
  showSheet: (name: string) => {
    const { datas, selectSheet } = sheet.$parent;
    const index = datas.findIndex((data) => isSameName(data.name, name));
    // Taken out of its object, selectSheet would lose its this, hence the call(). A name that no
    // sheet has does nothing.
    if (index >= 0) selectSheet?.call(sheet.$parent, index);
  },
});
