/*
 * Asks for a workbook, one of its sheets and the values of the columns that are entered by hand,
 * then runs an import once with them. WorkbookInput uploads a file as soon as it is picked and
 * reports the result, which fills the choice of sheets. On OK the run is not started here: the
 * parent gets a function that starts it and decides when to call it.
 */
import { UploadOutlined } from '@ant-design/icons';
import { Button, Upload } from 'antd';
import { useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { EtlColumn, EtlTaskRecord } from '../../../contracts/jobs';
import { runExcel, type UploadedWorkbook, uploadExcel } from '../../../services/etlTask';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { ExtendedValue } from './source/ExtendedValue';

interface ManualUpdateExcelModalProps {
  /** The import that is run once with another workbook. */
  task?: EtlTaskRecord;
  onRun(task: EtlTaskRecord, run: () => Promise<unknown>): Promise<void>;
  onClose(): void;
}

/**
 * The prefix keeps columns apart from the fixed fields: a column called "sheet_name" becomes
 * "ext_sheet_name".
 */
type Form = { workbook?: UploadedWorkbook; sheet_name?: string } & Record<`ext_${string}`, unknown>;

const isEntered = ({ produce_type }: EtlColumn) => produce_type === 4;

export function ManualUpdateExcelModal({ task, onRun, onClose }: ManualUpdateExcelModalProps) {
  const { t } = useTranslation(['pages/dataGovernance', 'common']);
  const message = useMessage();
  const [sheets, setSheets] = useState<string[]>([]);
  const columns = useMemo(() => (task?.columns ?? []).filter(isEntered), [task]);

  const fields = useMemo(
    (): SettingsField<Form>[] => [
      {
        name: 'workbook',
        label: t('dataGovernance.excelwenjian'),
        type: 'custom',
        customRender: (_field, form) => (
          <WorkbookInput
            onChange={(workbook) => {
              // The workbook is undefined while an upload is under way and after a removal. Both
              // lines then empty the sheet choice, so no sheet of the former workbook stays
              // selected. Otherwise the first sheet is preselected.
              setSheets(workbook?.sheets ?? []);
              form.setFieldValue('sheet_name', workbook?.sheets[0]);
            }}
          />
        ),
      },
      {
        name: 'sheet_name',
        label: t('dataGovernance.gongzuobiao'),
        type: 'select',
        options: sheets.map((value) => ({ value, label: value })),
      },
      ...columns.map(
        (column): SettingsField<Form> => ({
          name: `ext_${column.o_name}`,
          label: column.name || column.o_name,
          type: 'custom',
          tooltip: column.setting?.promptBox,
          customRender: () => <ExtendedValue column={column} />,
        }),
      ),
    ],
    [t, sheets, columns],
  );
  const formData = useMemo(
    () => Object.fromEntries(columns.map(({ o_name, default_value }) => [`ext_${o_name}`, default_value])),
    [columns],
  );

  function close(): void {
    // The sheets are state of this component, not of the form, so they would still be there for
    // the next task if the parent keeps the component mounted.
    setSheets([]);
    onClose();
  }

  async function run({ workbook, sheet_name, ...entered }: Form): Promise<boolean> {
    // This also catches an upload that is still running, since WorkbookInput reports no workbook
    // until it is done.
    if (!workbook || !task) {
      message.warning(t('dataGovernance.qingshangchuanwenjian'));
      return false;
    }
    // An entered 0 or empty text is kept, as only a missing value falls back to the default: with
    // a default of 5, an entered 0 is sent as "0" and an untouched field as "5".
    const params = columns.map(({ o_name, default_value = '' }) => ({
      name: o_name,
      value: String(entered[`ext_${o_name}`] ?? default_value),
    }));
    // With no such columns, the length 0 is spread, which adds nothing, so params is left out of
    // the request. If onRun rejects, the dialog is not closed and the input stays.
    await onRun(task, () => runExcel(task.id, { file: workbook.file, sheet_name, ...(params.length && { params }) }));
    close();
    return true;
  }

  return (
    <FormModal<Form>
      open={task !== undefined}
      title={`${t('dataGovernance.shoudonggengxin')} · ${task?.name ?? ''}`}
      fields={fields}
      formData={formData}
      onOk={run}
      onCancel={close}
    />
  );
}

interface WorkbookInputProps {
  value?: UploadedWorkbook;
  onChange?(value?: UploadedWorkbook): void;
}

/** One workbook, uploaded as soon as it is picked. Another one takes its place. */
function WorkbookInput({ value, onChange }: WorkbookInputProps) {
  const { t } = useTranslation('pages/dataGovernance');
  const message = useMessage();
  const [uploading, setUploading] = useState<string>();
  // Counts picks and removals, so that an upload can tell whether it is still the latest. If A is
  // picked as 1 and B as 2, A finds 2 when it ends and drops its result. A ref is used because the
  // value must be current after the await.
  const turn = useRef(0);

  async function upload(file: File): Promise<void> {
    turn.current += 1;
    const own = turn.current;
    setUploading(file.name);
    // The former workbook is withdrawn at once, so it cannot be run while its successor is
    // uploading.
    onChange?.(undefined);
    let workbook: UploadedWorkbook | undefined;
    try {
      workbook = await uploadExcel(file);
      if (!workbook) message.error(t('dataGovernance.shangchuanshibai'));
    } catch {
      // the HTTP client has told the user
    }
    // Has to come before both calls below, or an older upload would clear the name of the newer
    // one and replace its workbook.
    if (own !== turn.current) return;
    setUploading(undefined);
    onChange?.(workbook);
  }

  const name = uploading ?? value?.filename;
  return (
    <Upload
      maxCount={1}
      accept=".xlsx,.xls,.csv"
      fileList={name ? [{ uid: name, name, status: uploading ? 'uploading' : 'done' }] : []}
      beforeUpload={(file) => {
        void upload(file);
        // Returning false keeps antd from sending the file itself; upload has already taken it
        // over.
        return false;
      }}
      onRemove={() => {
        // Makes an upload that is still running out of date, so it cannot bring the removed file
        // back.
        turn.current += 1;
        setUploading(undefined);
        onChange?.(undefined);
      }}
    >
      <Button icon={<UploadOutlined />}>{t('dataGovernance.xuanzewenjian')}</Button>
    </Upload>
  );
}
