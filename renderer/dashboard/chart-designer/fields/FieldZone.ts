/*
 * Keeps a list of chips in step with the bound fields of one zone, and binds, moves or clears
 * fields there. The session's chart is the only source: `fields` filters it anew at each read,
 * edits go to `session.edit`, and `update` brings the chips in line afterwards. During a drag the
 * list is a target of `FieldDrag`, which calls `accepts` and `show` while the pointer moves, then
 * `hide`, then `drop`. The place found by the last `show` is kept for `drop`, so nothing in
 * between may reset it.
 */
import { getColumnName } from '../../../charts/core/base/texts';
import type { DatasheetColumn } from '../../../contracts/data';
import type { BoundField } from '../../../contracts/widget';
import type { CleanHtml } from '../../../kernel/html/markup';
import type { Release } from '../../../widgets/base/events';
import { scrollSideways } from '../../../widgets/base/events';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import {
  DELETE_OUTLINED_SVG,
  icon,
  lines,
  NEXT_SVG,
  PLUS_OUTLINED_SVG,
  PREVIOUS_SVG,
} from '../../../widgets/base/icons';
import { iconButton } from '../../../widgets/button/iconButton';
import { LmDropdown } from '../../../widgets/dropdown/LmDropdown';
import { LmMessage } from '../../../widgets/message/LmMessage';
import {
  changeField,
  type DropPlace,
  dropFields,
  fieldsIn,
  moveField,
  type Refusal,
  type Zone,
} from '../binding/fields';
import type { Session } from '../binding/Session';
import type { MenuEntry } from '../menu/choice';
import { t } from '../texts';
import { FieldChip } from './FieldChip';
import type { Dragged, DropTarget, FieldDrag } from './FieldDrag';

export interface ZoneSettings {
  /**
   * `axis` and `role` narrow the zone down to one of several lists; both may be left out.
   */
  place: Pick<DropPlace, 'zone' | 'axis' | 'role'>;
  title: string;
  /** Whether a field that is held over a dimension becomes its next level. */
  drills?: boolean;
  /** The field that its container sets: it stands first, and can't be changed. */
  lockedField?: BoundField;
}

/** In pixels: how near to its end a list begins to scroll, and how far. */
const EDGE = 24;

/** A list of bound fields, beside each other or below: what is dropped on it, or chosen from its menu, is bound. */
export class FieldZone implements DropTarget {
  readonly el: HTMLElement;
  readonly #list: ElementWrapper;
  readonly #line = h('div', 'lmchart-drop_line').hide();
  readonly #hint: ElementWrapper;
  readonly #arrows: ElementWrapper[] = [];
  readonly #add: LmDropdown<MenuEntry>;
  /** Takes out all fields, where a type has several lists of dimensions. */
  readonly #clear?: ElementWrapper;
  /**
   * By uuid. The order of this map is the order in which chips were made, not the one on screen,
   * which comes from `fields`.
   */
  readonly #chips = new Map<string, FieldChip>();
  readonly #releases: Release[];
  readonly #size: ResizeObserver;
  /**
   * Written by `show` and read by `drop`: either the gap `at`, or `into` for the field that gets a
   * new level.
   */
  #target: Pick<DropPlace, 'at' | 'into'> = {};

