/*
 * Describes the synchronisation form as a list of fields and leaves drawing it to `FormModal`.
 * Sheets and source fields come in from the caller as ready choices, while the fixed choices are
 * numbered here. The chosen method decides which of the two fields at the end applies.
 */
import { Button } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { FieldMappingTable } from './FieldMappingTable';

interface Choice {
  value: string;
  label: string;
}

interface SyncDialogProps {
  open: boolean;
  onCancel(): void;
  sheets: Choice[];
  /** The fields of the source. */
  sourceFields: Choice[];
}

/**
 * Radio and checkbox values are the numbers made by `numbered`, kept as texts; `strategy` is a
 * list because several may be ticked.
 */
interface Synchronisation {
  type: string;
  datasheet?: string;
  map?: unknown;
  scope: string;
  strategy: string[];
  tongbutype: string;
  tongbupinlue: string;
}

/**
 * Each '1' is the first option of its field: data table, users only, add, manual. The 60 minutes
 * matter once the method is automatic. Being outside the component, the object stays the same in
 * every render.
 */
const FIRST: Synchronisation = { type: '1', scope: '1', strategy: ['1'], tongbutype: '1', tongbupinlue: '60' };

/** How users are taken over from a data table or an outside application. There is no call yet that would store or run it. */
export function SyncDialog({ open, onCancel, sheets, sourceFields }: SyncDialogProps) {
  const { t } = useTranslation('pages/userManagement');
  const fields = useMemo<SettingsField<Synchronisation>[]>(() => {
    // The value is the place in the list, counted from 1: 'methodManual', 'methodAuto' become '1'
    // and '2'. Putting a name elsewhere than at the end therefore changes what the later values
    // mean.
    const numbered = (...names: string[]) =>
      names.map((name, place) => ({ value: String(place + 1), label: t(`sync.${name}`) }));
    // These two conditions rely on the order of the options of `tongbutype` below; swapping those
    // would show the button for automatic runs and the frequency for manual ones.
    const isManual = { condition: { field: 'tongbutype', value: '1' } };
    const isAutomatic = { condition: { field: 'tongbutype', value: '2' } };
    return [
      {
        name: 'type',
        label: t('sync.type'),
        type: 'radio',
        options: numbered('dataTable', 'dingTalkApp', 'wecomApp', 'feishuApp'),
      },
      { name: 'datasheet', label: t('sync.sourceDataTable'), type: 'select', options: sheets },
      {
        name: 'map',
        label: t('sync.fieldMapping'),
        type: 'custom',
        customRender: () => <FieldMappingTable options={sourceFields} />,
      },
      { name: 'scope', label: t('sync.scope'), type: 'radio', options: numbered('scopeUsersOnly', 'scopeAllUsers') },
      {
        name: 'strategy',
        label: t('sync.strategy'),
        type: 'checkbox',
        options: numbered('strategyAdd', 'strategyOverwrite', 'strategyDelete'),
      },
      { name: 'tongbutype', label: t('sync.method'), type: 'radio', options: numbered('methodManual', 'methodAuto') },
      {
        label: ' ',
        colon: false,
        type: 'custom',
        dependency: isManual,
        customRender: () => (
          <Button type="primary" ghost>
            {t('sync.manualSyncNow')}
          </Button>
        ),
      },
      {
        name: 'tongbupinlue',
        label: t('sync.frequency'),
        dependency: isAutomatic,
        componentWidth: 96,
        addonAfter: t('sync.minutes'),
        addonPlacement: 'outside',
      },
    ];
  }, [t, sheets, sourceFields]);
  return (
    <FormModal<Synchronisation>
      open={open}
      width={680}
      layout="horizontal"
      labelWidth={100}
      title={t('sync.title')}
      fields={fields}
      formData={FIRST}
      onOk={onCancel}
      onCancel={onCancel}
    />
  );
}
