import { recordOf } from '../../../../kernel/records';
import './selectors.css';
import { chartshow } from '../../../../charts/core/base/chartshow';
import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import { inNextTask, type PlannedTask } from '../../../../charts/core/base/nextTask';
import { getColumnName } from '../../../../charts/core/base/texts';
import { offeredValue, SELECTALLVALUE } from '../../../../charts/core/data/selectors';
import { type FilterStyle, layOverFilterStyle } from '../../../../charts/core/frame/filterStyle';
import { resolveFontStyleForDom } from '../../../../charts/core/theme/domStyles';
import type { BoundField, Json, TextStyle } from '../../../../contracts/widget';
import { type ElementWrapper, h } from '../../../../widgets/base/h';
import { Control } from '../base/Control';
import { createEmptyStatus } from '../base/emptyStatus';
import { dressControl, validLength, validStyles } from '../base/styles';
import { ALL, type Chosen, linkFields, type Offer } from './chain';

/** What a group offers, as its widget shows it. */
export interface GroupOption {
  name: string;
  value: Chosen;
}

/** The widget with which one field is chosen. */
export interface GroupWidget {
  update(options: readonly GroupOption[], chosen: Chosen): void;
  destroy(): void;
}

interface Group {
  field: BoundField;
  el: ElementWrapper;
  title: ElementWrapper;
  widget: GroupWidget;
}

/**
 * Several fields to choose from, each in a group of its own. A group offers what the choices before it leave, and together
 * they filter the widgets that are linked with the control.
 */
export abstract class Selector extends Control {
  #wanted: Chosen[] = [];
  #groups: Group[] = [];
  /** The fields for which the groups were made. */
  #fields = '';
  #box?: ElementWrapper;
  #empty?: ElementWrapper;
  #told = '';
  #telling?: PlannedTask;

  /** The class of the control, which says where its titles stand. */
  protected abstract readonly form: 'dropdown' | 'panel' | 'radio';

  /** How the groups and their choices share the room: `selectorControlStyle` of the record. */
  protected abstract arrange(groups: readonly ElementWrapper[], style: Json): void;
  protected abstract createGroup(place: HTMLElement, label: string, choose: (value: Chosen) => void): GroupWidget;

  /** Choices reach the dashboard as a linkage, and no scope is read. */
  getFilterchart(): undefined {
    return undefined;
  }

  getValue(): [] {
    return [];
  }

  getCurrentValue(): [] {
    return [];
  }

  setCurrentValue(): void {}

  reSetDefault(): void {
    this.#wanted = [];
    this.#told = '';
    this.forgetAddress();
    this.redraw();
  }

