/*
 * Lets the author put a table's headers into groups in a modal window. Each opening builds the
 * tree from the stored entries in `option.default` and the owner's columns, and the tree view
 * holds the edits while the window is open. Confirming reads the tree, stores the list and reports
 * it as one `config_update`; cancelling only closes the window, and the next opening builds the
 * tree again.
 */
import './designer-panels.css';
import { chartshow } from '../../charts/core/base/chartshow';
import { cssPrefix } from '../../charts/core/base/cssPrefix';
import { h } from '../../widgets/base/h';
import { icon, PLUS_OUTLINED_SVG } from '../../widgets/base/icons';
import { LmButton } from '../../widgets/button/LmButton';
import { LmModal } from '../../widgets/modal/LmModal';
import { createTreeData, GROUP, type HeaderEntry, type HeaderField } from '../records/headerTree';
import { type HeaderColumn, HeaderTreeView } from './HeaderTreeView';
import { COG_SVG } from './icons';
import { type ControlOptions, PropertyControl } from './PropertyControl';

/**
 * `value` is what the control stores itself. `columns` comes from the same reading of the tree,
 * but is only passed on to listeners.
 */
interface HeaderChange {
  key: string;
  value: HeaderEntry[];
  columns: HeaderColumn[];
}

/** The panel that the control belongs to. It knows the table's fields before the dialog opens. */
interface HeaderOwner {
  dataConfig?: { columns?: readonly HeaderField[] };
}

/** What the window keeps beside the header tree, in pixels. */
const WINDOW_MARGIN = 180;

/** A cog that opens the dialog in which the headers of a table are put into groups. */
export class MulHades extends PropertyControl<readonly HeaderEntry[], HeaderChange> {
  readonly el: HTMLElement;
  /**
   * Field initialisers run right after `super` returns, so the tree and the list of buttons exist
   * when the constructor calls `renderContent`.
   */
  private readonly tree = new HeaderTreeView();
  private readonly modal: LmModal;
  private readonly buttons: LmButton[] = [];
  /** Goes on counting as long as the control lives, so that no two new groups are called the same. */
  private nextGroup = 1;

  constructor(
    option: ControlOptions<readonly HeaderEntry[]>,
    private readonly parent: HeaderOwner,
  ) {
    super(option);
    // The window has no footer, because the content brings its own two buttons. A click beside the
    // window does not close it, so edits are not lost that way.
    this.modal = new LmModal({
      title: chartshow.t('biaotoufenzupeizhi'),
      content: this.renderContent(),
      footer: null,
      closable: true,
      maskClosable: false,
      width: 520,
      className: `${cssPrefix}-mulheads_modal_wrapper`,
      classNames: { root: `${cssPrefix}-mulheads_modal_root` },
    });
    const cog = h('button', `${cssPrefix}-icon_button`)
      .attr({ type: 'button', title: chartshow.t('biaotoufenzupeizhi') })
      .child(icon(COG_SVG))
      .on('click', () => this.dialogShow());
    this.el = h('div').css('textAlign', 'right').child(cog).el;
  }

  show(): void {
    this.el.style.display = '';
  }

  hide(): void {
    this.el.style.display = 'none';
  }

  getValue(): readonly HeaderEntry[] | undefined {
    // The last stored headers, without edits in an open window that are not confirmed yet.
    return this.option.default;
  }

  /** For the next opening of the dialog. */
  setValue(headers: readonly HeaderEntry[] | undefined): void {
    this.option.default = headers;
  }

  /** The stored header of a field, or false. */
  isheads({ uuid }: Pick<HeaderField, 'uuid'>): HeaderEntry | false {
    // Compares top-level entries only, and does not go down into the `children` of groups.
    return this.option.default?.find(({ id }) => id === uuid) ?? false;
  }

  dialogShow(): void {
    // The tree scrolls within what the window leaves free: a page 900 pixels high gives it 720. At
    // 180 or less the difference is no usable height, so a relative one takes over.
    const height = document.documentElement.clientHeight - WINDOW_MARGIN;
    this.tree.el.style.maxHeight = height > 0 ? `${height}px` : 'calc(100% - 30px)';
    // The columns are read from the owner at each opening and not in the constructor, so a change
    // of the table's fields in between is seen.
    this.tree.render(createTreeData(this.option.default, this.parent.dataConfig?.columns ?? []));
    this.modal.open();
  }

  destroy(): void {
    this.tree.clear();
    // The buttons were built by this control and only handed over inside the content, so they are
    // destroyed here one by one.
    for (const button of this.buttons) button.destroy();
    this.modal.destroy();
    this.el.remove();
  }

  /**
   * Runs while `modal` is still being constructed. The handlers may name `this.modal` only because
   * they read it on a click, when it has been assigned.
   */
  private renderContent(): HTMLElement {
    const link = (text: string, className: string, onClick: () => void) =>
      h('button', className).attr('type', 'button').children(text).on('click', onClick);
    const add = link('', '', () => this.addGroup()).children(
      icon(PLUS_OUTLINED_SVG, `${cssPrefix}-add-group_icon`),
      chartshow.t('xinjianbiaotoufenzu'),
    );
    const showAll = link(chartshow.t('quanbuxianshi'), '', () => this.tree.showAll());
    const bar = h('div', `${cssPrefix}-add-group`).children(add, showAll);

    const actions = h('div', `${cssPrefix}-mulheads_modal_actions`);
    // Each button puts itself into `actions` and is noted in `buttons` for `destroy`. The pair
    // holds the endings of two class names, for the button and for its label.
    const button = (key: string, type: 'default' | 'primary', [root, label]: string[], onClick: () => void) => {
      const children = h('span', `${cssPrefix}-ae_md_a_${label}`).innerText(chartshow.t(key)).el;
      const classNames = { root: `${cssPrefix}-ae_md_a_${root}` };
      this.buttons.push(new LmButton(actions.el, { type, children, classNames, onClick }));
    };
    button('quxiao', 'default', ['cancel', 'c_span'], () => this.modal.close());
    button('queding', 'primary', ['ok', 'o_span'], () => this.confirm());
    return h('div', `${cssPrefix}-mulheads_modal`).children(
      h('div', `${cssPrefix}-mulheads_modal_content`).children(bar, this.tree.el),
      actions,
    ).el;
  }

  private addGroup(): void {
    // The first group gets the number 1, the next one 2, even if the first was removed or the
    // window cancelled. The random id tells groups apart when their names are alike, as after a
    // new control has begun at 1 again.
    const name = `新建分组${this.nextGroup++}`;
    this.tree.append({ name, id: crypto.randomUUID(), type: GROUP, show: true, children: [] });
  }

  private confirm(): void {
    const { list, columns } = this.tree.read();
    // Stored before the event, so a listener that calls `getValue` gets the new headers already.
    this.option.default = list;
    this.trigger('config_update', { key: this.option.key, value: list, columns });
    this.modal.close();
  }
}
