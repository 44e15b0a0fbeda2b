/*
 * Draws the dataset list beside a report and hands its fields to the design. The constructor
 * builds the bar and search box once; the list is rebuilt by `draw` when the design announces
 * 'datasets' or the search text changes. Each draw makes a row per dataset with its field rows and
 * its own menu. Adding, editing and deleting go to the design, and the panel alters no dataset
 * itself. Names of unfolded datasets are kept apart from the rows, so they outlast a redraw.
 * `destroy` ends the subscription and the widgets.
 */
import './data.css';
import type { ReportDatasetEntry } from '../../../contracts/sheet';
import type { Id } from '../../../contracts/widget';
import { h } from '../../../widgets/base/h';
import { CALENDAR_SVG, icon, lines, PLUS_OUTLINED_SVG, RIGHT_OUTLINED_SVG } from '../../../widgets/base/icons';
import { displayText } from '../../../widgets/base/texts';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmDropdown } from '../../../widgets/dropdown/LmDropdown';
import { LmInput } from '../../../widgets/input/LmInput';
import { typeOfColumn } from '../engine/bindings';
import type { Design } from '../engine/Design';
import type { DraggedField } from '../engine/fieldDrag';
import { type Field, fieldsOf, idOf, Kind } from '../engine/sources';

const NAME = 'lm-report-data';

const REFRESH_SVG = lines('M13 8a5 5 0 1 1-1.5-3.5L13 6', 'M13 2v4H9');
const MORE_SVG = lines('M8 3.2v.1', 'M8 8v.1', 'M8 12.8v.1');
const TEXT_SVG = lines('M3 4V2.8h10V4', 'M8 2.8v10.4', 'M6 13.2h4');
const NUMBER_SVG = lines('M6 2.4 4.6 13.6', 'M11.4 2.4 10 13.6', 'M2.6 5.8h11.2', 'M2.2 10.2h11.2');
/**
 * Keyed by a field's `data_type`; `fieldRow` takes the text icon for a type that has no entry
 * here.
 */
const ICONS: Record<Id, typeof TEXT_SVG> = { 1: CALENDAR_SVG, 2: NUMBER_SVG, 3: TEXT_SVG };

/** The kinds of data that a report can be made of. */
const KINDS = [
  { key: Kind.Form, label: '数据表' },
  { key: Kind.Api, label: 'API 接口' },
  { key: Kind.Json, label: 'JSON 数据' },
];

/**
 * The datasets of the report with their fields, which the author drags onto cells, or puts into the selected one with Enter
 * or a double click.
 */
export class DataPanel {
  readonly el = h('div', NAME).el;
  private readonly list = h('ul', `${NAME}-list`).el;
  /**
   * Holds dataset names, not elements, because every draw replaces the elements. A dataset that
   * comes back under the same name is unfolded again.
   */
  private readonly open = new Set<string>();
  /**
   * These live as long as the panel, whereas `menus` belong to the rows of the latest draw and go
   * with them.
   */
  private readonly widgets: { destroy(): void }[];
  private menus: { destroy(): void }[] = [];
  private readonly refreshButton: LmButton;
  private readonly search: LmInput;
  private readonly release: () => void;

  constructor(
    private readonly design: Design,
    private readonly drag: (event: DragEvent, field: DraggedField) => void,
  ) {
    const bar = h('header', `${NAME}-bar`).child(h('h2').innerText(displayText('数据集'))).el;
    const place = h('span').el;
    const add = new LmButton(place, {
      type: 'link',
      size: 'small',
      icon: icon(PLUS_OUTLINED_SVG),
      children: displayText('添加'),
    });
    const menu = new LmDropdown(place, {
      items: KINDS.map(({ key, label }) => ({ key, label: displayText(label) })),
      // `add` compares with ===, so the key is turned into a number first, whichever form the
      // dropdown reports it in.
      onClick: ({ key }) => this.add(Number(key)),
    });
    bar.append(place);
    this.refreshButton = new LmButton(bar, {
      type: 'link',
      size: 'small',
      icon: icon(REFRESH_SVG),
      children: displayText('刷新'),
      onClick: () => void this.refresh(),
    });
    this.el.append(bar);
    this.search = new LmInput(this.el, {
      variant: 'filled',
      placeholder: displayText('搜索字段...'),
      label: displayText('搜索字段...'),
      allowClear: true,
      onInput: () => this.draw(),
    });
    this.el.append(this.list);
    this.widgets = [add, menu, this.refreshButton, this.search];
    // Keeps the function that ends the subscription; `destroy` calls it.
    this.release = design.on('datasets', () => this.draw());
  }

  /**
   * Nothing is drawn here: a new dataset appears in the list once the design announces 'datasets'.
   */
  private add(kind: number): void {
    if (kind === Kind.Json) void this.design.editRows();
    else if (kind === Kind.Api) this.design.pickServices();
    else this.design.pickSheets();
  }

  private async refresh(): Promise<void> {
    this.refreshButton.setLoading(true);
    await this.design.refreshDatasets();
    this.refreshButton.setLoading(false);
  }

