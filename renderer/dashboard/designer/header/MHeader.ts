/*
 * Builds the row of number fields, buttons and menus above the canvas and keeps it in step with
 * the selection. Typed numbers and alignments become a new config that goes through
 * `designer.edit`; grouping, order, locking and guides are calls to the canvas. In the other
 * direction `showPlace` fills in the numbers, `showSelection` decides which tools can be used, and
 * `update` follows the guides. The constructor calls the last two at its end, because they touch
 * tools that must exist by then.
 */
import './header.css';
import type { CleanHtml } from '../../../kernel/html/markup';
import { listen, type Release } from '../../../widgets/base/events';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { caretDownOutlined, icon } from '../../../widgets/base/icons';
import { LmDropdown } from '../../../widgets/dropdown/LmDropdown';
import { LmInputNumber } from '../../../widgets/input/LmInputNumber';
import { LmMessage } from '../../../widgets/message/LmMessage';
import type { CanvasEvents } from '../../canvas/contracts';
import { lockedWidgets } from '../../canvas/edits/flags';
import type { OrderCommand } from '../../canvas/edits/order';
import { guidesOf } from '../../canvas/edits/page';
import { patchPlaces } from '../../canvas/edits/place';
import { fitTabs } from '../../canvas/edits/tabs';
import { LOCKED_SVG, UNLOCKED_SVG } from '../../canvas/layers/LayerPanel';
import { SWAP_SVG } from '../../designer-panels/icons';
import type { Designer } from '../engine/Designer';
import { say } from '../texts';
import { TypeChooser } from '../type-change/TypeChooser';
import { type AlignCommand, align, moveTo } from './align';
import * as icons from './icons';
import { showPhonePreview } from './PhonePreview';

type Field = 'x' | 'y' | 'w' | 'h' | 'r';

/**
 * The order here is the order on the toolbar. The names match the keys of the box that `showPlace`
 * gets, which is how a number finds its field.
 */
const FIELDS: readonly [Field, prefix: string, title: string][] = [
  ['x', 'X', '横坐标'],
  ['y', 'Y', '纵坐标'],
  ['w', 'W', '宽度'],
  ['h', 'H', '高度'],
  ['r', '°', '旋转角度'],
];

/**
 * The keys also pick the pictures in `ORDER_ICONS`, and come back from the menu as plain strings.
 * The cast to `OrderCommand` holds because the menu is filled from this list alone.
 */
const ORDERS: readonly [OrderCommand, title: string][] = [
  ['zIndex_top', '置顶'],
  ['zIndex_bottom', '置底'],
  ['zIndex_top_one', '上移一层'],
  ['zIndex_bottom_one', '下移一层'],
];

const ALIGNMENTS: readonly [AlignCommand, title: string][] = [
  ['left', '左对齐'],
  ['center', '水平居中'],
  ['right', '右对齐'],
  ['top', '顶部对齐'],
  ['middle', '垂直居中'],
  ['bottom', '底部对齐'],
  ['across', '水平等距'],
  ['down', '垂直等距'],
];

/** Between so many widgets there are gaps to make equal. */
const LEAST_SPREAD = 3;

/** The toolbar above the canvas. It shows the selection, and all it does is a step of the designer. */
export class MHeader {
  readonly el = h('div', 'lmchart-header').attr({ role: 'toolbar', 'aria-label': say('工具栏') });
  readonly #fields = new Map<Field, LmInputNumber>();
  readonly #group: ElementWrapper;
  readonly #split: ElementWrapper;
  readonly #equal: ElementWrapper;
  readonly #lock: ElementWrapper;
  readonly #clearGuides: ElementWrapper;
  readonly #orders: LmDropdown;
  readonly #aligns: LmDropdown;
  readonly #type: ElementWrapper;
  readonly #types: TypeChooser;
  /**
   * Stays set after the user has closed the dialog, so its `destroy` may be called once more after
   * the dialog has cleaned up by itself.
   */
  #phone?: { destroy(): void };
  readonly #release: Release;

