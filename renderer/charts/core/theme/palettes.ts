/** Colours of series that authors choose as a set; what they save is the value. */
export interface ChartPalette {
  value: string;
  /** Its name, among the texts of the designers. */
  labelKey: string;
  colors: readonly string[];
}

/** Eight colours each. The first six are those of analyses that were saved when there were no more. */
export const CHART_PALETTES: readonly ChartPalette[] = [
  {
    value: 'business',
    labelKey: 'shangwu',
    colors: ['#3b6fb6', '#7fa7d8', '#f2a65a', '#c8553d', '#588b8b', '#9aa5b1', '#8a6fb0', '#6f8f3f'],
  },
  {
    value: 'fresh',
    labelKey: 'qingxin',
    colors: ['#5bc0be', '#ffd166', '#ef8354', '#84c69b', '#9b8cd8', '#f4a6b5', '#4f8fd6', '#7a9a2e'],
  },
  {
    value: 'warm',
    labelKey: 'nuanse',
    colors: ['#e4572e', '#f3a712', '#f7c59f', '#a8574e', '#d98e73', '#8c6a5d', '#d2497e', '#998052'],
  },
  {
    value: 'cool',
    labelKey: 'lengse',
    colors: ['#1d5b8f', '#3a9ec2', '#7cc6d6', '#5b6fc4', '#9fa8da', '#4f8a8b', '#1f9a7a', '#a566d8'],
  },
  {
    value: 'vivid',
    labelKey: 'xianming',
    colors: ['#4478e0', '#1f9a7a', '#d9622b', '#a566d8', '#b8860b', '#d2497e', '#2f93c0', '#7a9a2e'],
  },
  {
    value: 'earth',
    labelKey: 'dadi',
    colors: ['#b0713c', '#5f8a4f', '#5b86a8', '#a5626b', '#8a7f3a', '#7a78a8', '#4a8d86', '#998052'],
  },
];

/** The colours of that name; none where there is no such palette. */
export const paletteColours = (value: unknown): readonly string[] | undefined =>
  CHART_PALETTES.find((palette) => palette.value === value)?.colors;
