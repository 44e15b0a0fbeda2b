/*
 * Lets the author edit the data groups of a sheet: areas, mode, filter, sorting, header and
 * tiling. The groups live in the sheet's `dataGroupConfig`; the panel itself keeps the id of the
 * one it shows and a spare group for a sheet that has none. Handlers build changed copies and put
 * them in through `design.edit`, while the events `sheet` and `datasets` lead to `show`, which
 * loads the controls from the sheet again. Switching the mode also changes the roles of the bound
 * cells in the group.
 */
import './groups.css';
import { isEqual } from 'lodash';
import type { CellArea, DataGroup } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';
import { cellName } from '../../../kernel/cells/addresses';
import type { Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import { DELETE_OUTLINED_SVG, icon, PLUS_OUTLINED_SVG } from '../../../widgets/base/icons';
import { displayText } from '../../../widgets/base/texts';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmRadioGroup } from '../../../widgets/choice/LmRadioGroup';
import type { ConditionEditor } from '../../../widgets/conditions/ConditionEditor';
import { LmCollapse } from '../../../widgets/layout/LmCollapse';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { LmSelect } from '../../../widgets/report/LmSelect';
import { getRangeDataCells, getRangeNCells } from '../../grid/designer/cells';
import { headFunDict, numberComputes, orderDict } from '../../grid/designer/choices';
import { groupColor } from '../../grid/groups/borders';
import { createDefaultDataGroup } from '../../grid/groups/dataGroup';
import { organization } from '../../grid/groups/organize';
import { eachGroupConfig, groupLabel } from '../../grid/groups/ranges';
import { droppedRole, LIST_GROUP, ROLES, roleOf, shownAggregate } from '../engine/bindings';
import { setRole } from '../engine/commands';
import type { Design } from '../engine/Design';
import { settingsForm } from '../settings';
import { conditionEditor, datasetFields, filterOf, groupsOf } from '../toolbar/conditions/conditions';
import { EntryList } from './EntryList';
import { areaOfGroup, listAround } from './listArea';
import { areaNodes, groupTitle, nextGroupName, validateCellRange, withoutArea } from './ranges';

interface OrderRow {
  /**
   * Missing until the author has chosen a field; a new row starts with its direction alone.
   */
  column?: string;
  order: string;
}
interface HeaderRow {
  column?: string;
  type: number[];
}

const NAME = 'lm-report-groups';
const MODES = [
  { label: '分组', value: 1 },
  { label: '列表', value: LIST_GROUP },
];
const AGGREGATES = Object.fromEntries(numberComputes.map(({ name, value }) => [value, name]));

const button = (name: string, title: string, svg: typeof PLUS_OUTLINED_SVG, onClick: () => void) =>
  h('button', `${NAME}-${name}`).attr({ type: 'button', title }).child(icon(svg)).on('click', onClick).el;

/** The data groups of the sheet in front. Every edit is in the sheet at once. */
export class GroupPanel {
  readonly el = h('div', NAME).el;
  private readonly chips = h('div', `${NAME}-chips`).el;
  private readonly content = h('div', `${NAME}-content`).el;
  private readonly areas = h('ul', `${NAME}-areas`).el;
  private readonly fields = h('ul', `${NAME}-fields`).el;
  private readonly note = h('p', `${NAME}-note`).el;
  private readonly mode: LmRadioGroup<number>;
  private readonly orders: EntryList<OrderRow>;
  private readonly heads: EntryList<HeaderRow>;
  private readonly headRange = h('output').el;
  /**
   * Everything of the header section but its switch, so that `show` can hide it in one go while
   * the header is off.
   */
  private readonly headRest = h('div', `${NAME}-head`).el;
  private readonly header = settingsForm<DataGroup['header']>(
    [{ key: 'open', label: '启用', control: { kind: 'switch' } }],
    (part) => this.write('header', part),
  );
  private readonly tiling = settingsForm<DataGroup['repeat']>(
    [
      { key: 'isRepeat', label: '启用', control: { kind: 'switch' } },
      { key: 'repeatKey', label: '平铺字段', control: { kind: 'text' }, shown: ({ isRepeat }) => isRepeat },
      {
        key: 'repeatValue',
        label: '平铺字段值',
        control: { kind: 'text', placeholder: '多个值用英文逗号隔开' },
        shown: ({ isRepeat }) => isRepeat,
      },
    ],
    (part) => this.write('repeat', part),
  );
  private readonly filterPlace = h('div').el;
  private filter: { editor: ConditionEditor; known: unknown } | undefined;
  private readonly widgets: { destroy(): void }[];
  private readonly releases: Release[];
  /**
   * An id and not the group itself, because every edit replaces the group with a copy.
   */
  private currentId: number | undefined;
  /** A sheet without groups begins with this one, which is stored with its first area. */
  private first = createDefaultDataGroup('');