  constructor(private readonly designer: Designer) {
    const { canvas } = designer;
    const layout = h('div', 'lmchart-h_layout');
    this.el.child(layout);
    for (const [name, prefix, title] of FIELDS) this.#fields.set(name, this.#field(layout.el, name, prefix, title));
    this.#line();
    this.#group = this.#button('组合', icons.GROUP_SVG, () => {
      if (!canvas.groupSelection()) LmMessage.warning(say('只有同一层级的图层可以组合'));
    });
    this.#split = this.#button('取消组合', icons.UNGROUP_SVG, () => canvas.ungroupSelection());
    this.#equal = this.#button('等宽高', icons.EQUAL_SIZE_SVG, () => canvas.equalWidthAndHeight());
    this.#lock = this.#button('锁定', UNLOCKED_SVG, () => canvas.toggleSelectionLock());
    this.#line();
    this.#orders = this.#menu('图层顺序', icons.LAYERS_SVG, (key) => canvas.zIndex(key as OrderCommand));
    this.#aligns = this.#menu('对齐', icons.ALIGN_SVG, (key) => this.#align(key as AlignCommand));
    this.#clearGuides = this.#button('清除参考线', icons.CLEAR_GUIDES_SVG, () =>
      canvas.updateCanvas({ guides: { horizontal: [], vertical: [] } }),
    );
    // The button does nothing by itself; its element is handed to the `TypeChooser`.
    this.#type = this.#button('更改类型', SWAP_SVG, () => {});
    this.#types = new TypeChooser(this.#type.el, designer);
    // Reports for phones alone are laid out as phones show them.
    if (designer.options.type === 3) {
      this.#line();
      this.#button('手机预览', icons.PHONE_SVG, () => {
        // Takes the earlier preview away first, so that the toolbar holds one at a time.
        this.#phone?.destroy();
        this.#phone = showPhonePreview(designer);
      });
    }
    // What is being typed belongs to the selection of that moment, not to the one that this press makes.
    this.#release = listen(
      window,
      'pointerdown',
      ({ target }) => {
        // Capturing on the window runs this before handlers on the elements below, so the field
        // loses focus while the old selection still stands. A press inside the layout fields is
        // left alone: moving from X to Y does not change the selection.
        const field = document.activeElement as HTMLElement | null;
        if (layout.contains(field) && !layout.contains(target as Node)) field!.blur();
      },
      { capture: true },
    );
    this.update();
    this.showSelection();
  }

  /**
   * Appends to the toolbar at once, as `#line` and `#menu` do, so the order of calls in the
   * constructor is the order that users see.
   */
  #button(title: string, picture: CleanHtml, run: () => void): ElementWrapper {
    const label = say(title);
    const button = h('button', 'lmchart-h_tool')
      .attr({ type: 'button', title: label, 'aria-label': label })
      .child(icon(picture))
      .on('click', run);
    this.el.child(button);
    return button;
  }

  #line(): void {
    this.el.child(h('span', 'lmchart-h_line'));
  }

  #menu(title: string, picture: CleanHtml, run: (key: string) => void): LmDropdown {
    const label = say(title);
    const trigger = h('button', 'lmchart-h_tool lmchart-h_tool-menu')
      .attr({ type: 'button', title: label, 'aria-label': label })
      .children(icon(picture), caretDownOutlined());
    return new LmDropdown(this.el.el, {
      children: trigger.el,
      placement: 'bottomLeft',
      // The menu has no entries yet; `showSelection` sets them, and again whenever the selection
      // is shown.
      onClick: ({ key }) => run(key),
    });
  }

  #field(holder: HTMLElement, name: Field, prefix: string, title: string): LmInputNumber {
    return new LmInputNumber(holder, {
      className: `lmchart-h_layout_input_i_${name}`,
      label: say(title),
      size: 'small',
      prefix,
      controls: false,
      lazy: true,
      ...((name === 'w' || name === 'h') && { min: 1 }),
      // An emptied field gives null, which changes nothing. Width and height start at 1, while
      // places and the angle have no lower limit here.
      onChange: (value) => value !== null && this.#place(name, value),
    });
  }

  /**
   * X and Y move the selection as a whole, the other fields give their value to each unlocked
   * widget. With widgets at x 150 and 400, typing X 50 moves them to 50 and 300; typing W 200
   * makes both 200 wide. `moveTo` gets the locked ones too, because they count for the common box,
   * and leaves them in place itself.
   */
  #place(name: Field, value: number): void {
    const { config, canvas } = this.designer;
    const locked = lockedWidgets(config);
    const ids = canvas.getSelection().ids.filter((id) => !locked.has(id));
    const next =
      name === 'x' || name === 'y'
        ? moveTo(config, canvas.getSelection().ids, name, value)
        : fitTabs(patchPlaces(config, ids, name === 'r' ? { rotate: value } : { [name]: value }), config);
    this.designer.edit({ kind: 'layoutUpdate', chartIds: ids }, next);
  }

  #align(command: AlignCommand): void {
    const { config, canvas } = this.designer;
    const { ids } = canvas.getSelection();
    this.designer.edit({ kind: 'layoutUpdate', chartIds: ids }, align(config, ids, command));
  }

  /** Shows where the selection lies, and how large it is. */
  showPlace(box: CanvasEvents['chartEchoLayout'][0]): void {
    // Keeps two decimals at most: 33.3333 is shown as 33.33.
    for (const [name, field] of this.#fields) field.setValue(Math.round(box[name] * 100) / 100);
  }

  showSelection(): void {
    const { canvas } = this.designer;
    const { ids, chartGroupId } = canvas.getSelection();
    // The designer hears of a step only after the canvas shows it.
    const locked = lockedWidgets(canvas.getConfig());
    // Also true when nothing is selected, since `every` holds for an empty list. One unlocked
    // widget is enough to keep the fields usable.
    const isFixed = ids.every((id) => locked.has(id));
    for (const [name, field] of this.#fields) {
      // The angle is for one widget alone: `#place` would give several the same angle instead of
      // turning them together.
      field.setDisabled(isFixed || (name === 'r' && ids.length > 1));
      // Without this the numbers of the last selection would remain.
      if (ids.length === 0) field.setValue(null);
    }
    // Counts selected layers, not widget ids, unlike the tools below.
    this.#group.disabled(canvas.selectedLayers.length < 2);
    this.#split.disabled(chartGroupId === null);
    this.#equal.disabled(ids.length < 2);
    this.#type.disabled(ids.length !== 1);
    // Keeps the chooser from staying open over another selection.
    this.#types.hide();
    // The label names what a press will do, the picture and `aria-pressed` tell the present state:
    // a locked selection shows the closed lock under the label for unlocking.
    const isLocked = canvas.getSelectionLockState();
    const label = say(isLocked ? '解锁' : '锁定');
    this.#lock.disabled(ids.length === 0).attr({ title: label, 'aria-label': label, 'aria-pressed': isLocked });
    this.#lock.el.replaceChildren(icon(isLocked ? LOCKED_SVG : UNLOCKED_SVG));
    const entry = (key: string, title: string, picture: CleanHtml, disabled: boolean) => ({
      key,
      disabled,
      label: h('span', 'lmchart-h_entry').children(icon(picture), h('span').innerText(say(title))).el,
    });
    this.#orders.setItems(ORDERS.map(([key, title]) => entry(key, title, icons.ORDER_ICONS[key], ids.length === 0)));
    this.#aligns.setItems(
      ALIGNMENTS.map(([key, title]) => {
        // Spreading leaves the outermost two in place, so with two widgets nothing would move. The
        // other commands need just a second widget to line up with.
        const least = key === 'across' || key === 'down' ? LEAST_SPREAD : 2;
        return entry(key, title, icons.ALIGN_ICONS[key], ids.length < least);
      }),
    );
  }

  /** Shows the record of the moment. */
  update(): void {
    // Reads the designer's config, where `showSelection` reads the canvas's. The button is hidden,
    // not disabled, while there are no guides in either direction.
    const { horizontal, vertical } = guidesOf(this.designer.config);
    this.#clearGuides.is_show(horizontal.length + vertical.length > 0);
  }

  destroy(): void {
    // The listener sits on the window, so removing the toolbar's element would not end it.
    this.#release();
    for (const field of this.#fields.values()) field.destroy();
    this.#phone?.destroy();
    this.#types.destroy();
    this.#orders.destroy();
    this.#aligns.destroy();
    this.el.el.remove();
  }
}
