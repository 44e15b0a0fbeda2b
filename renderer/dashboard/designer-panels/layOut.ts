import './form.css';
import { FOCUSABLE } from '../../widgets/base/focusable';
import { type ElementWrapper, h } from '../../widgets/base/h';
import { icon, RIGHT_OUTLINED_SVG, STATUS_ICONS } from '../../widgets/base/icons';
import { labelContent } from '../../widgets/base/ValueWidget';
import { LmTooltip } from '../../widgets/popover/LmTooltip';
import { choiceOf, chosenValue, showsFor } from './choices';
import type { Form, PanelContext, SchemaItem } from './contracts';
import { applyLinks, linkage } from './links';
import type { PropertyControl } from './PropertyControl';
import { factoryOf } from './registry';
import { cssPrefix } from './toolkit';

/** One setting with those that depend on it, a group of settings below a name, or what a dialog edits. */
interface Row {
  readonly item: SchemaItem;
  readonly path: string;
  readonly el: HTMLElement;
  /** The control has its place here. Only settings have one. */
  readonly place?: ElementWrapper;
  readonly label?: ElementWrapper;
  readonly rows: readonly Row[];
  isShown: boolean;
  control?: PropertyControl<unknown>;
  tip?: HTMLElement;
}

/** Where a setting stands: the keys of the groups around it. */
interface Place {
  path: string;
  section?: string;
}

const join = (path: string, key: string | undefined) => [path, key].filter(Boolean).join('.');

/** The switch that says whether a part is there at all. It stands beside the name of that part. */
const isMainSwitch = ({ key, widget }: SchemaItem) => key === 'show' && widget !== undefined;

/** Which sections the author has opened and closed, for the next widget too. */
const openSections = new Map<string, boolean>();

/** Rows belong to their items: settings of the same key, one in each group, come and go by themselves. */
class PropertyForm implements Form {
  readonly el = h('div', `${cssPrefix}-form`).el;
  private readonly all: Row[] = [];
  private readonly ends: (() => void)[] = [];

  constructor(
    items: readonly SchemaItem[],
    private readonly context: PanelContext,
    private readonly changed: (item: SchemaItem, path: string) => void,
    private readonly tried: (isOver: boolean) => void,
  ) {
    // All rows first: settings may refer to each other.
    const parts = items.map((item) =>
      isSection(item)
        ? { title: titleOf(item), rows: this.rowsOf(namedItemsOf(item), { path: item.key ?? '', section: item.key }) }
        : { rows: this.rowsOf([item], { path: '' }) },
    );
    let hasSections = false;
    for (const { title, rows } of parts) {
      if (rows.length === 0) continue;
      if (title !== undefined) {
        this.el.append(this.createSection(title, rows, !hasSections));
        hasSections = true;
        continue;
      }
      this.el.append(...rows.map(({ el }) => el));
      for (const row of rows) this.show(row, true);
    }
  }

  get isEmpty(): boolean {
    return !this.all.some(({ place }) => place);
  }

  find(path: string): Row | undefined {
    return (
      this.all.find((row) => row.path === path) ??
      // Links name a setting by its section alone.
      this.all.find(({ item }) => `${item.pkey}.${item.key}` === path)
    );
  }

  set(path: string, value: unknown, tell = false): void {
    const row = this.find(path);
    if (!row) return;
    row.item.default = value;
    if (row.control) {
      row.control.setValue(value);
      this.follow(row);
    }
    if (tell) this.changed(row.item, row.path);
  }

  tryOut(values: ReadonlyMap<SchemaItem, unknown> | null): void {
    const items = [...(values?.keys() ?? [])];
    const own = items.map((item) => item.default);
    for (const item of items) item.default = values!.get(item);
    this.tried(!values);
    for (const [place, item] of items.entries()) item.default = own[place];
  }

  destroy(): void {
    for (const end of this.ends.splice(0)) end();
    for (const { control } of this.all) control?.destroy();
    this.el.remove();
  }

  private createSection(title: string, rows: readonly Row[], isFirst: boolean): HTMLElement {
    const name = `${cssPrefix}-section`;
    const content = h('div', `${name}_content content`).children(...rows.map(({ el }) => el));
    const header = h('button', `${name}_title title`)
      .attr('type', 'button')
      .children(icon(RIGHT_OUTLINED_SVG, `${name}_caret`), h('span').innerText(title));
    const section = h('section', name).children(header, content);
    let isOpen = openSections.get(title) ?? isFirst;
    const update = () => {
      header.attr('aria-expanded', isOpen);
      content.el.hidden = !isOpen;
      // Most sections are never opened: their controls are built when they are.
      if (isOpen) for (const row of rows) this.show(row, true);
    };
    header.on('click', () => {
      isOpen = !isOpen;
      openSections.set(title, isOpen);
      update();
    });
    update();
    return section.el;
  }

  private rowsOf(items: readonly SchemaItem[], place: Place): Row[] {
    return items.flatMap((item) => this.createRow(item, place) ?? []);
  }