  render(): void {
    this.#box ??= this.#createBox();
    const { selectorTitle, selectorControlStyle } = this.option.chartConfig as Json;
    this.#dress(this.#box, recordOf(selectorControlStyle));
    const fields = this.dataHandler.df ? [...this.dataHandler.bindDimensions, ...this.dataHandler.bindMeasures] : [];
    const key = JSON.stringify([fields.map(({ uuid, name, format }) => [uuid, name, format]), chartshow.getLang()]);
    if (key !== this.#fields) this.#createGroups(fields);
    this.#fields = key;
    for (const { title } of this.#groups) this.#dressTitle(title, recordOf(selectorTitle));
    const elements = this.#groups.map(({ el }) => el);
    this.arrange(elements, recordOf(selectorControlStyle));
    this.#link();
    this.#empty?.is_show(this.isInited && this.#groups.length === 0);
    this.closeLoading();
  }

  protected override settled(): void {
    this.redraw();
  }

  #createBox(): ElementWrapper {
    const box = h('div', `${cssPrefix}-chart_container ${cssPrefix}-selector ${cssPrefix}-selector-${this.form}`);
    this.#empty = createEmptyStatus(chartshow.t('wushuju'));
    this.controlEl.addClass(`${cssPrefix}-control`).children(box, this.#empty);
    return box;
  }

  #createGroups(fields: readonly BoundField[]): void {
    for (const { widget, el } of this.#groups) {
      widget.destroy();
      el.el.remove();
    }
    this.#groups = fields.map((field, place) => {
      const title = h('div', `${cssPrefix}-selector_title`).innerText(getColumnName(field));
      const choices = h('div', `${cssPrefix}-selector_choices`);
      const el = h('div', `${cssPrefix}-selector_group`).children(title, choices);
      const widget = this.createGroup(choices.el, getColumnName(field), (value) => {
        this.#wanted[place] = value;
        this.#link();
      });
      this.#box!.child(el);
      return { field, el, title, widget };
    });
    this.#wanted = fields.map(({ name }, place) => {
      return (
        this.#wanted[place] ?? this.addressText(name) ?? (place === 0 ? this.addressText(this.titleText) : undefined)
      );
    });
  }

  /** Fills the groups from the first to the last, and tells the dashboard when anything has changed. */
  #link(): void {
    const { dataHandler } = this;
    const columns = this.#groups.map(({ field }) => ({
      // A month that stands for all its days is one value.
      raw: dataHandler.getDataByColumn(field.uuid).map((cell) => offeredValue(field, cell)),
      shown: dataHandler.getFormatDataByColumn(field.uuid),
    }));
    const allNames = this.#groups.map(({ field }) => {
      const { allShow, allName = chartshow.t('quanbu') } = field.format?.selectorFormat ?? {};
      return Number(allShow) ? allName : undefined;
    });
    const links = linkFields(
      columns,
      this.#wanted,
      allNames.map((name) => name !== undefined),
    );
    this.#wanted = links.map(({ chosen }) => chosen);
    this.#groups.forEach(({ widget }, place) => {
      const { offers, chosen } = links[place]!;
      const options = offers.map(({ label }) => ({ name: label, value: label }));
      const all = allNames[place];
      widget.update(all === undefined ? options : [{ name: all, value: ALL }, ...options], chosen);
    });
    if (this.isInited) this.#tell(links.map(({ offers, chosen }) => offers.find(({ label }) => label === chosen)));
  }

  /** All that the control shows, in one message: the dashboard follows every group. */
  #tell(chosen: readonly (Offer | undefined)[]): void {
    const indexs = chosen.map((offer, place) => {
      const { name, type } = this.#groups[place]!.field;
      const [value = SELECTALLVALUE, ...others] = offer?.values ?? [];
      return { name, type, value: others.length > 0 ? offer!.values : value, text: offer?.label };
    });
    const told = JSON.stringify(indexs);
    if (told === this.#told) return;
    this.#told = told;
    this.#telling?.callOff();
    // After the task in which a reset or the first rows arrive.
    this.#telling = inNextTask(() => this.emitSelectData({ id: this.id, indexs }));
  }

  #dress(box: ElementWrapper, style: Json): void {
    const { selectorTextStyle, bgColor, borderWidth, borderColor, activeColor, activeBgColor } = style;
    const own: FilterStyle = {
      filterTextStyle: selectorTextStyle as TextStyle | undefined,
      backgroundColor: bgColor,
      borderWidth,
      borderColor,
      activeTextColor: activeColor,
      activeBgColor,
    };
    const given = Object.fromEntries(Object.entries(own).filter(([, value]) => value !== undefined && value !== ''));
    dressControl(box, layOverFilterStyle(recordOf(this.option.chartConfig.filterStyle), given));
  }

  #dressTitle(title: ElementWrapper, style: Json): void {
    const { showTitle = true, titleWidth, titleHeight, titleRight, textAlign, titleTextStyle } = style;
    title.is_show(showTitle).css({
      ...validStyles({
        ...resolveFontStyleForDom(titleTextStyle as TextStyle | undefined),
        textAlign: String(textAlign ?? ''),
      }),
      '--lm-selector-title-width': validLength(titleWidth),
      '--lm-selector-title-height': validLength(titleHeight),
      '--lm-selector-title-gap': validLength(titleRight),
    });
  }

  override destroy(): void {
    this.#telling?.callOff();
    for (const { widget } of this.#groups) widget.destroy();
    super.destroy();
  }
}