  private draw(): void {
    // `splice(0)` empties the array while handing over its old menus, so each is destroyed once.
    // This has to come before the rows are built, since `datasetRow` pushes the new menus into the
    // same array.
    for (const menu of this.menus.splice(0)) menu.destroy();
    // Case and outer spaces don't count: " Amount " finds a field called "total_amount".
    const keyword = this.search.getValue().trim().toLowerCase();
    const { datasets } = this.design.report;
    // `datasetRow` gives undefined for a dataset without a match, and the empty array in its place
    // makes `flatMap` leave it out.
    this.list.replaceChildren(...datasets.flatMap((entry) => this.datasetRow(entry, keyword) ?? []));
    // This hint depends on the report alone. A search that finds nothing leaves the list blank.
    if (datasets.length === 0) {
      this.list.append(h('li', `${NAME}-empty`).innerText(displayText('添加数据集后，把字段拖到单元格中')).el);
    }
  }

  private datasetRow(entry: ReportDatasetEntry, keyword: string): HTMLElement | undefined {
    const { name, oname } = entry;
    // Only field names are searched, not the name of the dataset. An empty keyword is part of
    // every name, so all fields stay.
    const fields = fieldsOf(entry).filter((field) => field.name.toLowerCase().includes(keyword));
    // Without a keyword a dataset stays even if it has no fields, so that its menu can still be
    // reached.
    if (keyword && fields.length === 0) return undefined;
    // Whoever searches wants to see what was found, and afterwards where it was.
    if (keyword) this.open.add(name);
    // The second name is added only where it differs: "a" with oname "b" reads "a 【b】", and with
    // oname "a" just "a".
    const label = oname && oname !== name ? `${name} 【${oname}】` : name;
    const toggle = h('button', `${NAME}-name`).attr({ type: 'button', title: label });
    toggle.children(icon(RIGHT_OUTLINED_SVG), h('span').innerText(label));
    const row = h('li', `${NAME}-set`).el;
    const head = h('div', `${NAME}-head`).child(toggle).el;
    const body = h('ul', `${NAME}-fields`)
      .attr({ role: 'listbox', 'aria-label': label })
      .children(...fields.map((field) => this.fieldRow(name, field))).el;
    // Brings the fold state in `open` to the element and to `aria-expanded` together; it runs once
    // at the start and after each click.
    const show = () => {
      const isOpen = this.open.has(name);
      toggle.attr('aria-expanded', String(isOpen));
      body.hidden = !isOpen;
    };
    toggle.on('click', () => {
      // `delete` returns true if the name was in the set, which folds the dataset. Otherwise the
      // name is added, which unfolds it.
      if (!this.open.delete(name)) this.open.add(name);
      show();
    });
    show();
    this.menus.push(this.menuOf(entry, head));
    row.append(head, body);
    return row;
  }

  private menuOf(entry: ReportDatasetEntry, place: HTMLElement): { destroy(): void } {
    const more = h('button', `${NAME}-more`)
      .attr({ type: 'button', title: displayText('更多') })
      .child(icon(MORE_SVG));
    // JSON data can be edited whatever its source or id. Other data needs an id, must not come
    // from 'form' and must not be of the API kind; otherwise the menu offers deletion only. The
    // type goes through `Number`, so a stored "1" counts as 1.
    const canEdit =
      Number(entry.type) === Kind.Json ||
      (entry.source !== 'form' && Number(entry.type) !== Kind.Api && idOf(entry) !== undefined);
    return new LmDropdown(place, {
      children: more.el,
      placement: 'bottomRight',
      items: [
        ...(canEdit ? [{ key: 'edit', label: displayText('编辑') }] : []),
        { key: 'delete', label: displayText('删除') },
      ],
      onClick: ({ key }) => {
        if (key === 'delete') this.design.removeDataset(entry);
        else if (Number(entry.type) === Kind.Json) void this.design.editRows(entry);
        else this.design.options.editData(entry);
      },
    });
  }

  /**
   * `tabindex` lets the row take focus, without which Enter would never reach it.
   */
  private fieldRow(source: string, field: Field): HTMLElement {
    const row = h('li', `${NAME}-field`).attr({
      ...{ role: 'option', tabindex: 0, 'aria-selected': false },
      ...{ draggable: 'true', title: field.name },
    });
    // Dragging, double click and Enter share this one object, so all three bind the same source,
    // field and type.
    const dragged: DraggedField = { source, field: field.name, fieldType: typeOfColumn(field) };
    row.children(icon(ICONS[field.data_type] ?? TEXT_SVG), h('span').innerText(field.name));
    row.on('dragstart', (event: DragEvent) => this.drag(event, dragged));
    row.on('dblclick', () => this.design.bindSelected(dragged));
    row.on('keydown', (event) => {
      if (event.key !== 'Enter') return;
      event.preventDefault();
      this.design.bindSelected(dragged);
    });
    return row.el;
  }

  destroy(): void {
    // Comes first, so that no later 'datasets' event draws into widgets that are gone.
    this.release();
    for (const widget of [...this.widgets, ...this.menus]) widget.destroy();
    this.el.remove();
  }
}
