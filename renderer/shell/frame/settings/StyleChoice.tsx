/*
 * Offers the light and the dark appearance as two cards and marks the one in force. Each preview
 * is painted from the palette of its own mode, while border, tick and text take their colours from
 * the current theme, so that the cards fit the page around them.
 */
import { CheckOutlined } from '@ant-design/icons';
import { theme as libraryTheme } from 'antd';
import { useTranslation } from 'react-i18next';
import { darkColors, lightColors, useTheme } from '../../core/theme';

/**
 * The palettes are fixed to their entries, so the dark card looks dark even while the light mode
 * is in force.
 */
const STYLES = [
  { dark: false, label: 'qianse', colours: lightColors },
  { dark: true, label: 'shense', colours: darkColors },
] as const;

export function StyleChoice() {
  const { t } = useTranslation('pages/clientSettings');
  const { isDark, toggleDarkMode } = useTheme();
  const { token } = libraryTheme.useToken();
  return (
    <div className="yqt-style-cards">
      {STYLES.map(({ dark, label, colours }) => (
        <StyleCard
          key={label}
          label={t(label)}
          active={dark === isDark}
          onClick={() => toggleDarkMode(!dark)}
          backgroundColor={colours.qnColorBgLayout}
          previewColor={colours.qnColorBgElevated}
          borderColor={token.colorBorder}
          activeColor={token.colorPrimary}
          textColor={token.colorText}
        />
      ))}
    </div>
  );
}

interface StyleCardProps {
  label: string;
  active: boolean;
  onClick(): void;
  /**
   * The outer area of the preview.
   */
  backgroundColor: string;
  /**
   * The block inside that area.
   */
  previewColor: string;
  /**
   * Used only while the card is not active.
   */
  borderColor: string;
  /**
   * For the border and the tick of the active card.
   */
  activeColor: string;
  textColor: string;
}

/**
 * The border differs in width as well as colour, 2px when active and 1px otherwise, so the choice
 * does not rest on colour alone; aria-pressed tells it to screen readers.
 */
function StyleCard({ label, active, onClick, backgroundColor, previewColor, ...colours }: StyleCardProps) {
  return (
    <button
      type="button"
      className="yqt-style-card"
      aria-pressed={active}
      style={{
        border: active ? `2px solid ${colours.activeColor}` : `1px solid ${colours.borderColor}`,
        color: colours.textColor,
      }}
      onClick={onClick}
    >
      <span className="yqt-style-preview" style={{ background: backgroundColor }}>
        <span style={{ background: previewColor }} />
      </span>
      <span className="yqt-style-label">
        {active && <CheckOutlined style={{ color: colours.activeColor }} />}
        {label}
      </span>
    </button>
  );
}
