/*
 * Builds two rows of controls and a formula bar for one `Design` and keeps them in step with the
 * selection. Clicks go out as sheet commands, edits or dialogs. State comes back through `show`,
 * which hands the style of one selected cell to the followers that the controls registered while
 * they were built. The view switches take another path: they are kept in `view` and laid on
 * whichever sheet comes in front.
 */
import './toolbar.css';
import type { CellStyle } from '../../../contracts/sheet';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { getCellType } from '../../grid/designer/cells';
import {
  cellExpansons,
  cellTypeDict,
  dataTypeDict,
  fontSizem,
  listCellExpansons,
  valueTypeDict,
} from '../../grid/designer/choices';
import { defaultPrintOptions } from '../../output/pages/settings';
import { type Expansion, type Role, roleOf, rolesIn } from '../engine/bindings';
import { setElement, setExpansion, setRole } from '../engine/commands';
import type { Design } from '../engine/Design';
import { elementName } from '../engine/elementName';
import { showPaper } from '../printing/showPaper';
import { dialogs, printDialogs } from './dialogs';
import { formatDialogs } from './dialogs/formats';
import { FormulaBar } from './formula/FormulaBar';
import { ICONS } from './icons';
import { borders, button, choice, colour, type Item, menu, type ViewChecks, viewChecks } from './items/items';
import { ToolbarRow } from './ToolbarRow';

const NAME = 'lm-report-tools';

export const baseFonts = [
  ...['Arial', 'Helvetica', 'Source Sans Pro', 'Verdana', 'Times New Roman', 'Courier New'],
  ...['宋体', '微软雅黑', '黑体', '楷体', '仿宋'],
].map((name) => ({ name, value: name }));
/**
 * Names serve as values here, so `choose` has to turn them back into numbers, and a cell's size is
 * shown by its text.
 */
const sizes = fontSizem.map(({ name }) => ({ name, value: name }));
const DEFAULT_POINTS = '9';

/**
 * Stands among the elements in the same list but is no element: choosing it opens a dialog.
 */
const FORMAT = '设置显示格式';
const elements = [...Object.keys(dataTypeDict), ...Object.keys(valueTypeDict)].map((name) => ({ name, value: name }));
const valueTypes = [...elements, { name: FORMAT, value: FORMAT }];
const unbound = [{ name: '默认', value: '' }];
/**
 * Both are keys of `cellTypeDict`. A cell of type `PLAIN` whose text begins with "=" is labelled
 * as `FORMULA`.
 */
const FORMULA = 5;
const PLAIN = 6;

/** The toolbar above the sheet. Its titles are those of the selected cell. */
export class Toolbar {
  readonly el = h('div', NAME).el;
  private readonly rows: ToolbarRow[];
  /**
   * Kept for `destroy`. The items hold values of different types, so through this list their
   * `show` can't be called; the followers do that.
   */
  private readonly items: Item<never>[] = [];
  /**
   * Run in the order in which they were added, with the style of the cell at the start of the
   * selection.
   */
  private readonly followers: ((style: CellStyle) => void)[] = [];
  private readonly releases: (() => void)[];
  private readonly formulaBar: FormulaBar;
  private view: ViewChecks = { rowColHeader: true, printImg: false, gridLine: true, printLine: false };

  constructor(private readonly design: Design) {
    this.formulaBar = new FormulaBar(design);
    this.rows = [new ToolbarRow(this.looks()), new ToolbarRow(this.meanings())];
    this.el.append(...this.rows.map(({ el }) => el), this.formulaBar.el);
    // Subscribed last, because these events run the followers, and building the rows above is what
    // registers them.
    this.releases = [
      design.on('selection', () => this.show()),
      design.on('sheet', () => this.showView()),
      design.spreadSheet.sheet.on('paintformat', () => this.show()),
    ];
  }

  /**
   * Every item must pass through here, or `destroy` won't reach it. With `follow`, the item also
   * shows a value worked out anew at each `show`. Returning the element lets the rows be written
   * as plain lists.
   */
  private add<Value>(item: Item<Value>, follow?: (style: CellStyle) => Value): HTMLElement {
    this.items.push(item as Item<never>);
    if (follow) this.followers.push((style) => item.show(follow(style)));
    return item.el;
  }

  /** For all selected cells, as one step. */
  private change(command: string, value?: unknown, keepsFocus = false): void {
    const { sheet } = this.design.spreadSheet;
    sheet.toolbarChange(command, value);
    // Typing goes on in the cells after a click. Only the colour panels can ask to keep the focus,
    // through `...chosen`; otherwise the sheet would take the keys while a colour is still being
    // typed.
    if (!keepsFocus) sheet.selector.focus();
  }