  constructor(private readonly design: Design) {
    this.mode = new LmRadioGroup<number>(this.content, {
      optionType: 'button',
      options: MODES.map(({ label, value }) => ({ label: displayText(label), value })),
      // The control knows just a number; whatever is not the list mode is taken as grouping.
      onChange: (type) => this.setMode(type === LIST_GROUP ? LIST_GROUP : 1),
    });
    const add = new LmButton(h('div').el, {
      size: 'small',
      icon: icon(PLUS_OUTLINED_SVG),
      children: displayText('添加选区'),
      onClick: () => this.addArea(),
    });
    this.content.append(this.areas, add.rootElement);
    this.orders = new EntryList<OrderRow>(
      (place, entry, change) => [
        this.select(place, this.fieldChoices(), entry.column, (column) => change({ column })),
        this.select(place, orderDict, entry.order, (order) => change({ order })),
      ],
      (order) => this.change({ order: order as unknown as Json[] }),
    );
    this.heads = new EntryList<HeaderRow>(
      (place, entry, change) => {
        const options = headFunDict.map(({ name, value }) => ({ label: name, value }));
        const functions = new LmSelect<number, 'multiple'>(place, {
          mode: 'multiple',
          options,
          value: entry.type,
          maxTagCount: 'responsive',
          onChange: (type) => change({ type }),
        });
        return [this.select(place, this.headerCells(), entry.column, (column) => change({ column })), functions];
      },
      (columns) => this.write('header', { columns: columns as DataGroup['header']['columns'] }),
    );
    // Has to come after `orders` and `heads` are set, since `sections` puts their elements into
    // the page.
    const sections = new LmCollapse(this.content, {
      ghost: true,
      size: 'small',
      defaultActiveKey: ['fields'],
      items: this.sections(),
    });
    this.el.append(this.chips, this.note, this.content);
    this.widgets = [this.mode, add, this.orders, this.heads, sections, this.header, this.tiling];
    // New datasets leave the groups as they are, but change the fields that the filter offers, so
    // they call for a fresh look too.
    this.releases = [design.on('sheet', () => this.show()), design.on('datasets', () => this.show())];
  }

  private sections() {
    const addOrder = new LmButton(h('div').el, {
      size: 'small',
      icon: icon(PLUS_OUTLINED_SVG),
      children: displayText('添加排序'),
      onClick: () => this.orders.add({ order: 'asc' }),
    });
    const pick = new LmButton(h('div').el, {
      size: 'small',
      type: 'primary',
      children: displayText('选区'),
      onClick: () => this.pickHeader(),
    });
    const addHead = button('icon', displayText('添加'), PLUS_OUTLINED_SVG, () => this.addHeader());
    const range = h('div', `${NAME}-range`).children(displayText('区域'), this.headRange, pick.rootElement, addHead).el;
    this.headRest.append(range, this.heads.el);
    const section = (key: string, label: string, ...children: Element[]) => ({
      key,
      label: displayText(label),
      children: h('div', `${NAME}-section`).children(...children).el,
    });
    return [
      section('fields', '组内字段', this.fields),
      section('filter', '数据过滤', this.filterPlace),
      section('order', '数据排序', this.orders.el, addOrder.rootElement),
      section('header', '表头设置', this.header.el, this.headRest),
      section('repeat', '分组平铺', this.tiling.el),
    ];
  }

  private select(
    place: HTMLElement,
    choices: readonly { name: string; value: string }[],
    value: string | undefined,
    onChange: (value: string) => void,
  ) {
    const options = choices.map(({ name, value: own }) => ({ label: name, value: own }));
    return new LmSelect<string>(place, {
      options,
      value,
      placeholder: '请选择',
      // An emptied choice is not passed on, so the entry keeps the column or order it had.
      onChange: (next) => next && onChange(next),
    });
  }

  // ---- the groups

  private get groups(): readonly DataGroup[] {
    const { dataGroupConfig } = this.design.spreadSheet.sheet.data;
    // Never empty, which `current` relies on. As the spare group is in the list, an edit that maps
    // over `groups` and stores the result brings it into the sheet without a case of its own.
    return dataGroupConfig.length > 0 ? dataGroupConfig : [this.first];
  }

