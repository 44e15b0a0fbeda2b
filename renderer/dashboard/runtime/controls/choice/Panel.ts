/*
 * Shows options as buttons on a panel, or an empty status when there are none. A press works out
 * the new choice from the current one and hands it to chooseValues; the field then draws itself
 * from the value and options of the control. If showAll is on, a further button stands for "any",
 * which is kept as an empty choice. That is why conditions, held value and default treat an empty
 * choice differently in this case.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import type { TextKey } from '../../../../charts/core/definition/Block';
import type { ControlCondition } from '../../../../contracts/dashboard';
import { h } from '../../../../widgets/base/h';
import { createEmptyStatus } from '../base/emptyStatus';
import { ChoiceButtons } from './ChoiceButtons';
import { ChoiceControl, type ChoiceField } from './ChoiceControl';
import { panelSchema } from './schema';

/** Stands for no choice among the options of a panel. */
const ANY = Symbol('any');

/** Options as buttons on a panel. Pressed again, one is taken back. */
abstract class PanelControl extends ChoiceControl {
  protected override readonly boxClass = 'panel-container';
  /** What an empty panel says. */
  protected abstract readonly emptyText: TextKey;

  /** With "any" among the options nothing is left out, also no row without a value. */
  protected override conditionsOf(value: unknown[]): ControlCondition[] {
    // With showAll and [] there is no condition at all. Without showAll the inherited method would
    // send one with an empty value.
    return this.effect.showAll && value.length === 0 ? [] : super.conditionsOf(value);
  }

  /** Who presses "any" has answered. */
  protected override heldValue(value: unknown[]): unknown {
    return this.effect.showAll && value.length === 0 ? chartshow.t('buxian') : super.heldValue(value);
  }

  protected override defaultValue(): unknown[] {
    // "Any" is the starting choice if offered, even when the author also asked for the first
    // option as default.
    return this.effect.showAll ? [] : super.defaultValue();
  }

  protected createField(place: HTMLElement): ChoiceField {
    const empty = createEmptyStatus(chartshow.t(this.emptyText));
    const press = (value: unknown) => {
      // With several allowed, pressing b on [a, b] leaves [a], and pressing c gives [a, b, c].
      // With one allowed, pressing b on [a] gives [b], and pressing a again gives []. ANY itself
      // never enters the chosen values.
      const others = this.isMultiple ? this.value.filter((one) => one !== value) : [];
      this.chooseValues(value === ANY ? [] : this.value.includes(value) ? others : [...others, value]);
    };
    const buttons = new ChoiceButtons(place, { onPress: ({ value }) => press(value) });
    h(place).child(empty);
    // Takes no arguments but reads the control, so value and options must be up to date there
    // before the field is called.
    const show = () => {
      const { value: values, options } = this;
      // An empty choice marks "any". If that button isn't offered, the symbol equals no option and
      // no button stands out.
      const chosen = new Set(values.length > 0 ? values : [ANY]);
      const any = { name: chartshow.t('buxian'), value: ANY };
      buttons.update(this.effect.showAll ? [any, ...options] : options, ({ value }) => chosen.has(value));
      // The "any" button doesn't count here: without real options the empty status is shown
      // instead.
      buttons.el.is_show(options.length > 0);
      empty.is_show(options.length === 0);
    };
    return {
      setValue: show,
      setOptions: show,
      setDisabled: (disabled) => buttons.setDisabled(disabled),
      destroy: () => {
        buttons.destroy();
        empty.el.remove();
      },
    };
  }
}

export class SinglePanel extends PanelControl {
  protected override readonly emptyText = 'danxuanmianban';

  definition(): void {
    this.describe({
      type: 'SinglePanel',
      jsonConfig: panelSchema,
      width: '360px',
      height: '320px',
      indexCount: [0, 1],
      columnCount: [0, 1],
    });
  }
}

export class MultiplePanel extends PanelControl {
  protected override readonly isMultiple = true;
  protected override readonly emptyText = 'duoxuanmianban';

  definition(): void {
    this.describe({
      type: 'MultiplePanel',
      jsonConfig: panelSchema,
      width: '360px',
      height: '320px',
      indexCount: [0, 1],
      columnCount: [0, 1],
    });
  }
}
