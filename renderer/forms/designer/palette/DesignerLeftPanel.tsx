/*
 * Puts the widgets and the form's outline in two tabs; the hidden one is unmounted, so branches
 * closed in the outline are open again on return.
 */
import { Tabs } from 'antd';
import { useTranslation } from 'react-i18next';
import { OutlineTree } from './OutlineTree';
import { WidgetPalette } from './WidgetPalette';
import './palette.css';

export function DesignerLeftPanel() {
  const { t } = useTranslation('pages/formDesigner');
  return (
    <Tabs
      className="sb-left-panel"
      destroyOnHidden
      items={[
        { key: 'widgets', label: t('element.components'), children: <WidgetPalette /> },
        { key: 'outline', label: t('element.outline'), children: <OutlineTree /> },
      ]}
    />
  );
}
