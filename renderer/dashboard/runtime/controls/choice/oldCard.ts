/*
 * Recognizes the card style that stored drop-downs may still carry and replaces it with a plain
 * frame. A style counts as the card if one of its marks matches, and then every property is judged
 * by itself, so that the author's own values survive. The given record is changed in place and
 * returned. Afterwards no mark is left, so a second pass changes nothing.
 */
import { backgroundText, isRounded } from '../../../../charts/core/frame/cssValues';
import { resolveColor } from '../../../../charts/core/theme/resolveColor';
import type { ContainerSettings, WidgetRecord } from '../../../../contracts/widget';

/** Once every drop-down stood on a card of its own, which looked so. */
const CARD_BACKGROUND = 'linear-gradient(180deg, rgba(255,255,255,0.96) 0%, rgba(245,248,252,0.92) 100%)';
const CARD_BORDERS: readonly unknown[] = ['rgba(215, 223, 235, 0.96)', '#eee'];
const CARD_SHADOW = '0 8px 24px rgba(15, 23, 42, 0.06)';

type FrameStyle = NonNullable<ContainerSettings['style']>;

/**
 * One mark is enough, and it must match to the letter: a shadow written with other spaces isn't
 * recognized.
 */
const isCard = ({ background, borderColor, boxShadow }: FrameStyle): boolean =>
  background === CARD_BACKGROUND || CARD_BORDERS.includes(borderColor) || boxShadow === CARD_SHADOW;

/**
 * Spaces and case are removed first, so 'rgba(0, 0, 0, 0)' matches too. A colour that can't be
 * resolved counts as transparent.
 */
const isTransparent = (colour: unknown): boolean =>
  ['', 'transparent', '#00000000', 'rgba(0,0,0,0)'].includes(
    (resolveColor(colour) ?? '').replace(/\s/g, '').toLowerCase(),
  );

/** Takes the old card from a drop-down. What an author has chosen for it stays. */
export function withoutOldCard(record: WidgetRecord): WidgetRecord {
  const { style, title } = record.container ?? {};
  if (!style || !isCard(style)) return record;
  const { padding, background, backgroundColor, borderRadius, borderWidth, borderStyle, borderColor, boxShadow } =
    style;
  // The card's gradient is never the author's ground. A backgroundColor stored beside it is still
  // kept below.
  const hasGround =
    background !== CARD_BACKGROUND && (backgroundText(background) !== '' || !isTransparent(backgroundColor));
  // A border in one of the card's colours goes, whatever its width: '#eee' ends as 0px and
  // transparent.
  const hasBorder = isRounded(String(borderWidth ?? '')) && !CARD_BORDERS.includes(borderColor);
  // The title's own settings are spread after the defaults and win over them.
  record.container = {
    ...record.container,
    title: { show: true, labelPosition: 'left', ...title },
    style: {
      ...style,
      padding: !padding || padding === '4px 8px' ? '0' : padding,
      ...(!hasGround && { background: '', backgroundColor: backgroundColor || 'transparent' }),
      borderRadius: borderRadius === '12px' ? '0px' : borderRadius || '0px',
      borderWidth: hasBorder ? borderWidth : '0px',
      borderStyle: borderStyle || 'solid',
      borderColor: CARD_BORDERS.includes(borderColor) ? 'transparent' : borderColor || 'transparent',
      boxShadow: boxShadow === CARD_SHADOW ? 'none' : boxShadow || 'none',
    },
  };
  return record;
}
