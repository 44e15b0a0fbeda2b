/*
 * Turns a text record of the old shape into separate content, text style, layout and background
 * records. A record of the present shape comes back as the same object, and a converted one has
 * `content`, so a second call changes nothing.
 */
import { isRecord, omitKeys, type PlainRecord, recordOf } from '../../../kernel/records';

/** An older text widget kept all its settings in one record, with flags for its font. */
export function migrateLabelConfig(chartConfig: PlainRecord): PlainRecord {
  const old = chartConfig.textStyle;
  // A `textStyle` alone proves nothing, since the present shape has one too; one of the old keys
  // must be in it.
  if (chartConfig.content || !isRecord(old) || !['txt', 'linkText', 'display'].some((key) => key in old)) {
    return chartConfig;
  }
  const font = recordOf(old.txtStyle);
  const flags = Array.isArray(old.fontStyle) ? old.fontStyle : [];
  // With both flags set, the decoration becomes "underline line-through".
  const lines = ['underline', 'line-through'].filter((line) => flags.includes(line));
  // A number such as 16 becomes "16px"; a string passes unchanged.
  const { fontSize = '20px' } = font;
  return {
    ...omitKeys(chartConfig, ['textStyle']),
    content: { text: old.txt ?? '', link: old.linkText ?? '' },
    textStyle: {
      fontFamily: font.fontFamily ?? 'sans-serif',
      fontSize: typeof fontSize === 'number' ? `${fontSize}px` : fontSize,
      fontWeight: flags.includes('bold') ? 'bold' : (font.fontWeight ?? 'normal'),
      fontStyle: flags.includes('italic') ? 'italic' : (font.fontStyle ?? 'normal'),
      textDecoration: lines.length > 0 ? lines.join(' ') : (font.textDecoration ?? 'none'),
      color: font.color ?? old.color ?? '#000000',
    },
    layout: {
      display: old.display ?? 'flex',
      justifyContent: old.justifyContent ?? 'center',
      alignItems: old.alignItems ?? 'center',
    },
    background: { backgroundColor: old.backgroundColor ?? 'transparent', background: gradientOf(old) },
  };
}

const gradientOf = ({ bgGradient, deg, startColor = '#009dff', endColor = '#0befef' }: PlainRecord): string =>
  bgGradient ? `linear-gradient(${deg === 'right' ? 'to right' : '45deg'}, ${startColor}, ${endColor})` : '';