  constructor(
    private readonly session: Session,
    private readonly drag: FieldDrag,
    private readonly settings: ZoneSettings,
    private readonly isRow: boolean,
  ) {
    const { title, place, lockedField } = settings;
    this.#list = h('div', 'lmchart-zone_list').attr({ role: 'list', 'aria-label': title });
    this.#hint = h('span', 'lmchart-zone_hint').innerText(t(isRow ? 'qingtuoruzuoceziduan' : 'tuoruziduan'));
    const root = h('div', `lmchart-zone lmchart-zone-${isRow ? 'row' : 'column'}`).attr('data-zone', place.zone);
    root.child(h('div', 'lmchart-zone_title').innerText(title).attr('title', title));
    const adding = h('div', 'lmchart-zone_add');
    this.#add = new LmDropdown<MenuEntry>(adding.el, {
      children: iconButton(PLUS_OUTLINED_SVG, t('tianjiadao', { name: title })).el,
      menuMaxHeight: 'window',
      // Asked at each opening, since the dataset may be another one by then.
      onOpenChange: (open) => {
        if (open) this.#add.setItems(this.#offered());
      },
      onClick: ({ item }) => item?.run?.(),
    });
    root.child(adding);
    if (lockedField) root.child(lockedChip(lockedField));
    if (isRow) {
      this.#list.on('wheel', scrollSideways).on('scroll', () => this.#showArrows());
      const arrow = (markup: CleanHtml, way: -1 | 1, label: string) =>
        h('button', 'lmchart-zone_arrow')
          .attr({ type: 'button', 'aria-label': label })
          .child(icon(markup))
          .on('click', () => this.#list.el.scrollBy({ left: way * 160, behavior: 'smooth' }))
          .hide();
      this.#arrows = [arrow(PREVIOUS_SVG, -1, t('xiangzuo')), arrow(NEXT_SVG, 1, t('xiangyou'))];
    }
    if (place.axis !== undefined) {
      // All removals are folded into one chart before the single edit, so that clearing a list is
      // one change and not one for each field.
      const clear = () =>
        session.edit(this.fields.reduce((chart, { uuid }) => changeField(chart, uuid, null), session.chart));
      this.#clear = iconButton(DELETE_OUTLINED_SVG, t('qingkong', { name: title }), clear);
    }
    root.children(this.#arrows[0], this.#list, this.#arrows[1], this.#clear);
    this.el = root.el;
    this.#releases = [drag.add(this)];
    // Whether arrows are needed depends on the width of the list, which can change without an
    // update.
    this.#size = new ResizeObserver(() => this.#showArrows());
    this.#size.observe(this.#list.el);
    // Comes last, as it uses the list, the hint, the arrows and the clear button made above.
    this.update();
  }

  get zone(): Zone {
    return this.settings.place.zone;
  }

  /** Whether each value of its fields gets a chart of its own. */
  get splits(): boolean {
    return this.settings.place.role !== undefined;
  }

  /** The fields that stand here, of those in the record. */
  get fields(): BoundField[] {
    const { zone, axis, role } = this.settings.place;
    // A field without an axis belongs to axis 1. Roles count among dimensions only: there a list
    // without a role takes just the fields that have none.
    return fieldsIn(this.session.chart, zone).filter(
      (field) => (axis === undefined || (field.axis ?? 1) === axis) && (zone !== 'indexs' || field.role === role),
    );
  }

  /**
   * Has to run after each change of the chart, because `show` expects a chip for every field.
   * Chips of fields that remain are reused, the others are destroyed.
   */
  update(): void {
    const { fields } = this;
    // Noted before anything is removed: an element that leaves the page loses the focus, and then
    // it could not be told where it was.
    const focused = [...this.#chips].find(([, chip]) => chip.el.contains(document.activeElement));
    const kept = new Set(fields.map(({ uuid }) => uuid));
    for (const [uuid, chip] of this.#chips) {
      if (kept.has(uuid)) continue;
      chip.destroy();
      this.#chips.delete(uuid);
    }
    const chips = fields.map((field) => {
      const known = this.#chips.get(field.uuid);
      if (known) known.update(field);
      const chip = known ?? new FieldChip(field, this.session, this.zone, (press) => this.#press(press, field.uuid));
      this.#chips.set(field.uuid, chip);
      return chip.el;
    });
    // The line for drops stays in the list as its last child, also when the hint stands in for
    // chips.
    const wanted = [...(chips.length > 0 ? chips : [this.#hint.el]), this.#line.el];
    const { children } = this.#list.el;
    // Elements are put in again only if their number or order differs, since taking a focused
    // element out and back costs it the focus.
    if (wanted.length !== children.length || wanted.some((element, place) => element !== children[place])) {
      this.#list.el.replaceChildren(...wanted);
    }
    // The focus goes back to the same chip if it was only moved, else to a remaining one, and in
    // an empty list to the button that adds.
    if (focused && !this.el.contains(document.activeElement)) {
      const next = this.#chips.get(focused[0]) ?? [...this.#chips.values()].at(-1);
      if (next) next.focus();
      else this.el.querySelector<HTMLElement>('.lmchart-zone_add button')?.focus();
    }
    this.#clear?.is_show(chips.length > 0);
    this.#showArrows();
  }

  /**
   * The spare pixel absorbs fractions, as `scrollLeft` need not be whole. With a width of 300, a
   * content of 500 and a `scrollLeft` of 199.5, the sum 499.5 reaches 499, so the arrow to the
   * right is disabled.
   */
  #showArrows(): void {
    const { scrollLeft, scrollWidth, clientWidth } = this.#list.el;
    const isLonger = scrollWidth > clientWidth + 1;
    for (const arrow of this.#arrows) arrow.is_show(isLonger);
    this.#arrows[0]?.disabled(scrollLeft <= 0);
    this.#arrows[1]?.disabled(scrollLeft + clientWidth >= scrollWidth - 1);
  }

  /**
   * The field is looked up at the press, so the label shows its present name. What is dragged is
   * only the uuid, which tells `accepts` and `drop` that it is bound already.
   */
  #press(press: PointerEvent, uuid: string): void {
    const field = this.fields.find((one) => one.uuid === uuid);
    if (field)
      this.drag.follow(
        press,
        () => getColumnName(field),
        () => ({ uuid }),
      );
  }

  /**
   * Without columns the menu holds one disabled line in place of being empty.
   */
  #offered(): MenuEntry[] {
    const { columns = [] } = this.session.dataset;
    if (columns.length === 0) return [{ key: 'none', label: t('xianxuanzeshujuji'), disabled: true }];
    return columns.map((column, place) => ({
      key: String(place),
      label: column.name,
      run: () => this.take([column]),
    }));
  }

  /** Binds fields here, behind those that stand here already unless a place is named. */
  take(columns: readonly DatasheetColumn[], where: Pick<DropPlace, 'at' | 'into'> = {}): void {
    const { session, settings } = this;
    const { chart, refused } = dropFields(session.chart, columns, { ...settings.place, ...where }, session.type);
    this.#tell(refused);
    session.edit(chart);
  }

  // As a target.

  accepts(dragged: Dragged): boolean {
    if ('columns' in dragged) return true;
    // Only the zone has to match, not the axis.
    const { chart } = this.session;
    // From one set of dimensions to another, too.
    return fieldsIn(chart, this.zone).some(({ uuid }) => uuid === dragged.uuid);
  }

  show(dragged: Dragged, x: number, y: number): void {
    // Scrolls first, so that the boxes measured next are closer to where the chips now stand.
    this.#scrollAt(x, y);
    const boxes = this.fields.map(({ uuid }) => ({ uuid, box: this.#chips.get(uuid)!.el.getBoundingClientRect() }));
    // Only the middle half of a chip counts as being over it. For a chip from 100 to 180 that is
    // between 120 and 160; the outer quarters still mean the gaps beside it.
    const isOver = ({ left, right, top, bottom }: DOMRect) => {
      const [from, to, at] = this.isRow ? [left, right, x] : [top, bottom, y];
      return at > from + (to - from) / 4 && at < to - (to - from) / 4;
    };
    // Only fields from the dataset can become a level; one that is bound already is just moved.
    const into = this.settings.drills && 'columns' in dragged ? boxes.find(({ box }) => isOver(box))?.uuid : undefined;
    const isBefore = ({ left, width, top, height }: DOMRect) =>
      this.isRow ? x < left + width / 2 : y < top + height / 2;
    // The first chip whose middle lies behind the pointer gives the gap. With middles at 50, 150
    // and 250, a pointer at 160 gives 2, and one at 300 finds none and gives 3, the end.
    const next = boxes.findIndex(({ box }) => isBefore(box));
    const at = next < 0 ? boxes.length : next;
    this.#target = into ? { into } : { at };
    this.el.classList.add('lmchart-zone-over');
    for (const [uuid, chip] of this.#chips) chip.el.classList.toggle('lmchart-drill_target', uuid === into);
    this.#line.is_show(!into && boxes.length > 0);
    // The line is placed by the chip behind the gap, or by the last one when the gap is at the
    // end. An empty list has neither and shows no line.
    const neighbour = this.#chips.get(boxes[at]?.uuid ?? boxes.at(-1)?.uuid ?? '')?.el;
    if (!neighbour) return;
    const [start, size] = this.isRow
      ? [neighbour.offsetLeft, neighbour.offsetWidth]
      : [neighbour.offsetTop, neighbour.offsetHeight];
    // For a chip that starts at 80 and is 60 wide, the line stands at 77 before it and at 141
    // behind it.
    const place = at < boxes.length ? start - 3 : start + size + 1;
    this.#line.css(this.isRow ? 'left' : 'top', `${place}px`);
  }

  /** A list that is longer than its place moves on while a field is held at its end. */
  #scrollAt(x: number, y: number): void {
    const { el } = this.#list;
    const { left, right, top, bottom } = el.getBoundingClientRect();
    const [from, to, at] = this.isRow ? [left, right, x] : [top, bottom, y];
    // In a list from 0 to 400, a pointer at 10 scrolls by -24, one at 390 by 24, and one in
    // between not at all.
    const way = at < from + EDGE ? -EDGE : at > to - EDGE ? EDGE : 0;
    if (way) el.scrollBy(this.isRow ? { left: way } : { top: way });
  }

  /**
   * Leaves `#target` alone: `FieldDrag` ends a drag, and so hides the target, before it calls
   * `drop`.
   */
  hide(): void {
    this.el.classList.remove('lmchart-zone-over');
    this.#line.hide();
    for (const chip of this.#chips.values()) chip.el.classList.remove('lmchart-drill_target');
  }

  drop(dragged: Dragged): void {
    const { session, settings } = this;
    if ('columns' in dragged) {
      this.take(dragged.columns, this.#target);
      return;
    }
    const { axis } = settings.place;
    const { uuid } = dragged;
    // Is -1 for a field that comes from another list of the same zone.
    const before = this.fields.findIndex((field) => field.uuid === uuid);
    const { at = 0 } = this.#target;
    // The gaps right before and right behind a field are where it stands already, so no edit is
    // made.
    if (before >= 0 && (at === before || at === before + 1)) return;
    // A field from another axis gets this one first, so that it is moved as a member of this list.
    const placed = before < 0 && axis !== undefined ? changeField(session.chart, uuid, { axis }) : session.chart;
    // Gaps are counted with the moved field still in the list, so those behind it shrink by one.
    // From place 0 to gap 2 means place 1; from place 3 to gap 1 stays 1.
    session.edit(moveField(placed, uuid, before >= 0 && at > before ? at - 1 : at));
  }

  /** One message, whatever was dropped. */
  #tell(refused: readonly Refusal[]): void {
    if (refused.includes('full')) LmMessage.warning(t('yidashangxian', { name: this.settings.title }));
    else if (refused.includes('isDimension')) LmMessage.warning(t('xuanzeqiziduanyuweiduziduanzhongfu'));
  }

  destroy(): void {
    for (const release of this.#releases) release();
    this.#size.disconnect();
    this.#add.destroy();
    for (const chip of this.#chips.values()) chip.destroy();
  }
}

const LOCK_SVG = lines('M3.8 7.4h8.4v6H3.8Z', 'M5.5 7.4V5.2a2.5 2.5 0 0 1 5 0v2.2');

/**
 * Stands outside the list and has no listeners, so it can't be dragged and gaps are counted
 * without it.
 */
const lockedChip = (field: BoundField) =>
  h('span', 'lmchart-chip lmchart-chip-locked')
    .attr('title', t('suodingziduan'))
    .children(icon(LOCK_SVG), h('span').innerText(getColumnName(field)));
