import { iconButton } from '../../../widgets/button/iconButton';
import './headers.css';
import { chartshow } from '../../../charts/core/base/chartshow';
import { cssPrefix } from '../../../charts/core/base/cssPrefix';
import { recordsIn } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { icon, PLUS_OUTLINED_SVG } from '../../../widgets/base/icons';
import { createTreeData, GROUP, normalizeNodeType } from '../../records/headerTree';
import type { Form, PanelContext, SchemaItem } from '../contracts';
import { COG_SVG } from '../icons';
import { openDialog } from '../openDialog';
import { PropertyControl } from '../PropertyControl';
import { shownFields } from '../texts/fields';
import { t } from '../toolkit';
import { HeaderTreeView, type ReadTree } from './HeaderTreeView';

/** What stands around the tree in its window, in pixels. */
const WINDOW_MARGIN = 180;

/** A cog that opens the dialog in which the bound fields are put into groups. */
export abstract class FieldGroups<
  Entry,
  Change extends { key: string; value: readonly Entry[] },
> extends PropertyControl<readonly Entry[], Change> {
  readonly el: HTMLElement;
  /** Goes on counting as long as the control lives, so that no two new groups are called the same. */
  private nextGroup = 1;

  constructor(
    protected readonly item: SchemaItem,
    private readonly context: PanelContext,
    private readonly form?: Form,
    private readonly hasSwitches = false,
  ) {
    const { key = '', title = '', disabled } = item;
    super({ key, default: item.default as Entry[] });
    const cog = iconButton(COG_SVG, title, () => void this.edit()).attr({ disabled: disabled ? '' : null });
    this.el = h('div').css('textAlign', 'right').child(cog).el;
  }

  /** What is stored and reported of a confirmed tree. */
  protected abstract changeOf(tree: ReadTree): Change;

  getValue(): readonly Entry[] | undefined {
    return this.option.default;
  }

  /** For the next opening of the dialog. */
  setValue(entries: readonly Entry[] | undefined): void {
    this.option.default = entries;
  }

  destroy(): void {
    this.el.remove();
  }

  private async edit(): Promise<void> {
    const { item, form, hasSwitches } = this;
    const tree = new HeaderTreeView({
      hasSwitches,
      changed: () => form?.tryOut(new Map([[item, this.changeOf(tree.read()).value]])),
    });
    const height = document.documentElement.clientHeight - WINDOW_MARGIN;
    tree.el.style.maxHeight = height > 0 ? `${height}px` : 'calc(100% - 30px)';
    const { indexs, columns } = this.context.fields();
    const fields = shownFields({ indexs: item.noIndexs ? [] : indexs, columns });
    // Where fields can't get other names, those that are stored are no author's.
    const stored = recordsIn(this.option.default).map((entry) =>
      hasSwitches || normalizeNodeType(entry.type) === GROUP ? entry : { ...entry, name: '' },
    );
    tree.render(createTreeData(stored, fields));
    const link = (onClick: () => void) => h('button').attr('type', 'button').on('click', onClick);
    const add = link(() => {
      const name = t('xinjianfenzu', { number: this.nextGroup++ });
      tree.append({ name, id: crypto.randomUUID(), type: GROUP, show: true, children: [] });
    });
    const bar = h('div', `${cssPrefix}-add-group`).children(
      add.children(icon(PLUS_OUTLINED_SVG, `${cssPrefix}-add-group_icon`), chartshow.t('xinjianbiaotoufenzu')),
      hasSwitches ? link(() => tree.showAll()).innerText(chartshow.t('quanbuxianshi')) : null,
    );
    const change = await openDialog({
      title: item.title ?? chartshow.t('biaotoufenzupeizhi'),
      width: 520,
      content: h('div', `${cssPrefix}-mulheads_modal`).children(bar, tree.el).el,
      isBeside: true,
      read: () => this.changeOf(tree.read()),
      end: () => tree.clear(),
    });
    if (!change) {
      form?.tryOut(null);
      return;
    }
    this.option.default = change.value;
    this.trigger('config_update', change);
  }
}
