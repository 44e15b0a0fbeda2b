/*
 * Draws a button with a coloured dot for each skin and marks the current one with a tick and an
 * outline. The choice is not held here: a click calls switchSkin, and the mark follows the skin
 * that useTheme returns.
 */
import { CheckOutlined } from '@ant-design/icons';
import { useTranslation } from 'react-i18next';
import type { TextIn } from '../../../locales/texts';
import { type Skin, useTheme } from '../../core/theme';

/**
 * The Record type demands an entry for every skin, and the order here is the order on the page.
 * Each label completes a translation key: 'lanse' is looked up as 'yanse.lanse'. The colours paint
 * only the dots and their outlines.
 */
const SWATCHES: Record<Skin, { colour: string; label: TextIn<'pages/clientSettings', 'yanse'> }> = {
  default: { colour: '#1677ff', label: 'lanse' },
  orange: { colour: '#ff8400', label: 'chengse' },
  red: { colour: '#ff4000', label: 'hongse' },
  yellow: { colour: '#ffd013', label: 'huangse' },
  green: { colour: '#52c41a', label: 'lvse' },
  cyan: { colour: '#12cfcf', label: 'qingse' },
  purple: { colour: '#8034ea', label: 'zise' },
};

export function SkinChoice() {
  const { t } = useTranslation('pages/clientSettings');
  const { skin: current, switchSkin } = useTheme();
  return (
    <div className="yqt-skins">
      {Object.entries(SWATCHES).map(([skin, { colour, label }]) => (
        <button
          key={skin}
          type="button"
          aria-pressed={skin === current}
          className="yqt-skin"
          onClick={() => switchSkin(skin)}
        >
          <span
            className="yqt-skin-dot"
            style={{ background: colour, outlineColor: skin === current ? colour : undefined }}
          >
            {skin === current && <CheckOutlined />}
          </span>
          {t(`yanse.${label}`)}
        </button>
      ))}
    </div>
  );
}
