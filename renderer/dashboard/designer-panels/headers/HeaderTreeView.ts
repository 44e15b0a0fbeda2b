/*
 * Shows header groups and fields as nested elements that can be switched, renamed, dragged, moved
 * by keys and removed. The DOM holds the state: names, types and visibility stand in data
 * attributes, order and nesting in the elements themselves, and `read` walks them into flat lists.
 * Two maps beside it keep the switches by node id and the Sortables by holder, so that they can be
 * destroyed with their elements. Edits end in `changed`, whose listener may call `read` at once.
 * `render` comes first, since it makes the root sortable.
 */
import Sortable from 'sortablejs';
import { chartshow } from '../../../charts/core/base/chartshow';
import { cssPrefix } from '../../../charts/core/base/cssPrefix';
import { columnRename } from '../../../charts/core/data/columns';
import type { CleanHtml } from '../../../kernel/html/markup';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { CALENDAR_SVG, DELETE_OUTLINED_SVG, EDIT_OUTLINED_SVG, icon } from '../../../widgets/base/icons';
import { iconButton } from '../../../widgets/button/iconButton';
import { LmInput } from '../../../widgets/input/LmInput';
import { GROUP, type HeaderEntry, type HeaderNode, normalizeNodeType } from '../../records/headerTree';
import { cSwitch } from '../cSwitch';
import { dragHandle, moveRow } from '../dragHandle';
import { NUMBER_SVG, OPEN_FOLDER_SVG, TEXT_SVG } from '../icons';

/** A field of the header list together with its group. */
export interface HeaderColumn extends HeaderEntry {
  /**
   * Name and id of the group directly around the field; both are undefined for a field outside any
   * group.
   */
  pname?: string;
  cid?: string;
}

/** The tree as a list, each group before all that lies in it, and its fields alone. */
export interface ReadTree {
  list: HeaderEntry[];
  columns: HeaderColumn[];
}

interface TreeOptions {
  /** Whether fields and groups can be hidden, and fields get other names. */
  hasSwitches: boolean;
  /**
   * Called after an edit is complete in the DOM. `render` and `clear` don't call it.
   */
  changed(): void;
}

const NODE = `${cssPrefix}-heads_node`;
const TYPE_ICONS: Record<string, CleanHtml> = { 1: CALENDAR_SVG, 2: NUMBER_SVG };

/** The header groups and fields of a table as rows that can be dragged into each other. */
export class HeaderTreeView {
  readonly el = h('div', `${cssPrefix}-heads_tree`).el;
  /**
   * By node id, so ids have to be unique within the tree: a second node with the same id would
   * take the place of the first one's switch here, and `clear` would miss that.
   */
  private readonly switches = new Map<string, cSwitch>();
  /**
   * Holds the root and the groups but no fields; `moveByKey` relies on this to tell whether a
   * neighbour can take a header in.
   */
  private readonly sortables = new Map<Element, Sortable>();

  constructor(private readonly options: TreeOptions) {}

  render(nodes: readonly HeaderNode[]): void {
    this.clear();
    this.makeSortable(this.el);
    this.el.append(...nodes.map((node) => this.createNode(node)));
  }

  append(node: HeaderNode): void {
    this.el.append(this.createNode(node));
    this.options.changed();
  }

  showAll(): void {
    this.setShownWithin(this.el, true);
    this.options.changed();
  }

  read(): ReadTree {
    const list: HeaderEntry[] = [];
    const columns: HeaderColumn[] = [];
    // Goes depth first and adds a group before its children, so a `pid` in the list points to an
    // entry further up. For Outer > Inner > Amount the list has these three in turn, and the
    // columns have Amount alone with Inner as its `pname`.
    const walk = (holder: Element, group?: HeaderEntry) => {
      for (const element of nodesOf(holder)) {
        const { type, id = '', name = '', fieldName, show } = element.dataset;
        // Data attributes are texts, hence the comparison. Without switches `data-show` is never
        // written, and `show` reads as false.
        const own = { name, id, pid: group?.id, type: normalizeNodeType(type), show: show === 'true' };
        const entry: HeaderEntry = fieldName === undefined ? own : { ...own, fieldName };
        list.push(entry);
        if (entry.type === GROUP) walk(element, entry);
        else columns.push({ ...entry, pname: group?.name, cid: group?.id });
      }
    };
    walk(this.el);
    return { list, columns };
  }

  clear(): void {
    for (const control of this.switches.values()) control.destroy();
    this.switches.clear();
    for (const sortable of this.sortables.values()) sortable.destroy();
    this.sortables.clear();
    this.el.replaceChildren();
  }

  private createNode(node: HeaderNode): HTMLElement {
    const isGroup = node.type === GROUP;
    const element = h('div', `${NODE} ${NODE}_group ${isGroup ? '' : `${NODE}_item`}`).attr({
      'data-type': node.type,
      'data-id': node.id,
      'data-name': node.name,
      'data-field-name': node.fieldName ?? null,
      'data-aggregate': node.aggregate == null ? null : String(node.aggregate),
    }).el;
    // The label may show the name together with its aggregate, while `data-name` keeps the bare
    // name. `read` and `rename` use the latter, so the addition doesn't get into what is stored.
    const label = h('span', `${cssPrefix}-span-name`).innerText(columnRename(node.name, node.aggregate));
    const row = h('div', `${NODE}_edit`);
    const { hasSwitches } = this.options;
    const buttons = h('span', `${NODE}_buttons ${NODE}_buttons_custom`);
    if (hasSwitches) buttons.child(this.createSwitch(element, node).el);
    if (hasSwitches || isGroup) {
      const edit = iconButton(EDIT_OUTLINED_SVG, chartshow.t('bianji'), () => this.rename(element, row, label));
      buttons.child(edit.addClass(isGroup ? '' : `${cssPrefix}-button_icon_margin-left`));
    }
    if (isGroup)
      buttons.child(iconButton(DELETE_OUTLINED_SVG, chartshow.t('shanchu'), () => this.removeGroup(element)));
    row.children(
      dragHandle((key) => this.moveByKey(element, key), node.name, cssPrefix),
      h('span', `${cssPrefix}-type_img_main`).child(
        icon(isGroup ? OPEN_FOLDER_SVG : (TYPE_ICONS[String(node.data_type)] ?? TEXT_SVG), `${cssPrefix}-type_img`),
      ),
      label,
      buttons,
      h('span', `${NODE}_placeholder`),
    );
    // The row goes in before the children, which lie inside the group's own element. Moving or
    // removing that element therefore takes along all that is in it.
    element.append(row.el, ...node.children.map((child) => this.createNode(child)));
    if (isGroup) this.makeSortable(element);
    return element;
  }

