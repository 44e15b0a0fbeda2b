/*
 * Draws the toolbar above the board: resources, device switch, default linkage, the three panels
 * and the export. It keeps no state; what is on or open comes in as props, and each click goes
 * back through a callback. What works on the board waits for it, while the resources and the
 * device can be switched before it stands.
 */
import {
  AppstoreOutlined,
  BgColorsOutlined,
  DesktopOutlined,
  MobileOutlined,
  SettingOutlined,
} from '@ant-design/icons';
import { Segmented, Switch } from 'antd';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { DashboardPageConfig, DeviceMode } from '../../../../contracts/workspace';
import { DashboardExportMenu } from '../../../../portal';
import { ToolButton } from '../../../../shell/ui/richText/tools';
import type { DesignerPageProps } from '../pages';
import type { Board } from './Board';
import { LayersIcon } from './icons';

/**
 * Each key is also the end of a translation key: `theme` gets its label from `panels.theme`.
 */
export type PanelKey = 'settings' | 'theme' | 'layers';

interface HeaderProps extends Pick<DesignerPageProps<'dashboard'>, 'page' | 'componentPages' | 'dataSets'> {
  /**
   * Only the default linkage is read from it here.
   */
  config: DashboardPageConfig;
  mode: DeviceMode;
  /**
   * `undefined` until the canvas stands. Until then the panel buttons and the linkage switch are
   * disabled, and the export menu gets no dashboard.
   */
  board: Board | undefined;
  panel: PanelKey | undefined;
  hasResources: boolean;
  onMode(mode: DeviceMode): void;
  /**
   * Also called for the panel that is already open; whether that closes it is for the caller to
   * decide.
   */
  onPanel(panel: PanelKey): void;
  onResources(): void;
  onLinkage(isOn: boolean): void;
}

/** The tools of the whole page. */
export function Header(props: HeaderProps) {
  const { page, componentPages, dataSets } = props;
  const { config, mode, board, panel, hasResources, onMode, onPanel, onResources, onLinkage } = props;
  const { t } = useTranslation('pages/adHocDashboard');
  // Makes the button of one panel, so that all three share the rule for being on and disabled.
  const opens = (key: PanelKey, icon: ReactNode) => (
    <ToolButton
      label={t(`panels.${key}`)}
      icon={icon}
      isOn={panel === key}
      disabled={!board}
      onClick={() => onPanel(key)}
    />
  );
  return (
    <div className="yqt-adhoc-board-header" role="toolbar" aria-label={page.name}>
      <div>
        <ToolButton label={t('resources')} icon={<AppstoreOutlined />} isOn={hasResources} onClick={onResources} />
      </div>
      <div>
        <Segmented<DeviceMode>
          size="small"
          value={mode}
          options={[
            { value: 'pc', label: t('devices.pc'), icon: <DesktopOutlined /> },
            { value: 'mobile', label: t('devices.mobile'), icon: <MobileOutlined /> },
          ]}
          onChange={onMode}
        />
        {/* biome-ignore lint/a11y/noLabelWithoutControl: the switch is in it */}
        <label title={t('defaultLinkageHint')}>
          <Switch size="small" checked={config.defaultLinkageEnabled} disabled={!board} onChange={onLinkage} />
          {t('defaultLinkage')}
        </label>
      </div>
      <div>
        {opens('settings', <SettingOutlined />)}
        {opens('theme', <BgColorsOutlined />)}
        {opens('layers', <LayersIcon />)}
        <DashboardExportMenu {...{ dataSets, pages: componentPages, dashboard: board?.dashboard }} name={page.name} />
      </div>
    </div>
  );
}
