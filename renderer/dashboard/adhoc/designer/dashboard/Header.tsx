import {
  AppstoreOutlined,
  BgColorsOutlined,
  DesktopOutlined,
  EyeOutlined,
  MobileOutlined,
  RedoOutlined,
  SettingOutlined,
  UndoOutlined,
} from '@ant-design/icons';
import { Button, Segmented, Switch, Tooltip } from 'antd';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { DashboardPageConfig, DeviceMode } from '../../../../contracts/workspace';
import { DashboardExportMenu } from '../../../../portal';
import type { DesignerPageProps } from '../pages';
import type { Board } from './Board';
import { LayersIcon } from './icons';

export type PanelKey = 'settings' | 'theme' | 'layers';

interface HeaderProps
  extends Pick<
    DesignerPageProps<'dashboard'>,
    'page' | 'componentPages' | 'dataSets' | 'canUndo' | 'canRedo' | 'onUndo' | 'onRedo'
  > {
  config: DashboardPageConfig;
  mode: DeviceMode;
  board: Board | undefined;
  panel: PanelKey | undefined;
  hasResources: boolean;
  onMode(mode: DeviceMode): void;
  onPanel(panel: PanelKey): void;
  onResources(): void;
  onLinkage(isOn: boolean): void;
  onPreview(): void;
}

/** The tools of the whole page. */
export function Header(props: HeaderProps) {
  const { page, componentPages, dataSets, canUndo, canRedo, onUndo, onRedo } = props;
  const { config, mode, board, panel, hasResources, onMode, onPanel, onResources, onLinkage, onPreview } = props;
  const { t } = useTranslation('pages/adHocDashboard');
  const opens = (key: PanelKey, icon: ReactNode) => (
    <Tool label={t(`panels.${key}`)} icon={icon} isOn={panel === key} disabled={!board} onClick={() => onPanel(key)} />
  );
  return (
    <div className="yqt-adhoc-board-header" role="toolbar" aria-label={page.name}>
      <div>
        <Tool label={t('resources')} icon={<AppstoreOutlined />} isOn={hasResources} onClick={onResources} />
        <Tool label={t('undo')} icon={<UndoOutlined />} disabled={!canUndo} onClick={onUndo} />
        <Tool label={t('redo')} icon={<RedoOutlined />} disabled={!canRedo} onClick={onRedo} />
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
        <Tooltip title={t('defaultLinkageHint')}>
          {/* biome-ignore lint/a11y/noLabelWithoutControl: the switch is in it */}
          <label>
            <Switch size="small" checked={config.defaultLinkageEnabled} disabled={!board} onChange={onLinkage} />
            {t('defaultLinkage')}
          </label>
        </Tooltip>
      </div>
      <div>
        {opens('settings', <SettingOutlined />)}
        {opens('theme', <BgColorsOutlined />)}
        {opens('layers', <LayersIcon />)}
        <Tool label={t('preview')} icon={<EyeOutlined />} onClick={onPreview} />
        <DashboardExportMenu {...{ dataSets, pages: componentPages, dashboard: board?.dashboard }} name={page.name} />
      </div>
    </div>
  );
}

interface ToolProps {
  label: string;
  icon: ReactNode;
  /** Whether what it opens is open. */
  isOn?: boolean;
  disabled?: boolean;
  onClick(): void;
}

export const Tool = ({ label, isOn, ...button }: ToolProps) => (
  <Tooltip title={label}>
    <Button
      type="text"
      size="small"
      aria-label={label}
      aria-pressed={isOn}
      className={isOn ? 'is-on' : undefined}
      {...button}
    />
  </Tooltip>
);
