import { type Rgb, readColour } from './convert';

type Triple = [number, number, number];

const toLinear = (channel: number) => {
  const share = channel / 255;
  return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
};
const toChannel = (light: number) => {
  const share = light <= 0.0031308 ? light * 12.92 : 1.055 * light ** (1 / 2.4) - 0.055;
  return Math.round(Math.min(Math.max(share * 255, 0), 255));
};
const times = (matrix: readonly Triple[], [x, y, z]: Triple) =>
  matrix.map(([a, b, c]) => a * x + b * y + c * z) as Triple;

// Between linear light, the answers of the eye's cones, and Oklab
const TO_CONES: Triple[] = [
  [0.4122214708, 0.5363325363, 0.0514459929],
  [0.2119034982, 0.6806995451, 0.1073969566],
  [0.0883024619, 0.2817188376, 0.6299787005],
];
const TO_LAB: Triple[] = [
  [0.2104542553, 0.793617785, -0.0040720468],
  [1.9779984951, -2.428592205, 0.4505937099],
  [0.0259040371, 0.7827717662, -0.808675766],
];
const FROM_LAB: Triple[] = [
  [1, 0.3963377774, 0.2158037573],
  [1, -0.1055613458, -0.0638541728],
  [1, -0.0894841775, -1.291485548],
];
const FROM_CONES: Triple[] = [
  [4.0767416621, -3.3077115913, 0.2309699292],
  [-1.2684380046, 2.6097574011, -0.3413193965],
  [-0.0041960863, -0.7034186147, 1.707614701],
];

/**
 * The colour of the same hue that can be read in the other mode: lighter and less strong in the dark, and the other way
 * round. A text that is no colour stays as it is.
 */
export function deriveForMode(colour: string, from: string, to: string): string {
  const known = from === to ? undefined : readColour(colour);
  if (!known) return colour;
  const { r, g, b, a }: Rgb = known;
  const cones = times(TO_CONES, [toLinear(r), toLinear(g), toLinear(b)]);
  const [light, greenRed, blueYellow] = times(TO_LAB, cones.map(Math.cbrt) as Triple);
  const isDark = to === 'dark';
  const next = isDark ? Math.min(1, light * 1.25 + 0.1) : Math.max(0, (light - 0.1) / 1.25);
  const strength = isDark ? 0.9 : 1 / 0.9;
  const answers = times(FROM_LAB, [next, greenRed * strength, blueYellow * strength]);
  const channels = times(FROM_CONES, answers.map((answer) => answer ** 3) as Triple).map(toChannel);
  return `rgba(${[...channels, a].join(', ')})`;
}
