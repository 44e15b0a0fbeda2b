/*
 * Shows how a sheet is kept current and lists its past updates. updateSettings turns the sheet
 * into form values, and updateRequest turns form values back into the change that is sent. Only
 * sheets made by SQL or from a workbook have settings to show and edit; the list of records
 * appears for the other types too. A workbook sheet can also take a new file here, after which the
 * records are loaded again and the owner is told through onNewRows.
 */
import { EditOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { SHEET } from '../../../contracts/data';
import type { Say } from '../../../locales/texts';
import { getColmunById, getUpdateRecords, type UpdateRecord, updateDataAssetTable } from '../../../services/datasheet';
import { listText } from '../../../shell/core/translations';
import { FieldSelect } from '../../../shell/ui/data/FieldSelect';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { StatusDot } from '../../../shell/ui/list/StatusTag';
import { useLocalTableData } from '../../../shell/ui/list/useLocalTableData';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { ScheduleFields } from '../../../shell/ui/schedule/ScheduleFields';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import { DetailList } from '../../parts/DetailList';
import { useTaskLogStatusDict, useTaskTypeDict } from '../../parts/taskStatus';
import { forgetAnswers } from '../preview/previewCache';
import type { SheetPanelProps } from './DataFields';
import { NewWorkbook } from './NewWorkbook';
import { needsKey, STRATEGIES, type UpdateSettings, updateModeText, updateRequest, updateSettings } from './update';
import { columnsIn } from './useColumnEdits';
import './detail.css';

/**
 * onNewRows is called after a new workbook has been taken in; a mere change of settings goes
 * through onSaved.
 */
interface DataUpdateProps extends SheetPanelProps {
  onNewRows(): void;
}

/** How a sheet stays current, and when that has happened. */
export function DataUpdate({ sheet, canEdit, onSaved, onNewRows }: DataUpdateProps) {
  const { t } = useTranslation(['pages/dataAsset', 'common']);
  const message = useMessage();
  const settings = useMemo(() => updateSettings(sheet), [sheet]);
  const editor = useBasicModal({
    async onOk(chosen: UpdateSettings) {
      // The form's values are laid over the current settings, so a field the form did not return
      // keeps its setting.
      const change = updateRequest(sheet.type, { ...settings, ...chosen });
      // The old, the chosen and the stored settings all pass through updateRequest with the same
      // sheet type. They therefore have the same shape and can be compared as the single part
      // named change.
      const saved = await saveChanges({
        record: `update of sheet ${sheet.id}`,
        known: { change: updateRequest(sheet.type, settings) },
        value: { change },
        read: () => getColmunById(sheet.id),
        partsOf: (latest) => ({ change: updateRequest(sheet.type, updateSettings(latest)) }),
        // The argument of write is not needed: there is just one part, so what is to be written is
        // the whole change.
        write: () => updateDataAssetTable({ id: sheet.id, params: change }),
        nameOf: { change: t('update.mode') },
      });
      if (!saved) return false;
      // Kept answers are dropped before onSaved, so that whatever renders because of the new
      // settings does not meet the old ones.
      forgetAnswers(sheet.id);
      onSaved(change);
      message.success(t('gengxinchenggong'));
      return true;
    },
  });
  const hasChoice = sheet.type === SHEET.sql || sheet.type === SHEET.workbook;
  // Keys are held by original name (o_name), but users know the shown name. A key whose column is
  // no longer in the sheet is listed under its original name.
  const names = new Map(columnsIn(sheet).map(({ o_name, name }) => [o_name, name]));
  const records = useLocalTableData(() => getUpdateRecords(sheet.id), { subject: sheet.id, pageSize: 10 });
  const { dataSource, loading, hasFailed, refresh, pagination, handlePageChange } = records.dataLayer;
  const keyText = listText(settings.key.map((name) => names.get(name) ?? name));
  // The text from updateModeText comes first; when it is empty, the plain name of the mode stands
  // in. The key line appears just for workbook strategies that need a key.
  return (
    <div className="yqt-sheet-panel">
      {hasChoice && (
        <div className="yqt-sheet-update">
          <DetailList
            items={[
              {
                key: 'mode',
                label: t('update.mode'),
                value: updateModeText(sheet, t) || t(`update.modes.${settings.mode}`),
              },
              ...(settings.mode === 'excel' && needsKey(settings.strategy)
                ? [{ key: 'key', label: t('update.key'), value: keyText }]
                : []),
            ]}
          />
          {canEdit && (
            <Button icon={<EditOutlined />} onClick={editor.show}>
              {t('update.change')}
            </Button>
          )}
          {canEdit && settings.mode === 'excel' && (
            <NewWorkbook
              sheet={sheet}
              onUpdated={() => {
                // Nothing waits for the records here, so the owner hears of the new rows while
                // they are still loading.
                void refresh();
                onNewRows();
              }}
            />
          )}
        </div>
      )}
      <h3>{t('update.records')}</h3>
      <DynamicTable<UpdateRecord>
        columns={useRecordColumns()}
        dataSource={dataSource}
        loading={loading}
        onRetry={hasFailed ? refresh : undefined}
        pagination={{ ...pagination, onChange: handlePageChange }}
      />
      <FormModal<UpdateSettings>
        title={t('update.change')}
        fields={useMemo(() => updateFields(sheet, t), [sheet, t])}
        formData={settings}
        {...editor.modalProps}
      />
    </div>
  );
}

/**
 * Gives a workbook sheet the fields strategy and key, and any other sheet mode and schedule. The
 * component offers the form just for SQL and workbook sheets, so the second form is the one for
 * SQL.
 */
function updateFields(
  sheet: SheetPanelProps['sheet'],
  t: Say<['pages/dataAsset', 'common']>,
): SettingsField<UpdateSettings>[] {
  if (sheet.type === SHEET.workbook) {
    // A strategy is stored as its index in STRATEGIES, here and in the options below. Reordering
    // that list would change the meaning of stored settings. This keeps the indexes that need a
    // key, and the key field shows for those alone.
    const keyed = STRATEGIES.flatMap((_one, strategy) => (needsKey(strategy) ? [strategy] : []));
    return [
      {
        name: 'strategy',
        label: t('update.strategy'),
        type: 'select',
        options: STRATEGIES.map(({ text }, value) => ({ value, label: t(text) })),
      },
      {
        name: 'key',
        label: t('update.key'),
        type: 'custom',
        rules: [{ required: true, type: 'array', message: t('update.keyRequired') }],
        dependency: { condition: { field: 'strategy', operator: 'in', value: keyed } },
        // Keys are stored as one text, joined by commas.
        customRender: () => (
          <FieldSelect mode="multiple" fields={columnsIn(sheet).filter(({ o_name }) => !o_name.includes(','))} />
        ),
      },
    ];
  }
  // Only a schedule of kind 0 with an empty list of times is refused. Another kind passes, and so
  // does a schedule not yet set, for which the optional chaining gives undefined.
  const timesGiven = {
    validator: (_rule: unknown, schedule?: UpdateSettings['schedule']) =>
      schedule?.kind === 0 && !schedule.times.length
        ? Promise.reject(new Error(t('update.timeRequired')))
        : Promise.resolve(),
  };
  return [
    {
      name: 'mode',
      label: t('update.mode'),
      type: 'radio',
      options: (['direct', 'extract'] as const).map((value) => ({ value, label: t(`update.modes.${value}`) })),
    },
    {
      name: 'schedule',
      label: t('update.schedule'),
      type: 'custom',
      rules: [timesGiven],
      dependency: { condition: { field: 'mode', value: 'extract' } },
      customRender: () => <ScheduleFields kinds={[1, 0]} />,
    },
  ];
}

/**
 * Maps a record's status to the look of its dot. The keys are texts because the lookup uses
 * String(status): -1 becomes '-1' and gives 'error'. A status not listed here has no type.
 */
const RESULTS: Record<string, string> = { '-1': 'error', '0': 'success', '1': 'running', '2': 'idle' };

/**
 * Builds the columns of the record list. The status and trigger texts come from dictionaries held
 * by hooks, which is why this is a hook too.
 */
function useRecordColumns(): DynamicColumn<UpdateRecord>[] {
  const { t } = useTranslation('pages/dataAsset');
  const states = useTaskLogStatusDict();
  const triggers = useTaskTypeDict();
  // The columns are rebuilt when the language function or one of the dictionaries changes, so
  // their texts follow.
  return useMemo(
    () => [
      {
        key: 'start_time',
        title: t('update.time'),
        dataIndex: 'start_time',
        width: 150,
        render: (time) => formatTime(time as string),
      },
      {
        key: 'status',
        title: t('update.result'),
        dataIndex: 'status',
        width: 100,
        // Dot and text are looked up separately with the same key, so a new status needs an entry
        // in both places.
        render: (status) => <StatusDot type={RESULTS[String(status)]}>{states[String(status)]}</StatusDot>,
      },
      {
        key: 'type',
        title: t('update.trigger'),
        dataIndex: 'type',
        width: 100,
        render: (type) => triggers[String(type)],
      },
      { key: 'rows', title: t('update.rows'), dataIndex: 'rows', width: 110 },
      { key: 'message', title: t('update.message'), dataIndex: 'message', width: 280 },
    ],
    [t, states, triggers],
  );
}
