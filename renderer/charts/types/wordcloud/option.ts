/*
 * Makes the default options of a word cloud and chooses the colour of each word. The palette is
 * picked once, when the options are built; the colour function inside them then works from the
 * word's name alone, so neither order nor value plays a part.
 */
import type { ChartOption, PointEvent } from '../../../platform/drawing';
import { chartshow } from '../../core/base/chartshow';
import type { ThemeTokens } from '../../core/theme/tokens';

/** The colours of words: those of the theme. */
export const coloursOf = ({ colorPalette, colorPalette10 }: Partial<ThemeTokens>): readonly string[] =>
  colorPalette ?? colorPalette10 ?? ['#538FE2'];

/** Spreads words over the colours as if by chance, though each keeps its own when the data come again. */
export function colourOfWord(name: string, colours: readonly string[]): string {
  // With three colours the word "a" gives 7 * 31 + 97 = 314, and 314 % 3 = 2, so it takes the
  // third.
  let sum = 7;
  // The remainder keeps the sum small enough to stay an exact whole number, however long the word
  // is.
  for (const character of name) sum = (sum * 31 + character.codePointAt(0)!) % 1_000_003;
  // The list must not be empty: a remainder by 0 is NaN, and no colour would be found.
  return colours[sum % colours.length]!;
}

export function wordcloudOption(tokens: ThemeTokens): ChartOption {
  // A copy, so that changes to the list in the options don't reach the theme's palette.
  const colorList = [...coloursOf(tokens)];
  return {
    tooltip: { show: true },
    legend: { show: true, left: 'left', top: 'top' },
    series: [
      {
        name: chartshow.t('ciyunzhanshi'),
        type: 'wordCloud',
        onlyColor: false,
        colorType: false,
        width: '90%',
        height: '80%',
        sizeRange: tokens.wordcloudSizeRange ?? [12, 60],
        rotationRange: tokens.wordcloudRotationRange ?? [-90, 90],
        textPadding: 0,
        autoSize: { enable: true, minSize: 6 },
        textStyle: {
          fontFamily: tokens.chartTextFamily,
          fontWeight: tokens.chartTextWeight,
          fontStyle: tokens.chartTextStyle,
          color: ({ name }: PointEvent) => colourOfWord(name, colorList),
          colorList,
        },
        data: [],
      },
    ],
  };
}
