import { CheckOutlined } from '@ant-design/icons';
import { useTranslation } from 'react-i18next';
import { useTheme } from '../../core/theme';

const SWATCHES = [
  { skin: 'default', colour: '#1677ff', label: 'lanse' },
  { skin: 'orange', colour: '#ff8400', label: 'chengse' },
  { skin: 'red', colour: '#ff4000', label: 'hongse' },
  { skin: 'yellow', colour: '#ffd013', label: 'huangse' },
  { skin: 'green', colour: '#52c41a', label: 'lvse' },
  { skin: 'cyan', colour: '#12cfcf', label: 'qingse' },
  { skin: 'purple', colour: '#8034ea', label: 'zise' },
];

export function SkinChoice() {
  const { t } = useTranslation('pages/clientSettings');
  const { skin: current, switchSkin } = useTheme();
  return (
    <div className="yqt-skins">
      {SWATCHES.map(({ skin, colour, label }) => (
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