  private looks(): HTMLElement[] {
    const { sheet } = this.design.spreadSheet;
    const paint = button('格式刷', ICONS.paintformat, () => this.change('paintformat', !sheet.isPaintingFormat));
    // A click sends the opposite of the state last shown, and that state changes only in the
    // follower. With a bold first cell and a plain second one selected, `state` is true, so a
    // click sends false for both.
    const toggle = (title: string, svg: typeof ICONS.bold, command: string, isOn: (style: CellStyle) => unknown) => {
      let state = false;
      const item = button(title, svg, () => this.change(command, !state));
      return this.add(item, (style) => {
        state = Boolean(isOn(style));
        return state;
      });
    };
    // A cell without an alignment of its own counts as left and middle, so those two buttons look
    // pressed for it.
    const one = (
      title: string,
      key: 'align' | 'valign',
      value: 'left' | 'center' | 'right' | 'top' | 'middle' | 'bottom',
    ) =>
      this.add(
        button(title, ICONS[value], () => this.change(key, value)),
        (style) => (style[key] ?? (key === 'align' ? 'left' : 'middle')) === value,
      );
    const font = choice({
      title: '字体',
      width: 125,
      entries: baseFonts,
      choose: (name) => this.change('font-name', name),
    });
    const size = choice({
      title: '字号',
      width: 66,
      entries: sizes,
      choose: (points) => this.change('font-size', Number(points)),
    });
    // The order matters beyond looks: when the row is too narrow, `ToolbarRow` moves items into
    // its card from the end of this list.
    return [
      this.add(this.importing()),
      this.add(paint, () => sheet.isPaintingFormat),
      this.add(button('清除格式', ICONS.clearformat, () => this.change('clearformat'))),
      this.add(font, (style) => style.font?.name || baseFonts[0]!.value),
      this.add(size, (style) => String(style.font?.size || DEFAULT_POINTS)),
      toggle('加粗', ICONS.bold, 'font-bold', ({ font: own }) => own?.bold),
      toggle('斜体', ICONS.italic, 'font-italic', ({ font: own }) => own?.italic),
      toggle('下划线', ICONS.underline, 'underline', ({ underline }) => underline),
      toggle('删除线', ICONS.strike, 'strike', ({ strike }) => strike),
      this.add(colour('字体颜色', ICONS.color, '#000000', (...chosen) => this.change('color', ...chosen))),
      this.add(colour('填充颜色', ICONS.bgcolor, '#ffff00', (...chosen) => this.change('bgcolor', ...chosen))),
      this.add(borders((border) => this.change('border', border))),
      this.merging(),
      one('左对齐', 'align', 'left'),
      one('居中', 'align', 'center'),
      one('右对齐', 'align', 'right'),
      one('顶端对齐', 'valign', 'top'),
      one('垂直居中', 'valign', 'middle'),
      one('底端对齐', 'valign', 'bottom'),
      toggle('自动换行', ICONS.textwrap, 'textwrap', ({ textwrap }) => textwrap),
    ];
  }

  private merging(): HTMLElement {
    // Asked again at each click instead of being remembered, so the command fits the cell that is
    // selected at that moment.
    const isMerged = () => {
      const { data } = this.design.spreadSheet.sheet;
      return Boolean(data.getSelectedCell()?.merge);
    };
    return this.add(
      button('合并单元格', ICONS.merge, () => this.change('merge', !isMerged())),
      isMerged,
    );
  }

  /** Adds the sheets of a workbook file. */
  private importing(): Item<boolean> {
    // Never put on the page: the button's click opens the file chooser through it.
    const file = h('input').attr({ type: 'file', accept: '.xlsx' });
    const item = button('导入', ICONS.import, () => file.el.click());
    file.on('change', () => {
      // Taken out before the value is cleared, since clearing also empties `files`.
      const [chosen] = file.el.files ?? [];
      // The same file can be chosen again.
      file.el.value = '';
      // Without a chosen file there is nothing to import.
      if (chosen) void this.design.importWorkbook(chosen);
    });
    return item;
  }