  private get current(): DataGroup {
    // No id yet, or one that no group here has, leads to the first group.
    return this.groups.find(({ id }) => id === this.currentId) ?? this.groups[0]!;
  }

  /**
   * Replaces the whole array. Callers pass new arrays with copies of what they change, so a group
   * in the sheet is not altered in place.
   */
  private store(groups: DataGroup[], field?: string): void {
    this.design.edit((data) => {
      data.dataGroupConfig = groups;
    }, field);
  }

  /**
   * Merges `part` into the current group, found by its id. `part` is spread last, so an edit that
   * brings its own areas wins over the list filled in here. The id is added to `field` to keep
   * groups apart: `filter` becomes `filter 7` for the group with id 7.
   */
  private change(part: Partial<DataGroup>, field?: string): void {
    const { id, group: own } = this.current;
    // A group without an area is not stored, and what was set in it would be lost.
    const group = own.manger.length > 0 ? own : { ...own, manger: this.listInView() };
    this.store(
      this.groups.map((entry) => (entry.id === id ? { ...entry, group, ...part } : entry)),
      field && `${field} ${id}`,
    );
  }

  /** A part of the group's header or tiling. Typing is one step. */
  private write<Key extends 'header' | 'repeat'>(key: Key, part: Partial<DataGroup[Key]>): void {
    // The defaults lie below what is stored and `part` on top, so a group that had only some of
    // the keys, or none, is stored with a full set. An `id` among the stored keys is dropped.
    const { id: _, ...known } = { id: 0, ...createDefaultDataGroup('')[key], ...this.current[key] };
    // The key names what was touched: `{ repeatKey: 'a' }` gives `repeat repeatKey`, to which
    // `change` adds the id. Typing on in one field thus keeps the same key, and another field gets
    // its own.
    this.change({ [key]: { ...known, ...part } }, `${key} ${Object.keys(part)}`);
  }

  private add(): void {
    const group = createDefaultDataGroup(nextGroupName(this.groups, displayText('分组')));
    // Chosen before the store, so that a `show` that runs during it already brings the new group
    // to the front.
    this.currentId = group.id;
    this.store([...this.groups, group]);
  }

  private remove(gone: DataGroup): void {
    const place = this.groups.indexOf(gone);
    const left = this.groups.filter((group) => group !== gone);
    // The group that moves into the gap comes to the front, or the last one if the gap was at the
    // end: of A, B and C, removing B leads to C and removing C leads to B. With nothing left the
    // id is `undefined`.
    this.currentId = (left[place] ?? left.at(-1))?.id;
    // Renewed before the store, so that a sheet that is now empty starts from a fresh group and
    // not from the settings of an earlier one.
    this.first = createDefaultDataGroup('');
    this.store(left);
  }

  /** Its cells do what the group does: they list their rows, or add them up. */
  private setMode(type: 1 | 2): void {
    const { group, id } = this.current;
    const groups = this.groups.map((entry) => (entry.id === id ? { ...entry, group: { ...group, type } } : entry));
    // The mode and the roles change within one edit, so the sheet is not left with a group of one
    // mode and cells of the other in between.
    this.design.edit((data) => {
      data.dataGroupConfig = groups;
      for (const { row, col, cell } of getRangeDataCells(group.manger, data)) {
        const role = roleOf(cell.binding!);
        // Cells that suit the mode already are passed over. Turning to a list leaves `detail`
        // cells alone; turning to groups leaves the others alone, so a dimension or measure the
        // author has chosen survives.
        if ((role === 'detail') === (type === LIST_GROUP)) continue;
        const own = { sri: row, sci: col, eri: row, eci: col };
        // The edit covers just this one cell, hence the range that starts and ends in it. A
        // binding without a field type is treated as text.
        setRole(data, own, droppedRole(type, cell.binding!.fieldType ?? 'text'));
      }
    });
  }

  /** The area of the list in the selected cell, or else of the only one in the sheet. */
  private listInView(): DataGroup['group']['manger'] {
    const { data } = this.design.spreadSheet.sheet;
    const { sri, sci } = data.selector.range;
    // The selection is asked first, so the author can point at one list among several.
    const selected = listAround(data, sri, sci);
    if (selected) return [areaOfGroup(selected)];
    // Each cell of a list returns an equal but separate object. Keyed by its JSON, a list of four
    // cells makes one entry and not four.
    const lists = new Map<string, CellArea>();
    data.rows.each((ri) => {
      data.rows.eachCells(ri, (ci, { binding }) => {
        const area = binding?.field ? listAround(data, ri, ci) : undefined;
        if (area) lists.set(JSON.stringify(area), area);
      });
    });
    // Two lists leave it open which one is meant, so they give no area, just as none does.
    return lists.size === 1 ? [...lists.values()].map(areaOfGroup) : [];
  }

