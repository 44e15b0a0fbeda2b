/*
 * Lets an author pick one choice for a whole table, or open a dialog behind the cog for rules that
 * hold for single columns. The rules are kept in another setting of the same form, which is found
 * under the pkey of this one, like the settings that a choice shows, hides or refills. Picking
 * reports the value first and then adjusts those settings. The dialog tries rules out while it is
 * open and stores them once it is confirmed.
 */
import type { BoundField } from '../../../contracts/widget';
import { recordsIn } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { iconButton } from '../../../widgets/button/iconButton';
import { LmSelect } from '../../../widgets/select/LmSelect';
import { choiceOf } from '../choices';
import type { Form, PanelContext, SchemaItem } from '../contracts';
import { fieldOptions } from '../controls/KitControl';
import { COG_SVG } from '../icons';
import { PropertyControl } from '../PropertyControl';
import { shownFields } from '../texts/fields';
import { cssPrefix, t } from '../toolkit';
import type { ColumnRule } from './ColumnRules';

/** The dialog behind one of the choices. */
export interface RuleDialog<Rule extends ColumnRule> {
  /** The setting beside this one that keeps the rules. */
  list: string;
  /** The choice with which the rules are in force. */
  chosen: unknown;
  /** What the dialog begins with where no widget is edited. */
  first(): Rule[];
  /**
   * changed hears of rules while the dialog is still open; the promise gives the final ones, or
   * null on cancelling.
   */
  edit(request: {
    fields: readonly BoundField[];
    rules: readonly Rule[];
    context: PanelContext;
    changed(rules: Rule[]): void;
  }): Promise<Rule[] | null>;
}

/** What types of host pages say of a choice: by its value, which other settings show, and what one of them offers. */
interface HostChoice {
  cascade?: Readonly<Record<string, readonly string[]>>;
  childOption?: Readonly<Record<string, { target: string; showOption: { name: string; value: unknown }[] }>>;
}

/** A choice for all columns of a table, whose last one gives single columns their own. */
export class EventDropdownSelect<Rule extends ColumnRule> extends PropertyControl<unknown> {
  readonly el = h('div', `${cssPrefix}-columnChoice`).el;
  private readonly select: LmSelect<unknown>;

  constructor(
    private readonly item: SchemaItem,
    private readonly context: PanelContext,
    private readonly form: Form,
    private readonly dialog: RuleDialog<Rule>,
  ) {
    const { key = '', option = [], disabled } = item;
    super({ key, default: item.default });
    this.select = new LmSelect<unknown>(this.el, {
      ...fieldOptions(item),
      options: option.map(({ name, value }) => ({ label: name, value })),
      onChange: (value) => {
        this.trigger('config_update', { key, value });
        this.showOthers(value);
        this.refillOther(value);
      },
    });
    const cog = iconButton(COG_SVG, t('fenlieshezhi'), () => void this.edit()).attr({ disabled: disabled ? '' : null });
    this.el.append(cog.el);
    this.setValue(item.default);
    this.showOthers(item.default);
  }

  getValue(): unknown {
    return this.select.getValue();
  }

  /**
   * A value for which no choice is found goes to the select as it is.
   */
  setValue(value: unknown): void {
    this.select.setValue(choiceOf(this.item, value)?.value ?? value);
  }

  destroy(): void {
    this.select.destroy();
    this.el.remove();
  }

  /**
   * Keys that no choice names are left as they are. With { a: ['x'], b: ['x', 'y'] } and the value
   * a, x shows and y is hidden; a value without an entry hides both.
   */
  private showOthers(value: unknown): void {
    const { pkey, cascade = {} } = this.item as SchemaItem & HostChoice;
    const shown = cascade[String(value)] ?? [];
    for (const key of new Set(Object.values(cascade).flat())) {
      const row = this.form.find(`${pkey}.${key}`);
      if (row) row.el.style.display = shown.includes(key) ? '' : 'none';
    }
  }

  /**
   * The options change in the setting and, where its select already exists, there as well. The old
   * value may not be among the new options, so the first of them is set. A choice without an entry
   * changes nothing.
   */
  private refillOther(value: unknown): void {
    const { pkey, childOption = {} } = this.item as SchemaItem & HostChoice;
    const { target, showOption } = childOption[String(value)] ?? {};
    const path = `${pkey}.${target}`;
    const other = this.form.find(path);
    if (!other || !showOption) return;
    other.item.option = showOption;
    const { _lmSelect: select } = (other.control?.el ?? {}) as { _lmSelect?: LmSelect };
    select?.setOptions(showOption.map((choice) => ({ label: choice.name, value: choice.value })));
    this.form.set(path, showOption[0]?.value, true);
  }

  /** Rules and choice change together: one without the other would say nothing. */
  private async edit(): Promise<void> {
    const { item, form, context, dialog } = this;
    const path = `${item.pkey}.${dialog.list}`;
    const list = form.find(path)?.item;
    const { indexs, columns } = context.fields();
    const rules = await dialog.edit({
      fields: shownFields({ indexs: item.noIndexs ? [] : indexs, columns }),
      rules: context.chart ? (recordsIn(list?.default) as Rule[]) : dialog.first(),
      context,
      changed: (tried) => {
        if (!list) return;
        form.tryOut(
          new Map<SchemaItem, unknown>([
            [item, dialog.chosen],
            [list, tried],
          ]),
        );
      },
    });
    // Nothing has been stored so far, so ending the attempt is enough to cancel.
    if (!rules) {
      form.tryOut(null);
      return;
    }
    // The rules are in place before the choice that puts them in force is reported.
    form.set(path, rules);
    this.setValue(dialog.chosen);
    this.trigger('config_update', { key: this.option.key, value: dialog.chosen });
  }
}
