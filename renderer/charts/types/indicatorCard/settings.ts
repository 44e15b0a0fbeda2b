import { mergeRecords } from '../../../kernel/records';

/** An icon: a character of the icon font, or a picture. */
type IconKind = 'none' | 'ICON' | 'IMAGE';

export const icon = (use: IconKind = 'none') => ({ use, data: 'fa-line-chart', address: '', color: '', fontSize: '' });

/** What a new card has. Records whose names end in "Style" hold CSS, one for each element. */
const cardSettings = () => ({
  layout: { align: 'flex-start' },
  mainIcon: { use: false, icon: { ...icon('ICON'), type: undefined as IconKind | undefined } },
  mainIconStyle: { layer: {}, box: {}, icon: {}, img: { data: '' } },
  mainText: { use: true, val: '', textStyle: {}, icon: icon(), img: { data: '' } },
  mainTextStyle: { box: {}, iconBox: {}, icon: {}, img: {}, text: {} },
  mainVal: { use: true, prefix: '', suffix: '', textStyle: {}, icon: icon() },
  mainValStyle: { box: {}, val: {}, decimals: {}, prefix: {}, suffix: {} },
  subVal: { use: true, prefix: '', suffix: '', val: { showPosition: 'onlyOne' }, textStyle: {}, icon: icon() },
  subValStyle: { box: {}, prefix: {}, suffix: {} },
});

export type CardSettings = ReturnType<typeof cardSettings>;
export type Icon = ReturnType<typeof icon>;

/** The settings of a card. Older ones keep some of an icon in other places. */
export function readSettings(chartConfig: unknown): CardSettings {
  const settings = mergeRecords(cardSettings(), chartConfig);
  const { mainIcon, mainIconStyle, mainText } = settings;
  mainIcon.icon.use = mainIcon.icon.type ?? mainIcon.icon.use;
  mainIcon.icon.address ||= mainIconStyle.img.data;
  mainText.icon.address ||= mainText.img.data;
  return settings;
}

/** A value as it stands on the card. */
export interface CardValue {
  prefix: string;
  /** The integer part; a node where a rule of the author styles the value. */
  val: string | Node;
  /** With the point before them. */
  decimals: string;
  unit: string;
  suffix: string;
}

const NUMBER = /^(?<prefix>[^\d-]*)(?<val>-?\d[\d,]*)(?<decimals>\.\d+)?(?<unit>\D*)$/u;

/** The parts of a formatted value: "¥-1,234.5万" has a prefix, an integer part, decimals and a unit. */
export function partsOf(text: string): Omit<CardValue, 'suffix'> {
  const { prefix = '', val = text, decimals = '', unit = '' } = NUMBER.exec(text)?.groups ?? {};
  return { prefix, val, decimals, unit };
}
