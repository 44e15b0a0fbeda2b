import { type PlainRecord, recordOf } from '../../../kernel/records';
import type { StyleRecord } from '../../../widgets/base/styles';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeText } from '../shared/elementStyles';

/** The colour of a bar whose author chose none. */
export const PRIMARY = 'var(--lm-primary-color, #6489D2)';

/** What a new text progress bar has. Sizes are pixels, and margins beside a text letters of it. */
export const textProgressSettings = () => ({
  borderBoxStyle: { marginBottom: 10, marginLeft: 10, marginRight: 10, marginTop: 10 },
  imageStyle: {
    /** Whether there is an icon at all. */
    textIsShow: false,
    /** 1 a picture of the author's, 2 an icon, 3 a picture somewhere else. */
    imageType: 2,
    imageIcon: 'fa-address-book',
    imageIconColor: 'var(--lm-primary-color, #6489D2)',
    imageIconSize: '30px',
    imageUpload: '',
    imageUrl: '',
    imageBoxWeight: '30px',
    /** How a picture fills its box. */
    backgroundStyle: 1,
  },
  mainValue: { showMainValue: false, mainValueMargin: 1, progressMainValueStyle: themeText() },
  progressBarStyle: {
    /** Shows the share, not the value. */
    BarPercent: true,
    decimal: 2,
    valueMargin: 1,
    progressValueStyle: themeText(),
    progressBarHeight: '20',
    progressBarRadius: '20',
    progressBarColor: PRIMARY,
    progressBarGradient: { show: false, value: 'linear-gradient(0.0deg, #000000 0.0, #000000 100.0%)' },
    BarShadowX: '0px',
    BarShadowY: '0px',
    BarShadowBlur: '0px',
    BarShadowSpread: '0px',
    BarShadowColor: '#000000',
  },
  viceValue: { showViceValue: false, viceValueMargin: 1, progressViceValueStyle: themeText() },
});

export type TextProgressSettings = ReturnType<typeof textProgressSettings>;

/** A text style of the settings for an element; what follows the theme takes the colour around it. */
export function textLook(style: unknown): StyleRecord {
  const { color, ...font }: PlainRecord = recordOf(style);
  const look = { ...font, color: resolveColor(color) ?? undefined };
  return Object.fromEntries(
    Object.entries(look).filter(([, value]) => ['string', 'number'].includes(typeof value)),
  ) as StyleRecord;
}

/** Whether the author left the colour of a text to the theme. */
export const followsTheme = ({ color }: { color?: unknown }): boolean =>
  color === themeText().color || resolveColor(color) === null;