  private addArea(): void {
    const { current, groups } = this;
    const { range } = this.design.spreadSheet.sheet.data.selector;
    if (eachGroupConfig(range, current.group.manger)) {
      LmMessage.error(displayText('已存在相同分组'));
      return;
    }
    // A copy of the selection goes in, so that the group does not hold the selector's own range,
    // which belongs to the grid.
    const manger = organization({ ...range }, current.group.manger, { dataGroupList: groups, currentGroup: current });
    // Equal areas mean that the selection added nothing, so there is nothing to store.
    if (isEqual(manger, current.group.manger)) return;
    // Around a total beside what it is grouped by, the first area groups; else it lists.
    const roles = getRangeDataCells(manger, this.design.spreadSheet.sheet.data).map(({ cell }) =>
      roleOf(cell.binding!),
    );
    // With a dimension in A2 and a measure in B2, the first area sets type 1. Dimensions alone,
    // details alone, or a further area leave the type as it is.
    const isGrouped = roles.includes('measure') && roles.includes('dimension') && current.group.manger.length === 0;
    this.change({ group: { type: isGrouped ? 1 : current.group.type, manger } });
  }

  // ---- what is shown

  /** To be called when the panel comes to the front, too. */
  show(): void {
    // Behind another tab nobody sees it.
    if (!this.el.checkVisibility()) return;
    // The spare group is made without a name and gets one at its first showing; `||=` keeps that
    // name afterwards.
    this.first.name ||= nextGroupName([], displayText('分组'));
    const { current, groups } = this;
    const { group, order, header, repeat } = current;
    this.chips.replaceChildren(...groups.map((entry) => this.chip(entry, entry === current)));
    this.chips.append(button('add', displayText('添加分组'), PLUS_OUTLINED_SVG, () => this.add()));
    // The number of areas decides on the note: none asks for a selection, one needs no word, and
    // with more the first is named.
    const [first, second] = group.manger;
    this.note.textContent = second
      ? `${displayText('过滤、排序、表头和平铺只用于第一个区域')} ${first!.label}`
      : first
        ? ''
        : displayText('选中单元格后添加选区，它们的数据一起展开');
    this.mode.setValue(group.type);
    this.areas.replaceChildren(...areaNodes(group.manger).map((node, place) => this.areaRow(node, place)));
    this.showFields();
    this.showFilter();
    this.orders.show((order ?? []) as unknown as OrderRow[], this.fieldChoices());
    // What the group has not stored is filled from the defaults, so the form gets a value for
    // every key they have. The tiling below is loaded in the same way.
    this.header.load({ ...createDefaultDataGroup('').header, ...header });
    this.headRest.hidden = !header?.open;
    this.headRange.textContent = header?.range ?? '';
    this.heads.show((header?.columns ?? []) as HeaderRow[], this.headerCells());
    this.tiling.load({ ...createDefaultDataGroup('').repeat, ...repeat });
  }

  private chip(group: DataGroup, isCurrent: boolean): HTMLElement {
    const chip = h('span', `${NAME}-chip`);
    const choose = h('button')
      .attr({ type: 'button', 'aria-pressed': String(isCurrent) })
      .innerText(groupTitle(group.name));
    choose.on('click', () => {
      // Choosing a group edits nothing in the sheet, so `show` has to be called from here.
      this.currentId = group.id;
      this.show();
    });
    chip.child(choose);
    // The spare group is not in the sheet, so it offers no button to delete it. The test is by
    // identity: once stored, the group is a copy and gets the button.
    if (isCurrent && group !== this.first) {
      chip.child(button('icon', displayText('删除分组'), DELETE_OUTLINED_SVG, () => this.remove(group)));
    }
    return chip.el;
  }

  private areaRow({ area, depth }: ReturnType<typeof areaNodes>[number], place: number): HTMLElement {
    const { group } = this.current;
    // `place` counts the flattened areas, nested ones included. The remainder starts the palette
    // again when there are more areas than colours.
    const colour = h('i').css('background', area.bgColor ?? groupColor[place % groupColor.length]);
    const row = h('li').css('padding-left', `${depth * 16}px`);
    // Areas within this one go with it.
    const gone = () => this.change({ group: { ...group, manger: withoutArea(group.manger, area) } });
    return row.children(
      colour,
      h('span').innerText(area.label ?? area.position ?? ''),
      button('icon', displayText('删除'), DELETE_OUTLINED_SVG, gone),
    ).el;
  }

