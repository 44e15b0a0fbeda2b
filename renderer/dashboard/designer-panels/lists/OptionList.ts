/*
 * Edits the choices of a filter in place, one row with two text fields for each choice. The
 * elements of the rows carry the order, and a map leads from each element to its option and
 * inputs. Typing, dragging, adding and deleting end in report, which reads the whole list back
 * from the page and sends it out.
 */
import Sortable from 'sortablejs';
import { recordsIn } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { DELETE_OUTLINED_SVG, icon, PLUS_OUTLINED_SVG } from '../../../widgets/base/icons';
import { iconButton } from '../../../widgets/button/iconButton';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmInput } from '../../../widgets/input/LmInput';
import type { SchemaItem } from '../contracts';
import { dragHandle, moveRow } from '../dragHandle';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';

/** What a filter offers: a text for people, and what is filtered by. */
interface Option {
  name: string;
  value: unknown;
}

interface Row {
  option: Option;
  name: LmInput;
  value: LmInput;
}

const NAME = `${cssPrefix}-options`;

/** What was typed, as a number where it was one before. */
const typed = (text: string, before: unknown): unknown =>
  typeof before === 'number' && text.trim() !== '' && Number.isFinite(Number(text)) ? Number(text) : text;

/** An author's own choices of a filter. A value that is left empty is the name, also when that changes. */
export class OptionList extends PropertyControl<Option[]> {
  readonly el = h('div', NAME).el;
  override readonly isWide = true;
  private readonly list = h('div', `${NAME}_rows`);
  /**
   * Keyed by the element of the row. A row must be in the list and in this map together, since
   * getValue looks up each child without a check.
   */
  private readonly rows = new Map<Element, Row>();
  private readonly sortable: Sortable;
  private readonly add: LmButton;
  private readonly isDisabled: boolean;

  constructor(item: SchemaItem) {
    const { key = '', disabled } = item;
    super({ key, default: item.default as Option[] });
    this.isDisabled = Boolean(disabled);
    this.el.append(this.list.el);
    this.add = new LmButton(this.el, {
      size: 'small',
      icon: icon(PLUS_OUTLINED_SVG),
      children: t('tianjiaxuanxiang'),
      disabled: this.isDisabled,
      onClick: () => {
        // The new row is reported at once, still empty. Its name and value are equal, so the value
        // follows the name as it is typed.
        this.createRow({ name: '', value: '' }).name.focus();
        this.report();
      },
    });
    this.sortable = Sortable.create(this.list.el, {
      handle: `.${cssPrefix}-drag_handle`,
      animation: 150,
      disabled: this.isDisabled,
      onEnd: () => this.report(),
    });
    this.setValue(item.default as Option[]);
  }

  getValue(): Option[] {
    // Sortable and moveRow shift elements but not the map, so the order has to come from the page.
    return [...this.list.el.children].map((row) => this.rows.get(row)!.option);
  }

  setValue(options: Option[] | undefined): void {
    // Deleting the current key while a Map is iterated is allowed, so no copy of the keys is
    // needed.
    for (const row of this.rows.keys()) this.remove(row);
    // Rows work on copies, so typing leaves the records that were passed in as they are.
    for (const option of recordsIn(options))
      this.createRow({ ...option, name: String(option.name ?? ''), value: option.value });
  }

  destroy(): void {
    // Emptying the list destroys the inputs of the rows, and setValue sends no event.
    this.setValue([]);
    this.sortable.destroy();
    this.add.destroy();
    this.el.remove();
  }

  private report(): void {
    this.trigger('config_update', { key: this.option.key, value: this.getValue() });
  }

  private remove(el: Element): void {
    const { name, value } = this.rows.get(el)!;
    for (const input of [name, value]) input.destroy();
    this.rows.delete(el);
    el.remove();
  }

  private createRow(option: Option): Row {
    const el = h('div', `${NAME}_row`);
    const move = (key: string) => {
      // A disabled list doesn't even call moveRow, so the row stays where it is.
      const hasMoved = !this.isDisabled && moveRow(el.el, key);
      if (hasMoved) this.report();
      return hasMoved;
    };
    el.child(dragHandle(move, option.name));
    const field = { size: 'small', disabled: this.isDisabled } as const;
    const change = (next: Partial<Option>) => {
      // The option is replaced, not altered, so lists reported earlier keep their contents. `row`
      // is declared further down, which works because this runs on input, after the row is
      // complete.
      row.option = { ...row.option, ...next };
      this.report();
    };
    const name = new LmInput(el.el, {
      ...field,
      label: t('mingcheng'),
      placeholder: t('mingcheng'),
      value: option.name,
      // Compared before the change: { name: 'A', value: 'A' } becomes 'AB' in both, while { name:
      // 'A', value: 0 } keeps its 0.
      onInput: (text) => change({ name: text, ...(row.option.value === row.option.name && { value: text }) }),
    });
    const value = new LmInput(el.el, {
      ...field,
      label: t('zhi'),
      placeholder: t('tongmingcheng'),
      value: option.value === option.name ? '' : String(option.value ?? ''),
      // Over the number 0, the text '2' gives the number 2. Once the field was cleared the value
      // is the name, a string, so a '2' typed after that stays text.
      onInput: (text) => change({ value: text === '' ? row.option.name : typed(text, row.option.value) }),
    });
    const row: Row = { option, name, value };
    const remove = iconButton(DELETE_OUTLINED_SVG, t('shanchu'), () => {
      this.remove(el.el);
      this.report();
    }).attr({ disabled: this.isDisabled ? '' : null });
    this.list.child(el.child(remove));
    this.rows.set(el.el, row);
    return row;
  }
}