  private createSwitch(element: HTMLElement, { id, show }: HeaderNode): cSwitch {
    const control = new cSwitch({ key: id, default: show });
    element.dataset.show = String(show);
    control.on('config_update', ({ value }) => {
      // The attribute is what `read` looks at, so it has to follow the switch before `changed` is
      // called. For a group the new value also goes to everything inside; a field has no nodes
      // within it.
      element.dataset.show = String(value);
      this.setShownWithin(element, value);
      this.options.changed();
    });
    this.switches.set(id, control);
    return control;
  }

  /** Shows or hides all headers inside a node, or all there are. */
  private setShownWithin(holder: Element, show: boolean): void {
    // Finds nodes at any depth, but not the holder itself. Attribute and switch are set together,
    // or the tree would show one state and `read` would give another.
    for (const element of holder.querySelectorAll<HTMLElement>(`.${NODE}`)) {
      element.dataset.show = String(show);
      this.switches.get(element.dataset.id!)?.setValue(show);
    }
  }

  /** Headers go from one holder to any other. Those that come into a group are shown or hidden as it is. */
  private makeSortable(holder: HTMLElement): void {
    const sortable = Sortable.create(holder, {
      group: `${cssPrefix}-heads`,
      // Its own, and not the row of a group: nothing goes before that.
      draggable: `>.${NODE}`,
      handle: `.${cssPrefix}-drag_handle`,
      animation: 150,
      swapThreshold: 0.65,
      onEnd: ({ to }) => this.moved(to),
    });
    this.sortables.set(holder, sortable);
  }

  private moved(to: HTMLElement): void {
    // A field that was shown and is dropped into a hidden group becomes hidden. One that goes out
    // to the root keeps the state it had.
    if (to !== this.el && this.options.hasSwitches) this.setShownWithin(to, to.dataset.show === 'true');
    this.options.changed();
  }

  /** Up and down among its neighbours, right into the group before it, and left out of its own. */
  private moveByKey(element: HTMLElement, key: string): boolean {
    const [holder, before] = [element.parentElement!, element.previousElementSibling];
    // Becomes the last entry of that group. For the first header in a group the element before it
    // is the group's row, which has no Sortable, so this branch is passed over.
    if (key === 'ArrowRight' && before instanceof HTMLElement && this.sortables.has(before)) before.append(element);
    else if (key === 'ArrowLeft' && holder !== this.el) holder.after(element);
    else if (!moveRow(element, key, (neighbour) => neighbour.matches(`.${NODE}`))) return false;
    this.moved(element.parentElement!);
    return true;
  }

  private rename(element: HTMLElement, row: ElementWrapper, label: ElementWrapper): void {
    const holder = h('div', `${NODE}_input_wrap`);
    // The row is hidden rather than replaced, so its switch and listeners are still there when it
    // comes back.
    row.hide().el.before(holder.el);
    const input = new LmInput(holder.el, {
      size: 'small',
      variant: 'outlined',
      defaultValue: element.dataset.name,
      classNames: { root: `${NODE}_input` },
      onPressEnter: () => input.blur(),
      // The one place where a name is taken over. Enter and Escape both get here by blurring the
      // input, which is then destroyed along with its holder.
      onBlur: () => {
        const name = input.getValue();
        element.dataset.name = name;
        label.innerText(columnRename(name, element.dataset.aggregate));
        row.show();
        input.destroy();
        holder.el.remove();
        this.options.changed();
      },
    });
    // Escape gives up the new name, not the whole dialog.
    holder.on('keydown', (event) => {
      // While text is being composed, Escape belongs to the input method and is left to it.
      if (event.key !== 'Escape' || event.isComposing) return;
      event.stopPropagation();
      // Puts the old name back before the blur, so that `onBlur` writes the same name again.
      input.setValue(element.dataset.name);
      input.blur();
    });
    input.focus();
    input.select();
  }

  /** The fields of the group stay, at the end of the table's headers. */
  private removeGroup(group: HTMLElement): void {
    // Moves the fields out first, from any depth and in their order. The loop below then meets
    // only the group and the groups inside it, and the switches of the fields live on.
    this.el.append(...group.querySelectorAll(`.${NODE}_item`));
    for (const element of [group, ...group.querySelectorAll<HTMLElement>(`.${NODE}`)]) {
      this.switches.get(element.dataset.id!)?.destroy();
      this.switches.delete(element.dataset.id!);
      this.sortables.get(element)?.destroy();
      this.sortables.delete(element);
    }
    group.remove();
    this.options.changed();
  }
}

/**
 * Direct children only, which leaves out a group's own row and the holder of a rename input.
 * Deeper nodes are reached by the recursion in `read`.
 */
const nodesOf = (holder: Element) =>
  [...holder.children].filter((child): child is HTMLElement => child.matches(`.${NODE}`));