  private createRow(item: SchemaItem, { path, section }: Place): Row | undefined {
    const own = join(path, item.key);
    const children = item.children ?? [];
    if (item.widget === undefined && !item.children) {
      if (item.key !== undefined) {
        this.all.push({ item, path: own, el: h('div').el, rows: [], isShown: false });
        item.pkey ??= section;
      }
      return undefined;
    }
    if (item.widget === undefined) {
      const rows = this.rowsOf(children, { path: own, section: item.key ?? section });
      return rows.length > 0 ? this.createGroup(item, own, rows) : undefined;
    }
    if (!factoryOf(item)) return undefined;
    item.pkey ??= section;
    // What depends on a setting is stored beside it.
    const rows = this.rowsOf(children, { path, section });
    const name = `${cssPrefix}-row`;
    const place = h('div', `${name}_control`);
    const label = h('span', `${name}_label`).innerText(item.title ?? '');
    const line = h('div', `${name}_line`).children(label, place);
    const el = h('div', `${name} tabSecondeEl`).child(line);
    if (rows.length > 0) el.child(h('div', `${name}_below`).children(...rows.map((row) => row.el)));
    const row: Row = {
      item,
      path: own,
      el: el.el,
      place,
      label,
      rows,
      isShown: false,
      tip: this.createTip(item, label),
    };
    label.on('click', () => place.el.querySelector<HTMLElement>(FOCUSABLE)?.focus());
    this.all.push(row);
    return row;
  }

  private createGroup(item: SchemaItem, path: string, rows: readonly Row[]): Row {
    const name = `${cssPrefix}-group`;
    const el = h('div', name);
    const [first] = rows;
    if (item.title && isMainSwitch(first!.item)) {
      first!.el.querySelector(`.${cssPrefix}-row_label`)!.textContent = item.title;
      el.addClass(`${name}_switched`);
    } else if (item.title) el.child(h('div', `${name}_title`).innerText(item.title));
    el.children(...rows.map((row) => row.el));
    return { item, path, el: el.el, rows, isShown: false };
  }

  private createTip({ tip }: SchemaItem, label: ElementWrapper): HTMLElement | undefined {
    if (!tip) return undefined;
    const mark = icon(STATUS_ICONS.info, `${cssPrefix}-row_tip`);
    label.child(mark);
    const tooltip = new LmTooltip(mark, { title: tip });
    this.ends.push(() => tooltip.destroy());
    return mark;
  }

  /** Shows or hides a row. Its control is built when it is seen for the first time. */
  private show(row: Row, isShown: boolean): void {
    row.isShown = isShown;
    row.el.hidden = !isShown;
    if (!isShown) return;
    if (!row.place) for (const one of row.rows) this.show(one, true);
    else {
      if (!row.control) this.build(row);
      this.follow(row);
    }
  }

  private build(row: Row): void {
    const { item, path, place, label } = row;
    const control = factoryOf(item)!(item, this.context, this);
    row.control = control;
    row.el.classList.toggle(`${cssPrefix}-row_wide`, control.isWide);
    place!.child(control.el);
    labelContent(place!.el, label!.el);
    control.on('config_update', ({ value }) => {
      item.default = value;
      item.isOwn = true; // also where it is the very value of the theme
      applyLinks(choiceOf(item, value)?.props, this);
      linkage(item, this);
      this.follow(row);
      this.changed(item, path);
    });
    linkage(item, this, true);
  }

  /** Brings tip and dependents up to date with the value of a setting. */
  private follow({ item, rows, tip }: Row): void {
    const value = chosenValue(item);
    if (tip) {
      const { titleTipValues = [] } = item;
      tip.hidden = titleTipValues.length > 0 && !titleTipValues.some((one) => String(one) === String(value));
    }
    for (const row of rows) this.showDependent(row, value);
  }

  private showDependent(row: Row, value: unknown): void {
    if (row.place) {
      this.show(row, showsFor(row.item.show, value));
      return;
    }
    // A group without a control follows the setting above it with all that it holds.
    for (const one of row.rows) this.showDependent(one, value);
    row.isShown = row.rows.some(({ isShown }) => isShown);
    row.el.hidden = !row.isShown;
  }
}

const isSection = ({ widget, title, children }: SchemaItem) =>
  widget === undefined && Boolean(title) && children !== undefined;

/** What belongs to no part of the drawing library stands below one key, in a section for each part. */
const isExtension = ({ key, children }: SchemaItem) => key === 'extensions' && Boolean(children?.[0]?.title);

const titleOf = (section: SchemaItem) => (isExtension(section) ? section.children![0]!.title! : section.title!);

/** The items of a section, whose name needs not stand twice. */
const namedItemsOf = (section: SchemaItem): readonly SchemaItem[] => {
  const children = section.children!;
  if (!isExtension(section)) return children;
  const [first, ...others] = children;
  return first!.widget === undefined ? [{ ...first!, title: undefined }, ...others] : children;
};

/** `tried` is called while the items hold what a dialog tries out, and once more when that is over. */
export const layOut = (
  items: SchemaItem[],
  context: PanelContext,
  changed: (item: SchemaItem, path: string) => void,
  tried: (isOver: boolean) => void = () => {},
): Form => new PropertyForm(items, context, changed, tried);
