/*
 * Puts a form's items on the page, each as a title and a control that fits its kind. Data runs in
 * a circle: a control hands the reader's choice to the form, the form announces the ids that
 * changed, and the view shows those items again. The view itself holds no values, so it can be
 * destroyed and built anew over the same form without losing any.
 */
import './form.css';
import type { QueryParam } from '../../contracts/query';
import type { Id } from '../../contracts/widget';
import { h } from '../../widgets/base/h';
import { labelPlace } from '../../widgets/base/ValueWidget';
import { LmMessage } from '../../widgets/message/LmMessage';
import { LmTooltip } from '../../widgets/popover/LmTooltip';
import { type Control, controls } from '../controls';
import type { FormItem, QueryForm } from '../form/QueryForm';
import { isYes } from '../records';

interface ViewOptions {
  isPhone?: boolean;
  /** Titles that are cut off show in a tooltip of the widget kit. */
  hasTooltips?: boolean;
  /** The reader presses Enter in a text field. */
  onEnter?(): void;
}

const name = 'lmparams-item';

/** The controls of a form, each below or beside its title. */
export class FormView {
  readonly el = h('div', 'lmparams-form').el;
  /**
   * Keyed by the id as text, so that 5 and "5" find the same control.
   */
  readonly #controls = new Map<string, Control>();
  readonly #releases: (() => void)[];

  constructor(
    private readonly form: QueryForm,
    { isPhone = false, hasTooltips = false, onEnter }: ViewOptions = {},
  ) {
    this.el.classList.toggle('lmparams-form-phone', isPhone);
    this.#releases = [form.on((ids) => this.#show(ids))];
    this.el.addEventListener('keydown', (event) => {
      // Read-only fields, comboboxes and radio buttons are left out, so Enter in them never
      // submits the form.
      const isText = (event.target as Element).matches('input:not([readonly], [role=combobox], [type=radio])');
      // While an input method is composing, Enter confirms the characters and must not submit. A
      // key that a control has already handled arrives here with its default prevented.
      if (event.key !== 'Enter' || event.isComposing || event.defaultPrevented || !isText) return;
      event.preventDefault(); // where a dialog closes, the key would go on to the button that opens it
      onEnter?.();
    });
    for (const item of form.items) {
      const { param, kind } = item;
      const { id } = param;
      const title = h('div', `${name}_title`).active(isYes(param.required), 'require').innerText(param.name);
      const content = h('div', `${name}_content`);
      labelPlace(content.el, title.el);
      this.el.append(h('div', `${name} ${name}-${kind}`).children(title, content).el);
      const control = controls[kind](content.el, item, {
        isPhone,
        // The value goes to the form and not straight to the control; what the control shows
        // follows from the form's announcement.
        choose: (value) => form.setValue(id, value, 'reader'),
        open: () => void form.openOptions(id),
      });
      this.#controls.set(String(id), control);
      // The subscription above reports changes only, so the first state has to be shown by hand.
      control.show(item);
      if (hasTooltips) {
        const tooltip = new LmTooltip(title.el, { title: param.name, placement: 'top', trigger: 'hover' });
        this.#releases.push(() => tooltip.destroy());
      } else title.attr('title', param.name);
    }
  }

  /** Says what is missing or wrong, and leads there. */
  refuse(param: QueryParam | undefined, message: string): void {
    // The message appears even without a parameter; the focus moves only if the parameter has a
    // control in this view.
    LmMessage.warning(message, undefined, { className: 'lmparams-message' });
    const control = param && this.#controls.get(String(param.id));
    control?.focus();
  }

  destroy(): void {
    // The subscription to the form goes first, so no announcement can reach a control that is
    // already destroyed.
    for (const release of this.#releases) release();
    for (const control of this.#controls.values()) control.destroy();
    this.el.remove();
  }

  #show(ids: readonly Id[]): void {
    const changed = new Set(ids);
    // The set compares ids exactly, without turning them into text, so the form has to announce
    // them just as they stand in its parameters.
    for (const item of this.form.items) if (changed.has(item.param.id)) this.#controlOf(item)?.show(item);
  }

  #controlOf({ param }: FormItem): Control | undefined {
    return this.#controls.get(String(param.id));
  }
}
