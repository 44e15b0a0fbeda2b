/*
 * Checks the colour code from reading a text to the forms written back from it. Texts are parsed
 * into channels, `LmColor` holds them as one colour or as gradient stops, and its strings are fed
 * in again to prove that nothing visible is lost. Later tables cover mixing between stops, the
 * picker's helpers, flattening over a background and deriving a colour for the other mode.
 */
import { expect, test } from 'vitest';
import { parseColorString, rgbToHsb } from './convert';
import { flattenColor } from './flatten';
import { generateColor, getColorAlpha, getGradientPercentColor, isBright, toHexFormat } from './LmColor';
import { deriveForMode } from './otherMode';

// Parsing doesn't clamp, so 300 comes through; the `LmColor` constructor limits it. HSB parts
// count as hundredths even without "%": a brightness of 1 is 0.01, or 2.55, which rounds to 3.
test.each([
  [' #FFF ', 255, 255, 255, 1],
  ['#f0a', 255, 0, 170, 1],
  ['#f0a8', 0, 240, 168, 1],
  ['#ff000080', 255, 0, 0, 128 / 255],
  ['rgba(1, 2, 3)', 1, 2, 3, 1],
  ['rgb(1,2,3,0.5)', 1, 2, 3, 0.5],
  ['rgb(300,0,0)', 300, 0, 0, 1],
  ['rgb(1.5,2,3)', 0, 0, 0, 1],
  ['rgb (1,2,3)', 0, 0, 0, 1],
  ['hsb(0, 1, 1)', 3, 3, 3, 1],
  ['hsba(215, 91%, 100%, .5)', 23, 120, 255, 0.5],
  ['hsl(0, 100%, 50%)', 255, 0, 0, 1],
  ['red', 0, 0, 0, 1],
  [' Transparent', 0, 0, 0, 0],
])('%s', (text, r, g, b, a) => {
  expect(parseColorString(text)).toEqual({ r, g, b, a });
});

test('hue, saturation and brightness', () => {
  expect(rgbToHsb(22, 119, 255)).toEqual({ h: 215, s: 233 / 255, b: 1 });
  // The hue is about 359.76 here and is rounded last, so it ends as 360 and not 0.
  expect(rgbToHsb(255, 0, 1).h).toBe(360);
  expect(rgbToHsb(0, 0, 0)).toEqual({ h: 0, s: 0, b: 0 });
});

// The alpha 0.004 needs its third decimal: 0.00 would turn the hex alpha 01 into 00.
test.each(['#1677ff', '#1677ff80', 'rgba(0, 0, 0, 0.004)', '#ffffff', '#0b0d12'])(
  'every text that %s gives can be read back',
  (text) => {
    const colour = generateColor(text);
    for (const given of [colour.toHexString(), colour.toRgbString(), colour.toCssString()]) {
      expect(generateColor(given).toHexString()).toBe(colour.toHexString());
    }
    // Compared as HSB text, since whole percents are coarser than channels: #1677ff gives 91%
    // saturation, which reads back as 23, 120, 255.
    const hsb = generateColor(colour.toHsbString());
    expect(hsb.toHsbString()).toBe(colour.toHsbString());
  },
);

test('a gradient is read back from its own text and from others', () => {
  const gradient = generateColor([
    { percent: 10, color: '#000' },
    { percent: 90, color: 'rgba(255, 0, 0, 0.5)' },
  ]);
  const read = generateColor(gradient.toCssString());
  expect(read.getColors().map(({ percent, color }) => [percent, color.toHexString()])).toEqual([
    [10, '#000000'],
    [90, '#ff000080'],
  ]);
  const older = generateColor('linear-gradient(0.0deg, #000000 0.0, #ffffff, #ff0000 100.0%)');
  expect(older.getColors().map(({ percent }) => percent)).toEqual([0, 50, 100]);
  expect(generateColor('#000').isGradient()).toBe(false);
  // A first stop without a position counts as 0 and a last one as 100. Those between are spread
  // evenly, so blue lands at 15, halfway to 30.
  const spread = generateColor('linear-gradient(red, blue, lime 30%, #fff)').getColors();
  expect(spread.map(({ percent }) => percent)).toEqual([0, 15, 30, 100]);
});

