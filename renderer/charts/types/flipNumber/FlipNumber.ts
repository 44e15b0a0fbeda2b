import './flipNumber.css';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { chartshow } from '../../core/base/chartshow';
import { cssLength, getImageStyle } from '../../core/frame/cssValues';
import { cssUrl, resolveThemeAssetUri } from '../../core/theme/assets';
import { resolveColorForDom } from '../../core/theme/domStyles';
import { DisplayWidget } from '../shared/DisplayWidget';
import { elementStyle } from '../shared/elementStyles';
import type { GridCell } from '../shared/ValueChart';
import { formatNumber } from './formatNumber';
import { flipSchema } from './schema';
import { type FlipSettings, flipSettings, readFlipSettings } from './settings';

/** Whether a value stands for a number; no value at all stands for 0. */
const isNumeric = (value: unknown) =>
  value === null || (['number', 'string'].includes(typeof value) && Number.isFinite(Number(value)));

/** A number whose digits stand in frames. */
export class FlipNumber extends DisplayWidget {
  /** The value of a cell, in a grid that repeats the widget. */
  #cellValue?: { value: unknown };

  definition(): void {
    Object.assign(this.definitions, {
      columnName: chartshow.t('zhibiao'),
      dataType: 2,
      synchronization: true,
      noDataRender: true,
      useEventTag: false,
      defaultOption: flipSettings(),
      jsonConfig: flipSchema,
    });
  }

  /** What it shows before it has any value is no figure. */
  protected override get lacksFigures(): boolean {
    return this.dimensions.length + this.measures.length === 0 && this.chartConfig.columnsValue === undefined;
  }

  override _transData(): void {
    const [measure] = this.dataHandler.bindMeasures;
    if (this.#cellValue) this.#show(this.#cellValue.value);
    else if (measure && this.dataHandler.df) this.#show(this.dataHandler.getDataByColumn(measure.uuid)[0]);
  }

  #show(value: unknown): void {
    this.chartConfig.columnsValue = value;
    this.chartOptions.columnsValue = value;
  }

  /** Shows one row of the grid around it. */
  _gridContainerRender({ childData, realIndex, colIndexs }: GridCell): void {
    const [place] = colIndexs;
    const row = childData.data[realIndex];
    if (colIndexs.length !== 1 || place === undefined || !row) return;
    // The value of the group stands before those of the measures.
    const value = row[place + 1];
    const measure = childData.columns[place];
    this.#cellValue = { value: measure?.format ? this.dataHandler.formatValue(measure, value) : value };
    this.#show(this.#cellValue.value);
    this.redraw();
  }

  protected draw(): void {
    const settings = readFlipSettings(this.chartConfig);
    const { columnsValue } = this.chartOptions;
    const box = h('div', 'num_box');
    box.children(
      affix('prefix', settings.prefix),
      ...charactersOf(this.#textOf(columnsValue, settings), settings),
      affix('suffix', settings.suffix),
    );
    const counters = h('div', 'counters').child(box);
    this.showNumbers(h('div', 'flipNumber').child(counters).el, [counters.el]);
  }

  /** What the format of a grid's measure made of a number is shown as it is. */
  #textOf(value: unknown, settings: FlipSettings): string {
    if (isNumeric(value)) return formatNumber(Number(value), settings);
    return this.#cellValue && /\d/.test(String(value)) ? String(value) : 'NULL';
  }
}

const affix = (name: 'prefix' | 'suffix', { text, textStyle, padding }: FlipSettings['prefix']) =>
  h('span', name)
    .css({ ...elementStyle(textStyle), padding: cssLength(padding) })
    .innerText(text);

/** Each digit in a frame of its own, and the marks between them. */
function charactersOf(text: string, { number, numberBorder, separator }: FlipSettings): ElementWrapper[] {
  const look = elementStyle(number.textStyle);
  const backgroundColor = resolveColorForDom(number.backgroundColor);
  // Digits may be written for their frames alone: a rim in that colour keeps the marks from vanishing beside them.
  const rim = backgroundColor && { '-webkit-text-stroke': `0.1em ${backgroundColor}`, 'paint-order': 'stroke' };
  const frame = {
    ...look,
    ...frameOf(numberBorder),
    backgroundColor,
    padding: cssLength(number.padding),
    marginLeft: cssLength(number.marginLeft),
    marginRight: cssLength(number.marginRight),
  };
  return [...text].map((character) =>
    /[,.]/.test(character)
      ? h('span', 'num_separator')
          .css({ ...look, ...rim, padding: `0 ${cssLength(separator.padding)}` })
          .innerText(character)
      : h('span', 'num_border').css(frame).innerText(character),
  );
}

function frameOf({ type, borderColor, imageUrl, top, right, bottom, left }: FlipSettings['numberBorder']) {
  const borderWidth = [top, right, bottom, left].map((width) => cssLength(width) || '0px').join(' ');
  const isPicture = type !== 'border';
  const address = isPicture ? resolveThemeAssetUri(imageUrl) : '';
  return {
    borderStyle: 'solid',
    borderWidth,
    borderColor: isPicture ? 'transparent' : resolveColorForDom(borderColor),
    ...(address && { backgroundImage: cssUrl(address), ...getImageStyle(1), backgroundOrigin: 'border-box' }),
  };
}
