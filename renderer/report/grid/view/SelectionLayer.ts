import type { CellArea, Rect } from '../../../contracts/sheet';
import { cellName, rectOf } from '../../../kernel/cells/addresses';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import { boxOf } from '../geometry/rects';
import type { DataProxy } from '../model/DataProxy';
import { canWrite } from '../model/permissions';
import { isForReading } from '../model/settings';

const NAME = `${REPORT_PREFIX}-selection`;
/** How far a frame may reach out of a pane: an element that is as long as a million rows would end too early. */
const OVERHANG = 10;

interface Frame {
  el: ElementWrapper;
  range(): CellArea | undefined;
}

/** The frames of one pane, which cuts them off at its edges. */
interface Pane {
  clip: ElementWrapper;
  isFrozenRows: boolean;
  isFrozenColumns: boolean;
  frames: Frame[];
}

/** Shows which cells are selected, copied or otherwise marked, in all panes of a sheet. */
export class SelectionLayer {
  readonly el = h('div', `${NAME}s`).el;
  /** Nobody sees it: it takes the keys while no cell is edited. */
  readonly input = h('textarea', `${NAME}-input`).attr({ tabindex: 0, spellcheck: false }).el;
  private readonly panes: Pane[] = [];
  private marked: readonly Rect[] = [];
  private target: CellArea | undefined;

  /** `highlights`: more ranges that stay marked, wherever the sheet is scrolled to. */
  constructor(
    private data: DataProxy,
    private readonly highlights?: () => readonly Rect[],
  ) {
    this.el.append(this.input);
    for (const isFrozenRows of [false, true]) {
      for (const isFrozenColumns of [false, true]) this.addPane(isFrozenRows, isFrozenColumns);
    }
  }

  private addPane(isFrozenRows: boolean, isFrozenColumns: boolean): void {
    const clip = h('div', `${NAME}-pane`);
    const selection = h('div', NAME);
    // The last corner takes the selection further; the edges move what was cut.
    selection.child(h('div', `${NAME}-corner`));
    const copied = h('div', `${NAME}-copied`);
    for (const side of ['top', 'right', 'bottom', 'left']) {
      copied.child(h('div', `${REPORT_PREFIX}-clipboard-move-edge`).attr('data-side', side));
    }
    const target = h('div', `${NAME}-target`);
    clip.children(selection, copied, target);
    this.el.append(clip.el);
    this.panes.push({
      clip,
      isFrozenRows,
      isFrozenColumns,
      frames: [
        { el: selection, range: () => shownSelection(this.data) },
        { el: copied, range: () => this.data.clipboard.rangeOn(this.data) },
        { el: target, range: () => this.target },
      ],
    });
  }

  resetData(data: DataProxy): void {
    this.data = data;
    this.place();
  }

  get range(): CellArea {
    return this.data.selector.range;
  }

  /** Selects one cell. */
  set(ri: number, ci: number): void {
    this.data.selector.isChosen = true;
    this.data.selector.set(ri, ci);
    this.place();
  }

  /** Takes the selection up to a cell. */
  setEnd(ri: number, ci: number): void {
    this.data.selector.isChosen = true;
    this.data.selector.setEnd(ri, ci);
    this.place();
  }

  /** Shows where the selected cells will go on. */
  showTarget(target: CellArea | undefined): void {
    this.target = target;
    this.place();
  }

  hideClipboard(): void {
    this.data.clearClipboard();
    this.place();
  }

  /** Keys go to the sheet from now on. */
  focus(): void {
    this.input.focus({ preventScroll: true });
  }

  /** Places all frames, with the sheet scrolled to a place. The element covers the cells, without headers. */
  place({ x, y }: { x: number; y: number } = this.data.scroll): void {
    const { data } = this;
    const { rows, cols, headers, clipboard } = data;
    const [frozenWidth, frozenHeight] = [data.freezeTotalWidth(), data.freezeTotalHeight()];
    const [width, height] = [data.viewWidth() - headers.width, data.viewHeight() - headers.height];
    this.nameCell();
    this.syncHighlights();
    for (const { clip, isFrozenRows, isFrozenColumns, frames } of this.panes) {
      const view = {
        left: isFrozenColumns ? 0 : frozenWidth,
        top: isFrozenRows ? 0 : frozenHeight,
        width: isFrozenColumns ? frozenWidth : width - frozenWidth,
        height: isFrozenRows ? frozenHeight : height - frozenHeight,
      };
      const isSeen = view.width > 0 && view.height > 0;
      clip.is_show(isSeen);
      if (!isSeen) continue;
      clip.offset(view);
      const [firstX, firstY] = [isFrozenColumns ? 0 : frozenWidth + x, isFrozenRows ? 0 : frozenHeight + y];
      for (const { el, range } of frames) {
        const area = range();
        const box = area && boxOf(rows.axis, cols.axis, rectOf(area));
        const [left, right] = box ? cut(box.left - firstX, box.width, view.width) : [0, 0];
        const [top, bottom] = box ? cut(box.top - firstY, box.height, view.height) : [0, 0];
        el.is_show(right > left && bottom > top);
        if (right > left && bottom > top) el.offset({ left, top, width: right - left, height: bottom - top });
      }
    }
    this.el.classList.toggle(`${NAME}-is-cut`, clipboard.isCut);
  }

  /** The field that has the focus says where the reader is, and what stands there. Phones keep their keyboard for open cells. */
  private nameCell(): void {
    const { ri, ci } = this.data.selector;
    const label = `${cellName(ri, ci)} ${this.data.getCellTextOrDefault(ri, ci)}`.trim();
    if (this.input.ariaLabel !== label) this.input.ariaLabel = label;
    const keyboard = canWrite(this.data, { sri: ri, sci: ci, eri: ri, eci: ci }) ? 'text' : 'none';
    if (this.input.inputMode !== keyboard) this.input.inputMode = keyboard;
  }

  private syncHighlights(): void {
    const marked = this.highlights?.() ?? [];
    if (marked === this.marked) return;
    this.marked = marked;
    for (const pane of this.panes) {
      for (const { el } of pane.frames.splice(3)) el.el.remove();
      for (const { sr, sc, er, ec } of marked) {
        const el = h('div', `${NAME}-highlight`);
        pane.clip.child(el);
        pane.frames.push({ el, range: () => ({ sri: sr, sci: sc, eri: er, eci: ec }) });
      }
    }
  }
}

/** A report opens without a selection: its first cell is none to type in. */
export const shownSelection = ({ settings, selector }: DataProxy): CellArea | undefined =>
  settings.showSelect && (selector.isChosen || !isForReading(settings)) ? selector.range : undefined;

/** A length of the sheet, as far as it is in view. */
const cut = (start: number, length: number, room: number): [start: number, end: number] => [
  Math.max(start, -OVERHANG),
  Math.min(start + length, room + OVERHANG),
];
