/*
 * Draws a button with a tooltip that leads to the client settings by changing the address hash.
 */
import { SettingOutlined } from '@ant-design/icons';
import { Tooltip, type TooltipProps } from 'antd';
import { useTranslation } from 'react-i18next';
import './page.css';

interface PreferenceSettingsProps {
  className?: string;
  tooltipPlacement?: TooltipProps['placement'];
}

/** The way to the client's settings from any page. */
export function PreferenceSettings({ className = '', tooltipPlacement = 'left' }: PreferenceSettingsProps) {
  // One text serves as tooltip and as `aria-label`, since the button holds only an icon.
  const { t } = useTranslation('components/layout');
  const open = () => {
    // Changing only the hash keeps the document loaded, so the page's state in memory survives.
    window.location.hash = '#/client_settings';
  };
  return (
    <Tooltip
      title={t('kehuduanshezhi')}
      placement={tooltipPlacement}
      color="var(--ant-qn-color-bg-elevated)"
      styles={{ container: { color: 'var(--ant-qn-color-text-primary)' } }}
    >
      <button type="button" className={`yqt-tool ${className}`} aria-label={t('kehuduanshezhi')} onClick={open}>
        <SettingOutlined />
      </button>
    </Tooltip>
  );
}
