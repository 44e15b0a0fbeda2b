import type { AxisOption, ChartOption } from '../../../platform/drawing';
import type { BoundField } from '../../contracts';
import type { DataHandler } from '../../core/data/DataHandler';
import type { ThemeTokens } from '../../core/theme/tokens';
import { numberOf } from './numberOf';

/** The margins and lines that the theme gives charts with axes. */
export const themedGrid = (tokens: ThemeTokens) => ({
  containLabel: tokens.gridContainLabel,
  top: tokens.gridTop,
  bottom: tokens.gridBottom,
  left: tokens.gridLeft,
  right: tokens.gridRight,
});

const themedLines = ({ axisLineShow, axisTickShow }: ThemeTokens) => ({
  axisLine: { show: axisLineShow },
  axisTick: { show: axisTickShow },
});

export const categoryAxis = (tokens: ThemeTokens): AxisOption => ({
  type: 'category',
  data: [],
  ...themedLines(tokens),
  splitLine: { show: false },
});

export const valueAxis = (tokens: ThemeTokens): AxisOption => ({
  type: 'value',
  ...themedLines(tokens),
  splitLine: { show: tokens.splitLineShow, lineStyle: { type: tokens.splitLineType } },
});

export const axesOption = (tokens: ThemeTokens): ChartOption => ({
  grid: themedGrid(tokens),
  xAxis: categoryAxis(tokens),
  yAxis: valueAxis(tokens),
});

/** The numbers of a measure behind each drawn member of a dimension, in the order in which these are drawn. */
export function numbersByMember(dataHandler: DataHandler, dimension: BoundField, measure: BoundField): number[][] {
  const members = dataHandler.getDataByColumn(dimension.uuid);
  const groups: number[][] = members.map(() => []);
  const groupOf = new Map(members.map((member, place) => [member ?? null, groups[place]!]));
  const of = dataHandler.filteredValues(dimension);
  dataHandler.filteredValues(measure).forEach((value, row) => {
    const number = numberOf(value);
    if (number !== undefined) groupOf.get(of[row] ?? null)?.push(number);
  });
  return groups;
}

/** All numbers of a measure. */
export const numbersOf = (dataHandler: DataHandler, measure: BoundField): number[] =>
  dataHandler
    .filteredValues(measure)
    .map(numberOf)
    .filter((value) => value !== undefined);

/** Without the traces of binary arithmetic: 328.3, and not 328.29999999999995. */
export const tidy = (value: number): number => Number(value.toPrecision(15));

/** The value below which a share of them lies, of values in order: between two of them in proportion. */
export function quantile(sorted: ArrayLike<number>, share: number): number {
  const place = (sorted.length - 1) * share;
  const below = Math.floor(place);
  const value = sorted[below] ?? Number.NaN;
  const rest = place - below;
  return rest === 0 ? value : tidy(value + rest * (sorted[below + 1]! - value));
}
