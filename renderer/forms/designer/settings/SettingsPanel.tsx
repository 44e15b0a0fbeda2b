import { Tabs } from 'antd';
import { useDeferredValue, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AdvancedReactionsEditor } from '../rules/AdvancedReactionsEditor';
import { useBuilderActions, useBuilderStore } from '../store';
import { FieldSettingsForm } from './FieldSettingsForm';
import { FormSettingsForm } from './FormSettingsForm';
import './settings.css';

/** What can be set about the selected field and about the form. */
export function SettingsPanel() {
  const { t } = useTranslation('pages/formDesigner');
  const hasField = useDeferredValue(useBuilderStore((state) => state.selectedPath !== null));
  const asked = useBuilderStore((state) => state.askedSetting);
  const { endTyping } = useBuilderActions();
  const [chosen, setChosen] = useState({ hadField: hasField, tab: hasField ? 'field' : 'form' });
  // Another field leaves the tab as it is; a first one, or none, opens its own.
  if (chosen.hadField !== hasField) setChosen({ hadField: hasField, tab: hasField ? 'field' : 'form' });
  else if (asked && chosen.tab !== 'field') setChosen({ hadField: hasField, tab: 'field' });
  const form = { key: 'form', label: t('setting.form_tab'), children: <FormSettingsForm /> };
  const field = [
    { key: 'field', label: t('setting.prop_tab'), children: <FieldSettingsForm /> },
    { key: 'linkage', label: t('setting.show_advanced'), children: <AdvancedReactionsEditor /> },
  ];
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: typing into the next setting is another step
    <div className="sb-setting-panel" onFocus={endTyping}>
      <Tabs
        destroyOnHidden
        activeKey={chosen.tab}
        items={hasField ? [...field, form] : [form]}
        onChange={(tab) => setChosen({ hadField: hasField, tab })}
      />
    </div>
  );
}
