/*
 * Shows a rating as a row of signs, with the number beside it if `showText` is set. For display
 * the value becomes a line of stars followed by the number in a fixed text.
 */
import { HeartFilled, LikeFilled, SmileFilled, StarFilled, ThunderboltFilled } from '@ant-design/icons';
import { Rate } from 'antd';
import { useFormText } from '../context';
import { plainDisplay } from '../displayValue';
import { registerWidget, type WidgetProps } from '../registry';
import { controlProps } from './controlProps';
import { fixedText } from './fixedTexts';

const SYMBOLS: Readonly<Record<string, typeof StarFilled>> = {
  star: StarFilled,
  heart: HeartFilled,
  like: LikeFilled,
  smile: SmileFilled,
  lightning: ThunderboltFilled,
};

/**
 * Limits the signs in the widget and in the display, so that a huge `count` or value can't draw as
 * many.
 */
const MOST_SIGNS = 100;

interface RateProps extends WidgetProps<number> {
  count?: unknown;
  /** One of the symbols above, or a letter of the author's. */
  character?: string;
  showText?: boolean;
}

/**
 * A `count` that is missing, 0 or no number gives 5 signs.
 */
function RateWidget({ count, value, character = 'star', showText, readOnly, disabled, ...props }: RateProps) {
  const t = useFormText();
  // `hasOwn` keeps a text such as 'toString' from finding an inherited member.
  const Sign = Object.hasOwn(SYMBOLS, character) ? SYMBOLS[character] : undefined;
  return (
    <span>
      <Rate
        {...controlProps('rate', props)}
        count={Math.min(Number(count) || 5, MOST_SIGNS)}
        value={Number(value) || 0}
        character={Sign ? <Sign /> : character}
        disabled={disabled || readOnly}
      />
      {showText && value ? (
        <span className="ant-rate-text">{t('print_rate_suffix').replace('{value}', String(value))}</span>
      ) : null}
    </span>
  );
}

registerWidget({
  widget: 'rate',
  component: RateWidget,
  display: (value, _field, { locale }) => {
    // 3.6 gives four stars, though the text still says 3.6. What is no number gives none, and so
    // does -2, as `repeat` would throw on it.
    const stars = '★'.repeat(Math.min(MOST_SIGNS, Math.max(0, Math.round(Number(value)) || 0)));
    return plainDisplay(stars + fixedText('print_rate_suffix', locale).replace('{value}', String(value)));
  },
});