test.each(['180deg, ', 'to left, ', ''])(
  'a gradient keeps its direction "%s" when a colour in it changes',
  (direction) => {
    const gradient = generateColor(`linear-gradient(${direction}#000000 0%, #ffffff 100%)`);
    const [, last] = gradient.getColors();
    const changed = gradient.withStops([{ percent: 0, color: '#ff0000' }, last!]).setAlpha(0.5);
    expect(changed.toCssString()).toBe(
      `linear-gradient(${direction}rgba(255, 0, 0, 0.5) 0%, rgba(255, 255, 255, 0.5) 100%)`,
    );
  },
);

const BLACK_WHITE = [
  { percent: 0, color: '#000' },
  { percent: 100, color: '#fff' },
];

// At 0 the padding stop and the first stop coincide, so the colour comes back as written. At 100
// the real stops already hold the position and the result is mixed, hence the rgba form.
test.each([
  [BLACK_WHITE, 50, 'rgba(128, 128, 128, 1)'],
  [BLACK_WHITE, 0, '#000'],
  [BLACK_WHITE, 100, 'rgba(255, 255, 255, 1)'],
  [[{ percent: 10, color: '#000' }], 0, 'rgba(0, 0, 0, 1)'],
  [[{ percent: 0, color: 'rgba(0, 0, 0, 0)' }, ...BLACK_WHITE.slice(1)], 33, 'rgba(84, 84, 84, 0.33)'],
  [[], 50, ''],
  [BLACK_WHITE, 101, ''],
])('on %j at %d', (stops, percent, expected) => {
  expect(getGradientPercentColor(stops, percent)).toBe(expected);
});

test('what the colour picker shows of a colour', () => {
  expect(getColorAlpha(generateColor('#00000080'))).toBe(50);
  expect([toHexFormat('#1677FF80'), toHexFormat(' #1677FF80', true)]).toEqual(['1677FF', '1677FF80']);
  // "b25500" would be another colour.
  expect(toHexFormat('rgb(255, 0, 0)')).toBe('');
  // Weighted brightness is about 206 for the yellow and 105 for the blue, on either side of the
  // default limit of 192.
  expect([isBright(generateColor('#fadb14')), isBright(generateColor('#1677ff'))]).toEqual([true, false]);
});

// Without a background, white is used, and a translucent background is itself laid over white:
// half-clear black gives 7F. Four digits are doubled here, with the last as alpha.
test.each([
  ['rgba(0, 0, 0, 0.5)', undefined, '808080'],
  ['#70a5ef40', '#fff', 'DBE8FB'],
  ['rgba(255, 0, 0, 0.5)', '#0000FF', '800080'],
  ['transparent', '#00000080', '7F7F7F'],
  ['#abcd', '#ffffff', 'B5C4D3'],
  ['#12345', '#ffffff', undefined],
  ['red', '#ffffff', undefined],
])('%s over %s shows as %s', (value, background, shown) => {
  expect(flattenColor(value, background)).toBe(shown);
});

// The #112233 pair shows both directions undoing each other, 42 per channel up and down, with the
// alpha kept.
test.each([
  ['#fff', 'dark', 'rgba(255, 255, 255, 1)'],
  ['#fff', 'light', 'rgba(164, 164, 164, 1)'],
  ['#000', 'dark', 'rgba(3, 3, 3, 1)'],
  ['#000', 'light', 'rgba(0, 0, 0, 1)'],
  ['rgb(17, 34, 51)', 'dark', 'rgba(59, 76, 93, 1)'],
  ['rgba(59, 76, 93, 0.5)', 'light', 'rgba(17, 34, 51, 0.5)'],
  ['red', 'dark', 'red'],
])('%s in the other mode, %s', (colour, to, expected) => {
  expect(deriveForMode(colour, to === 'dark' ? 'light' : 'dark', to)).toBe(expected);
  expect(deriveForMode(colour, to, to)).toBe(colour);
});
