/*
 * Builds the list of fonts to choose from, in which plain families are shown by their own name and
 * a few others by a translated one.
 */
import { chartshow } from '../../charts/core/base/chartshow';
import type { TextKey } from '../../charts/core/definition/Block';

/** Fonts whose names are translated. Older records hold the translation, which names no font in another language. */
const NAMED: readonly (readonly [family: string, textKey: TextKey])[] = [
  ['SimHei', 'heiti'],
  ['PangMenZhengDao', 'pangmenzhengdaobiaotiti'],
  ['YouSheBiaoTiHei', 'youshebiaotihei'],
];

const plain = (...families: string[]) => families.map((family) => ({ name: family, value: family }));

/**
 * Being a function, it looks the translations up at each call and not once on loading; the value
 * stays the same family in any language.
 */
export const fontFamilies = () => [
  ...plain('sans-serif', 'serif', 'monospace', 'Arial'),
  ...NAMED.map(([value, textKey]) => ({ name: chartshow.t(textKey), value, textKey })),
  ...plain(
    'FREEFATFONT-Regular',
    'FREEFATFONT-Slanted',
    'Hanson-Bold',
    'Morganite-Black',
    'Morganite-Thin',
    'NIKOLETA',
    'QanelasSoftDEMO-ExtraBold',
    'QanelasSoftDEMO-Medium',
    'RobotoSlab-ExtraBold',
    'RobotoSlab-ExtraLight',
  ),
];
