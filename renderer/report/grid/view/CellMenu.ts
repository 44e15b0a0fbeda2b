/*
 * Offers the commands that suit the selected cells and runs the chosen one. Each time it is shown,
 * the sheet's mode picks a list of entries, which is then narrowed by what is selected and by
 * whether the sheet may be restructured. Entries that ask for a number get a field of their own,
 * kept by key until the menu is shown again or destroyed, so that the choice can read it.
 */
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import type { DropdownItem } from '../../../widgets/dropdown/MenuList';
import { LmInputNumber } from '../../../widgets/input/LmInputNumber';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import { canRestructure } from '../model/permissions';
import { isStructural, runCommand } from './commands';
import { PopupMenu } from './PopupMenu';
import type { Sheet } from './Sheet';

interface Entry {
  key: string;
  title: string;
  /** Asks how many. */
  isCounted?: boolean;
  /** What it works on: it isn't offered while the other one is selected. */
  of?: 'row' | 'col';
  /** Only for whole rows or columns. */
  isWhole?: boolean;
}

const COPY: Entry = { key: 'copy', title: '复制' };
const FILL_IN: readonly Entry[] = [
  COPY,
  { key: 'cut', title: '剪切' },
  { key: 'paste', title: '粘贴' },
  { key: 'delete-cell-text', title: '清除内容' },
];
/**
 * Takes entries of `FILL_IN` by position, so a change of order there changes this list too. Some
 * keys stand here twice, once for rows and once for columns; they are entries for whole rows or
 * columns, so `of` lets through just the one that fits the selection.
 */
const DESIGN: readonly Entry[] = [
  ...FILL_IN.slice(0, 3),
  { key: 'paste-value', title: '仅粘贴内容' },
  { key: 'paste-format', title: '仅粘贴格式' },
  { key: 'insert-row-top', of: 'row', title: '在上方插入行', isCounted: true },
  { key: 'insert-row-bottom', of: 'row', title: '在下方插入行', isCounted: true },
  { key: 'insert-column-left', of: 'col', title: '在左侧插入列', isCounted: true },
  { key: 'insert-column-right', of: 'col', title: '在右侧插入列', isCounted: true },
  { key: 'delete-row', of: 'row', title: '删除行' },
  { key: 'delete-column', of: 'col', title: '删除列' },
  { key: 'hide', title: '隐藏行', of: 'row', isWhole: true },
  { key: 'unhide', title: '取消隐藏行', of: 'row', isWhole: true },
  { key: 'adjustHeightOrWight', title: '行高', of: 'row', isWhole: true },
  { key: 'hide', title: '隐藏列', of: 'col', isWhole: true },
  { key: 'unhide', title: '取消隐藏列', of: 'col', isWhole: true },
  { key: 'adjustHeightOrWight', title: '列宽', of: 'col', isWhole: true },
  { key: 'delete-cell', title: '清除单元格' },
  { key: 'delete-cell-format', title: '清除格式' },
  FILL_IN[3]!,
  { key: 'cell-editable', title: '允许编辑' },
  { key: 'cell-non-editable', title: '禁止编辑' },
];

/** The menu of the selected cells. */
export class CellMenu {
  private readonly menu: PopupMenu;
  private readonly counts = new Map<string, LmInputNumber>();

  constructor(private readonly sheet: Sheet) {
    this.menu = new PopupMenu(sheet.el.el, (key) => this.choose(key));
  }

  show(x: number, y: number): void {
    const { adjustRC, data } = this.sheet;
    const { mode } = data.settings;
    const entries = mode === 'read' || mode === 'print' ? [COPY] : mode === 'edit' ? FILL_IN : DESIGN;
    // Has to come before the entries are built: `itemOf` stores new fields under the same keys,
    // and the old ones would be lost without being destroyed.
    this.dropCounts();
    const shown = entries.filter(({ key, of, isWhole }) => {
      // With 'row' selected, 'insert-row-top' stays and 'insert-column-left' goes. With 'range'
      // both stay, but 'hide' goes, as it needs a whole row or column.
      const isSelected = !of || of === adjustRC || (adjustRC === 'range' && !isWhole);
      return isSelected && (canRestructure(data) || !isStructural(key));
    });
    this.menu.show(
      shown.map((entry) => this.itemOf(entry)),
      x,
      y,
    );
  }

  private itemOf({ key, title, isCounted }: Entry): DropdownItem {
    const { say = displayText } = this.sheet.rules;
    if (!isCounted) return { key, label: say(title) };
    const holder = h('span', `${REPORT_PREFIX}-menu-count`);
    // Clicks and keys meant for the number field end here and don't reach the menu entry around
    // it.
    for (const type of ['click', 'mousedown', 'keydown'] as const) holder.on(type, (event) => event.stopPropagation());
    const count = new LmInputNumber(holder.el, { value: 1, min: 1, max: 100, size: 'small', style: { width: '56px' } });
    this.counts.set(key, count);
    return { key, label: h('span', `${REPORT_PREFIX}-menu-counted`).children(say(title), holder).el };
  }

  /** A count that is none leaves the menu open. */
  private choose(key: string): boolean {
    // Undefined means that the entry has no field, and the command runs without a count; null
    // means that the field holds no number, and false keeps the popup open.
    const count = this.counts.get(key)?.getValue();
    if (count === null) return false;
    runCommand(this.sheet, key, count);
    return true;
  }

  get isOpen(): boolean {
    return this.menu.isOpen;
  }

  hide(): void {
    this.menu.hide();
  }

  private dropCounts(): void {
    for (const count of this.counts.values()) count.destroy();
    this.counts.clear();
  }

  destroy(): void {
    this.dropCounts();
    this.menu.destroy();
  }
}