  private showFields(): void {
    const { sheet } = this.design.spreadSheet;
    const cells = getRangeDataCells(this.current.group.manger, sheet.data);
    this.fields.replaceChildren(
      ...cells.map(({ row, col, cell }) => {
        const { source = '', field = '' } = cell.binding!;
        const role = roleOf(cell.binding!);
        // A measure is told by its aggregate. Any other role, or an aggregate without a name in
        // the list, is told by the name of the role.
        const does = role === 'measure' ? AGGREGATES[shownAggregate(cell.binding!)] : undefined;
        const card = h('button', `${NAME}-card`).attr('type', 'button');
        card.children(
          h('strong').innerText(this.design.fieldLabel(source, field)),
          h('span').innerText(
            `${cellName(row, col)} · ${displayText(does ?? ROLES.find(({ value }) => value === role)!.name)}`,
          ),
        );
        card.on('click', () => {
          // The selection moves first and is announced last, so whoever listens finds the cell
          // already selected.
          sheet.selectorSet(false, row, col);
          sheet.scrollIntoView(row, col);
          sheet.triggerSelectEvent(row, col);
        });
        return h('li').child(card).el;
      }),
    );
    if (cells.length === 0) this.fields.append(h('li').innerText(displayText('暂无组内字段，请先添加分组区域')).el);
  }

  private showFilter(): void {
    const { filter, id } = this.current;
    const fields = datasetFields(this.design.report.datasets, this.design);
    // The id is part of the comparison, so two groups with equal filters still get an editor each.
    const known = [id, groupsOf(filter)];
    if (this.filter && isEqual(this.filter.known, known)) {
      // The stored filter is the one the editor gave last, so the editor stays, with whatever is
      // half typed in it, and just its fields are renewed.
      this.filter.editor.setFields(fields);
      return;
    }
    this.filter?.editor.destroy();
    const editor = conditionEditor({
      groups: groupsOf(filter),
      fields,
      onChange: (groups) => {
        const next = filterOf(groups);
        // What is being edited stays as it is, also while it filters nothing yet.
        if (this.filter) this.filter.known = [id, groupsOf(next)];
        this.change({ filter: next }, 'filter');
      },
    });
    this.filter = { editor, known };
    this.filterPlace.replaceChildren(editor.el);
  }

  /** Each field of the group once, by the name by which its rows are sorted. */
  private fieldChoices(): { name: string; value: string }[] {
    const cells = getRangeDataCells(this.current.group.manger, this.design.spreadSheet.sheet.data);
    // Keyed by field: two cells with the same field make one choice, labelled by the source of the
    // later cell.
    const names = new Map(cells.map(({ cell: { binding } }) => [binding!.field!, binding!.source ?? '']));
    return [...names].map(([field, source]) => ({ name: this.design.fieldLabel(source, field), value: field }));
  }

  // ---- functions of header cells

  private headerCells(): { name: string; value: string }[] {
    const range = validateCellRange(this.current.header?.range);
    // Without a valid range there are no cells to choose from, and the controls stay empty.
    if (!range.valid) return [];
    return getRangeNCells([range], this.design.spreadSheet.sheet.data).map(({ row, col }) => {
      // The name is also the value, so a header column is stored as a cell name such as `B1`.
      const name = cellName(row, col);
      return { name, value: name };
    });
  }

  private pickHeader(): void {
    const selected = this.design.selected();
    // With nothing selected the range stays as it was.
    if (selected) this.write('header', { range: groupLabel(selected.range) });
  }

  private addHeader(): void {
    // The new row starts without a cell or a function; with no valid range it would have no cells
    // to offer.
    if (validateCellRange(this.current.header?.range).valid) this.heads.add({ type: [] });
    else LmMessage.warning(displayText('请先设置有效的表头区域'));
  }

  destroy(): void {
    // The events are let go first, so that none of them calls `show` on widgets that are gone.
    for (const release of this.releases) release();
    for (const widget of this.widgets) widget.destroy();
    // Kept apart from `widgets`, because the editor is replaced while the panel lives.
    this.filter?.editor.destroy();
    this.el.remove();
  }
}
