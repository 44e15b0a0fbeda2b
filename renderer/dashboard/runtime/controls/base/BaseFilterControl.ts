import { chartshow } from '../../../../charts/core/base/chartshow';
import type { FilterStyle } from '../../../../charts/core/frame/filterStyle';
import type {
  ControlCondition,
  FilterControl,
  FilterEffect,
  FilterEvent,
  FilterScopeEntry,
} from '../../../../contracts/dashboard';
import type { FieldType } from '../../../../contracts/widget';
import { recordOf } from '../../../../kernel/records';
import { Control } from './Control';
import { publishFilter } from './events';
import { ControlFrame } from './frame';
import { isMissing, isRejected, shake } from './rejection';

/** What shows the value of a control and takes a new one. Fields of the widget kit are such. */
export interface ControlField<Value> {
  setValue(value: Value): void;
  setDisabled(disabled: boolean): void;
  setStatus?(status: 'error' | ''): void;
  destroy(): void;
}

/**
 * A control with which people filter a dashboard. It owns the value; a type says how that is shown, and what it means as
 * conditions. The value is the one that was chosen last, before that the one of the page's address, else the default.
 * What is shown never depends on how often it is drawn: a field stays as it is while its settings do.
 */
export abstract class BaseFilterControl<Value, Field extends ControlField<Value> = ControlField<Value>>
  extends Control
  implements FilterControl
{
  conditionType?: FieldType;
  protected readonly filterKind: FilterEvent['filter_type'] = 1;
  /** The box around the field, "lmdashboard-input-container". */
  protected readonly boxClass: string = 'input-container';
  #frame?: ControlFrame;
  #field?: Field;
  /** The settings for which the field was made, and how it looks. */
  #settings = '';
  #dress = '';
  #shown = '';
  #chosen?: { value: Value };
  #isDisabled = false;

  /** The value before anybody has chosen one. */
  protected abstract defaultValue(): Value;
  /** The value that leaves all rows. */
  protected abstract readonly emptyValue: Value;
  /** What a text in the page's address means; nothing when the control has no such value. */
  protected abstract readAddress(text: string): Value | undefined;
  protected abstract conditionsOf(value: Value): ControlCondition[];
  protected abstract createField(place: HTMLElement): Field;

  /** Hands new options to the field. */
  protected updateField(_field: Field): void {}

  /** What a required control is asked for. */
  protected heldValue(value: Value): unknown {
    return value;
  }

  /** What is left of a value under new data. */
  protected stillOffered(value: Value): Value {
    return value;
  }

  get addressName(): string {
    return this.titleText;
  }

  get effect(): FilterEffect {
    return recordOf(this.chartConfig.filterEffect) as FilterEffect;
  }

  /** How the control looks: by its record, below which lies its theme. */
  protected get look(): FilterStyle {
    return recordOf(this.option.chartConfig.filterStyle) as FilterStyle;
  }

  // The value.

  get value(): Value {
    return this.#chosen ? this.#chosen.value : this.#initialValue;
  }

  get #initialValue(): Value {
    const given = this.addressText(this.addressName);
    return (given && this.readAddress(given)) || this.defaultValue();
  }

  /** Whether the default moves on with the calendar: then it counts as of today, until somebody chooses. */
  protected get followsCalendar(): boolean {
    return false;
  }

  /** The dashboard asks once for the value to begin with. Who has chosen one before that keeps it. */
  getValue(): ControlCondition[] {
    if (!this.followsCalendar) this.#chosen ??= { value: this.#initialValue };
    return this.getCurrentValue();
  }

  getCurrentValue(): ControlCondition[] {
    if (this.followsCalendar) this.#show();
    return this.conditionsOf(this.value);
  }

  setCurrentValue(value: unknown): void {
    this.#chosen = { value: value as Value };
    this.#show(true);
  }

  reSetDefault(): void {
    this.forgetAddress();
    this.#chosen = this.followsCalendar ? undefined : { value: this.defaultValue() };
    this.#show(true);
  }

  clear(): void {
    this.#chosen = { value: this.emptyValue };
    this.#show(true);
  }

  getFilterchart(): { filterEffect: FilterEffect; filterchart: FilterScopeEntry[] } {
    const scope = this.interactions.filterControl?.filterScope;
    return { filterEffect: this.effect, filterchart: Array.isArray(scope) ? (scope as FilterScopeEntry[]) : [] };
  }

  /** Takes a value of the user. A required control refuses to be emptied: the value that the charts follow comes back. */
  choose(value: Value): void {
    const isRefused = isRejected(this.heldValue(value), this.effect);
    if (!isRefused) this.#chosen = { value };
    this.#show(isRefused);
    if (!isRefused) {
      this.publish();
      return;
    }
    if (this.#frame) shake(this.#frame.box);
    if (isMissing(this.heldValue(this.value), this.effect)) this.#field?.setStatus?.('error');
  }

  protected publish(): void {
    publishFilter(this, this.filterKind, this.getCurrentValue());
  }

  setDisabled(disabled: boolean): void {
    this.#isDisabled = disabled;
    this.#field?.setDisabled(disabled);
  }

  // Drawing.

  render(): void {
    this.#frame ??= new ControlFrame(this, this.boxClass);
    this.#frame.dress(this.look, { title: this.titleText, space: recordOf(this.chartConfig.chartTitle).titleSpace });
    const settings = JSON.stringify(this.effect);
    const dress = JSON.stringify([this.look, chartshow.getLang()]);
    // An author who changes the default wants to see it.
    if (this.#settings && settings !== this.#settings) this.#chosen = undefined;
    if (!this.#field || settings !== this.#settings || dress !== this.#dress) {
      this.#field?.destroy();
      this.#settings = settings;
      this.#dress = dress;
      this.#shown = '';
      this.#field = this.createField(this.#frame.box.el);
      this.#field.setDisabled(this.#isDisabled);
    } else this.updateField(this.#field);
    this.#keepOffered();
    this.#show();
    this.closeLoading();
  }

  /** A choice stays as long as it is offered. The charts follow when it has to go. */
  #keepOffered(): void {
    if (!this.#chosen || !this.isInited) return;
    const { value } = this.#chosen;
    const kept = this.stillOffered(value);
    if (JSON.stringify(kept) === JSON.stringify(value)) return;
    this.#chosen = { value: kept };
    this.publish();
  }

  /** Shows the value when it is another one. What somebody is typing stays. */
  #show(isForced = false): void {
    const { value } = this;
    const text = JSON.stringify(value);
    if (!isForced && text === this.#shown) return;
    this.#shown = text;
    this.#field?.setValue(value);
    this.#field?.setStatus?.('');
    this.#frame?.setRequired(Boolean(this.effect.required), isMissing(this.heldValue(value), this.effect));
  }

  override destroy(): void {
    this.#field?.destroy();
    super.destroy();
  }
}
