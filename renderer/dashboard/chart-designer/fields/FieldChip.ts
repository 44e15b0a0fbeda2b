/*
 * Draws one bound field as a chip and turns what is done to it into edits of the session. The chip
 * never changes the record itself: the menu entries and the delete keys hand a new chart to the
 * session, and the chip shows the result once its owner calls `update`. Its root element stays the
 * same over all updates, so its listeners and its menu go on working.
 */
import { getColumnName, getMeasureLabel } from '../../../charts/core/base/texts';
import { filtersValues } from '../../../charts/core/data/conditions';
import type { BoundField } from '../../../contracts/widget';
import { h } from '../../../widgets/base/h';
import { icon, STATUS_ICONS } from '../../../widgets/base/icons';
import { LmDropdown } from '../../../widgets/dropdown/LmDropdown';
import { changeField, levelsOf, type Zone } from '../binding/fields';
import type { Session } from '../binding/Session';
import type { MenuEntry } from '../menu/choice';
import { menuOf } from '../menu/entries';
import { t } from '../texts';

/** A bound field. A click opens its menu, Delete takes it out. */
export class FieldChip {
  readonly el: HTMLElement;
  readonly #face = h('span', 'lmchart-chip');
  readonly #menu: LmDropdown<MenuEntry>;

  constructor(
    private field: BoundField,
    session: Session,
    private readonly zone: Zone,
    press: (event: PointerEvent) => void,
  ) {
    const holder = h('div', 'lmchart-chip_holder').attr({ role: 'listitem', 'data-uuid': field.uuid });
    this.el = holder.on('pointerdown', press).on('keydown', (event) => {
      if (event.key !== 'Delete' && event.key !== 'Backspace') return;
      event.preventDefault();
      session.edit(changeField(session.chart, this.field.uuid, null));
    }).el;
    this.#menu = new LmDropdown<MenuEntry>(this.el, {
      children: this.#face.el,
      menuMaxHeight: 'window',
      // The entries are built at each opening, from the field as it is then, because an edit may
      // have replaced it since the last time.
      onOpenChange: (open) => {
        if (open) this.#menu.setItems(menuOf(session, zone, this.field));
      },
      onClick: ({ item }) => item?.run?.(),
    });
    this.#draw();
  }

  update(field: BoundField): void {
    // Compares by identity: a field that was changed in place would not be drawn again, so edits
    // have to bring a new object.
    if (field === this.field) return;
    this.field = field;
    this.#draw();
  }

  focus(): void {
    this.el.querySelector<HTMLElement>('[tabindex]')?.focus({ preventScroll: true });
  }

  #draw(): void {
    const { field } = this;
    // Levels read as a path: two of them named Year and Month give "Year › Month".
    const name = levelsOf(field).map(getColumnName).join(' › ');
    // A filter on single rows sums nothing up.
    const aggregate = this.zone === 'filters' && filtersValues(field) ? '' : getMeasureLabel(field);
    const isMissing = Boolean(field.noSuchField);
    this.#face.active(isMissing, 'lmchart-chip-missing');
    this.#face.attr('title', isMissing ? t('ziduanbucunzai', { name }) : name);
    this.#face.el.replaceChildren(
      ...(isMissing ? [icon(STATUS_ICONS.warning, 'lmchart-chip_mark')] : []),
      h('span', 'lmchart-chip_name').innerText(name).el,
      ...(aggregate ? [h('span', 'lmchart-chip_aggregate').innerText(aggregate).el] : []),
    );
  }

  destroy(): void {
    this.#menu.destroy();
    this.el.remove();
  }
}
