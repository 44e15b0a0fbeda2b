import { warnText } from '../../../charts/types/shared/warnText';
import { h } from '../../../widgets/base/h';
import type { CellProgress, CellShape, CellStyle, TableCell } from '../model/contracts';
import { symbolOf } from '../rules/shapes';
import { createBranchToggleButton, showBranch } from './buttons';

/** What a rule, a total or a click event may set of a cell; nothing else of a record reaches the page. */
const STYLE_KEYS: readonly (keyof CellStyle)[] = [
  'textAlign',
  'backgroundColor',
  'color',
  'fontFamily',
  'fontSize',
  'fontWeight',
  'fontStyle',
  'textDecoration',
  'borderColor',
  'borderStyle',
  'borderWidth',
  'cursor',
];

const NO_STYLE: Readonly<CellStyle> = {};
/** Columns of fewer pixels have less room beside their texts, so that six digits fit into that of the row numbers. */
const NARROW = 64;

/** One element for the cells of the body, that shows now this one and now that. Only what differs is written. */
export class CellView {
  readonly el = h('div', 'lm-table-v2__cell').attr('role', 'gridcell').el;
  /** What it shows; -1 while it shows none. */
  row = -1;
  column = -1;
  #isShown = true;
  #left = -1;
  #width = -1;
  #text = '';
  #isNumber = false;
  readonly #node = document.createTextNode('');
  #style = NO_STYLE;
  #written: Node | null = null;
  #bar: HTMLElement | null = null;
  #toggle: HTMLButtonElement | null = null;
  #shape: HTMLElement | null = null;

  constructor() {
    this.el.append(this.#node);
  }

  hide(): void {
    this.row = this.column = -1;
    this.#setShown(false);
  }

  #setShown(isShown: boolean): void {
    if (isShown !== this.#isShown) this.el.style.display = isShown ? '' : 'none';
    this.#isShown = isShown;
  }

  show(cell: TableCell, row: number, column: number): void {
    this.#setShown(true);
    if (this.column !== column) this.el.ariaColIndex = String(column + 1);
    this.row = row;
    this.column = column;
    const { text, style, progress, shape, branchKey, writing } = cell;
    if (text !== this.#text) this.#node.data = this.#text = text;
    if (style !== this.#style) this.#setStyle(style);
    const isNumber = typeof cell.value === 'number';
    if (isNumber !== this.#isNumber) this.el.classList.toggle('lm-table-v2__cell--number', isNumber);
    this.#isNumber = isNumber;
    if (progress || this.#bar) this.#showBar(progress);
    if (shape || this.#shape) this.#showShape(shape);
    if (branchKey !== undefined || this.#toggle) this.#showToggle(cell);
    if (writing || this.#written) this.#write(cell);
    if (this.el.title) this.el.title = '';
  }

  /** Its place along the row, in pixels. */
  place(left: number, width: number): void {
    if (left !== this.#left) this.el.style.left = `${left}px`;
    if (width !== this.#width) {
      this.el.style.width = `${width}px`;
      this.el.classList.toggle('lm-table-v2__cell--narrow', width < NARROW);
    }
    this.#left = left;
    this.#width = width;
  }

  #setStyle(style: Readonly<CellStyle>): void {
    for (const key of STYLE_KEYS) {
      if (style[key] !== this.#style[key]) this.el.style[key] = String(style[key] ?? '');
    }
    this.#style = style;
  }

  #showBar(progress: CellProgress | undefined): void {
    this.#bar ??= h('span', 'lm-table-v2__bar').child(h('span')).el;
    const bar = this.#bar;
    this.el.classList.toggle('lm-table-v2__cell--bar-only', progress?.onlyBar ?? false);
    if (!progress) {
      bar.remove();
      return;
    }
    const { startPercent, percent, color, trackColor, height, radius, opacity } = progress;
    h(bar).css({ backgroundColor: trackColor, height: `${height}px`, borderRadius: `${radius}px`, opacity });
    h(bar.firstElementChild as HTMLElement).css({
      left: `${startPercent}%`,
      width: `${percent}%`,
      backgroundColor: color,
      borderRadius: `${radius}px`,
    });
    if (bar.parentNode !== this.el) this.el.prepend(bar);
  }

  #showShape(shape: CellShape | undefined): void {
    this.#shape ??= h('span', 'lm-table-v2__shape').attr('aria-hidden', true).el;
    if (!shape) {
      this.#shape.remove();
      return;
    }
    this.#shape.textContent = symbolOf(shape);
    this.#shape.style.color = shape.color;
    if (this.#shape.parentNode !== this.el) this.#node.before(this.#shape);
  }

  #showToggle({ branchKey, branchAxis = 'group', isExpanded = false }: TableCell): void {
    if (branchKey === undefined) {
      this.#toggle?.remove();
      return;
    }
    const branch = { axis: branchAxis, key: branchKey, isExpanded };
    if (this.#toggle) showBranch(this.#toggle, branch);
    else this.#toggle = createBranchToggleButton(branch);
    if (this.#toggle.parentNode !== this.el) this.#node.before(this.#toggle);
  }

  /** A text that a rule writes in another way stands in place of the plain one. */
  #write({ text, value, writing }: TableCell): void {
    const next = writing ? warnText(text, value, writing) : this.#node;
    (this.#written ?? this.#node).parentNode?.replaceChild(next, this.#written ?? this.#node);
    this.#written = writing ? next : null;
  }
}