  private meanings(): HTMLElement[] {
    const { design } = this;
    // Changes that go through `design.edit` bypass `change`, so the focus has to be given back to
    // the sheet here as well.
    const edit = (change: Parameters<Design['edit']>[0]) => {
      design.edit(change);
      design.spreadSheet.sheet.selector.focus();
    };
    /** What is being typed into a cell belongs to what the dialog shows. */
    const openDialog = (open: (host: Design) => unknown) => {
      // If the typing can't be finished, the dialog stays closed.
      if (design.finishEditing()) open(design);
    };
    const element = choice({
      title: '元素',
      label: true,
      width: 100,
      entries: valueTypes,
      choose: (name) => {
        // The dialog depends on the element of the selected cell, so `formatDialogs` needs an
        // entry for each name that `elementName` can give, also for no cell.
        if (name === FORMAT) openDialog(formatDialogs[elementName(design.selected()?.cell ?? null)]!);
        else edit((data) => setElement(data, data.selector.range, name));
      },
    });
    // Plain text that can't be chosen, so it is no `Item`; the follower below writes it.
    const kind = h('output').el;
    const role = choice({
      title: '数据设置',
      width: 90,
      entries: unbound,
      // The entry 默认 has an empty value, which sets nothing.
      choose: (value) => value && edit((data) => setRole(data, data.selector.range, value as Role)),
    });
    const expansion = choice({
      title: '扩展方向',
      width: 110,
      entries: cellExpansons,
      choose: (value) => edit((data) => setExpansion(data, data.selector.range, value as Expansion)),
    });
    // Needs more than the style, so it ignores its argument and reads the cell, its type and its
    // binding itself.
    this.followers.push(() => {
      const { type, binding, expansion: grows } = getCellType(design.spreadSheet);
      const { cell = null, range } = design.selected() ?? {};
      // Spaces before the sign don't matter: a plain cell with " =A1" is labelled as a formula.
      const isFormula =
        type === PLAIN &&
        String(cell?.text ?? '')
          .trim()
          .startsWith('=');
      element.show(elementName(cell));
      // A type without a label of its own gets that of `PLAIN`.
      kind.textContent = displayText(cellTypeDict[isFormula ? FORMULA : type] ?? cellTypeDict[PLAIN]!);
      // A binding without a field counts as none: the roles then shrink to 默认, and the choice is
      // disabled.
      const isBound = Boolean(binding?.field);
      const own = isBound ? roleOf(binding!) : undefined;
      // Which roles can be chosen depends on the group the cell stands in, so the list is made
      // anew for each selection, before the value is shown.
      role.offer(own ? rolesIn(range && design.groupTypeAt(range.sri, range.sci), own) : unbound);
      role.show(own ?? '');
      role.enable(isBound);
      expansion.offer(own === 'detail' ? listCellExpansons : cellExpansons);
      expansion.show(grows as string);
    });
    const opening = dialogs.map(({ title, icon, open, suits }) => {
      const item = button(title, icon, () => openDialog(open));
      // A dialog without `suits` has no follower and is never switched off here.
      if (suits) this.followers.push(() => item.enable(suits(design)));
      return this.add(item);
    });
    const printing = printDialogs.map(({ title, open }) => ({ title, run: () => openDialog(open) }));
    opening.push(this.add(menu('打印', ICONS.print, printing)));
    const checks = viewChecks(this.view, (view) => {
      this.view = view;
      // Forced, because `showView` can't tell from the sheet that only the lines or the background
      // changed.
      this.showView(true);
    });
    const type = h('span', `${NAME}-kind`).children(displayText('类型'), kind).el;
    return [this.add(element), type, this.add(role), this.add(expansion), ...opening, this.add(checks)];
  }

  /**
   * One cell speaks for the whole selection: the one at `sri` and `sci` of its range.
   */
  private show(): void {
    const { data } = this.design.spreadSheet.sheet;
    const { sri, sci } = data.selector.range;
    const style = data.getCellStyleOrDefault(sri, sci);
    for (const follow of this.followers) follow(style);
  }

  /** The same for whichever sheet is in front. */
  private showView(isChosen = false): void {
    const { sheet } = this.design.spreadSheet;
    const { data, table } = sheet;
    const { rowColHeader, gridLine, printImg, printLine } = this.view;
    // Print options are compared by identity, so a new object with equal values is drawn again.
    // `printImg` and `printLine` are not compared at all; a change to them gets through only with
    // `isChosen`.
    const isSame =
      data.settings.hideRowCol === !rowColHeader &&
      data.settings.showGrid === gridLine &&
      table.sheetPrintOptions === (data.printOptions ?? defaultPrintOptions);
    if (isSame && !isChosen) return;
    showPaper(sheet, { lines: printLine, background: printImg });
    this.design.spreadSheet.changeSetting({ hideRowCol: !rowColHeader, showGrid: gridLine });
  }

  destroy(): void {
    // Listeners go first, so that no event reaches an item that is already destroyed.
    for (const release of this.releases) release();
    for (const part of [...this.rows, ...this.items, this.formulaBar]) part.destroy();
    this.el.remove();
  }
}
