/*
 * Lets the user upload a workbook, say where its rows stand and how they are reshaped or filtered,
 * and manage its columns. The settings live in the form under excels and the columns under
 * columns; both are watched here and written back to the form. A new file, sheet or header line is
 * stored and then triggers a read, while the start column is stored as it is typed and read on
 * blur. The reshaping and filter settings are stored without a read. Sheet names and plain column
 * names are kept in local state.
 */
import { UploadOutlined } from '@ant-design/icons';
import { Button, Checkbox, Form, Input, Select, Upload } from 'antd';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { EtlColumn, EtlTaskRecord, WorkbookSource as Workbook } from '../../../../contracts/jobs';
import { previewExcel, uploadExcel } from '../../../../services/etlTask';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { NumberInput } from '../../../../shell/ui/form/NumberInput';
import { useSingleRuns } from '../../../../shell/ui/hooks/useSingleRun';
import { SourcePreviewTable } from '../../parts/SourcePreviewTable';
import { isExtended } from './columns';
import { RowFilter } from './RowFilter';
import type { Source } from './useSource';
import { WorkbookColumns } from './WorkbookColumns';
import { workbookRequest } from './workbook';

const NO_WORKBOOK: Workbook = {};
/**
 * One shared list, because the effect below depends on columns. A fresh [] on each render would
 * run the effect each time, and its state update would cause the next render without end.
 */
const NO_COLUMNS: EtlColumn[] = [];

/** The workbook of an import: where its rows stand, and which columns they have. */
export function WorkbookSource({ source: { preview, isReading, read } }: { source: Source }) {
  const { t } = useTranslation('pages/dataGovernance');
  const message = useMessage();
  const form = Form.useFormInstance<EtlTaskRecord>();
  const excels: Workbook = Form.useWatch('excels', { form, preserve: true }) ?? NO_WORKBOOK;
  const columns: EtlColumn[] = Form.useWatch('columns', { form, preserve: true }) ?? NO_COLUMNS;
  // Filled by an upload alone. For an import opened from a record it is empty, and the select then
  // offers just the stored sheet.
  const [sheets, setSheets] = useState<string[]>([]);
  const [uploads, uploadOnce] = useSingleRuns();

  // The columns as they stand in the workbook, also while others become rows.
  const [plainNames, setPlainNames] = useState<string[]>([]);
  useEffect(() => {
    // While columns become rows, the watched columns are no longer those of the workbook, so the
    // names noted before the switch are kept. Extended columns are left out, as they don't stand
    // in the workbook.
    if (excels.transposition) return;
    setPlainNames(columns.filter((column) => !isExtended(column)).map(({ o_name }) => o_name));
  }, [columns, excels.transposition]);
  async function readPlainNames(): Promise<void> {
    // The effect has usually noted the names already. They are missing when the import opens with
    // the transposition switched on, and then the workbook is asked.
    if (plainNames.length) return;
    try {
      // The transposition is switched off in a copy for this request, so the answer has the
      // original columns and the form's settings stay untouched.
      const { columns: found } = await previewExcel(
        workbookRequest({ excels: { ...excels, transposition: false } }, 1),
      );
      // An entry is either a bare name or an object with o_name; both become a string.
      setPlainNames(found.map((column) => (typeof column === 'string' ? column : String(column.o_name))));
    } catch {
      // what is chosen stays
    }
  }

  // Lays the part over the settings that the form holds now, not those last rendered. A missing
  // excels spreads as nothing, so the first change creates it.
  const change = (part: Partial<Workbook>) =>
    form.setFieldValue('excels', { ...(form.getFieldValue('excels') as Workbook | undefined), ...part });

  /** Another place in the workbook has other columns. */
  function changePlace(part: Partial<Workbook>): void {
    change(part);
    // Follows change because setFieldValue takes effect at once: the form already holds the new
    // place when the read begins.
    void read();
  }

  async function refresh(): Promise<void> {
    // An undefined result gets no success message.
    if ((await read()) !== undefined) message.success(t('dataGovernance.shuaxinziduan'));
  }

  // Runs from beforeUpload, which returns false so that antd doesn't send the file itself. An
  // empty answer and a thrown error each show their own message, and both leave the stored
  // settings as they were.
  async function upload(file: File): Promise<void> {
    try {
      const workbook = await uploadExcel(file);
      if (!workbook) return void message.error(t('dataGovernance.shangchuanshibai'));
      // Set before the place changes, so the select can offer every sheet of the new file.
      setSheets(workbook.sheets);
      message.success(t('dataGovernance.shangchuanchenggong'));
      changePlace({
        file_path: workbook.file,
        filename: workbook.filename,
        sheet_name: workbook.sheets[0] ?? '',
        header_line: 1,
        start_line: 'A',
      });
    } catch {
      message.error(t('dataGovernance.shangchuanchucuo'));
    }
  }

  // Columns already chosen stay among the options even if their names are not known: the names
  // ['a', 'b'] with the choice ['b', 'c'] give ['a', 'b', 'c'].
  const kept = [...new Set([...plainNames, ...(excels.cToR ?? [])])];
  // Uploaded sheets come first, then the stored sheet as a single choice, and otherwise an empty
  // list.
  const choices = sheets.length ? sheets : excels.sheet_name ? [excels.sheet_name] : [];
  // Reshaping and transposing exclude each other: switching one on writes false to the other,
  // while switching one off leaves the other alone. A header line that is cleared is ignored, so
  // the last one stays. The start column keeps letters only, so 'a1b' is stored as 'AB'.
  return (
    <div className="yqt-workbook-source">
      <div className="yqt-workbook-place">
        <Form.Item label={t('dataGovernance.excelwenjian')} required>
          <Upload
            accept=".xlsx,.xls,.csv"
            showUploadList={false}
            beforeUpload={(file) => {
              void uploadOnce('file', () => upload(file));
              return false;
            }}
          >
            <Button icon={<UploadOutlined />} loading={uploads.size > 0}>
              {excels.filename ?? t('dataGovernance.xuanzewenjian')}
            </Button>
          </Upload>
        </Form.Item>
        <Form.Item label={t('dataGovernance.gongzuobiao')} htmlFor="workbook_sheet">
          <Select
            id="workbook_sheet"
            value={excels.sheet_name || undefined}
            options={choices.map((value) => ({ value, label: value }))}
            onChange={(sheet_name) => changePlace({ sheet_name })}
          />
        </Form.Item>
        <Form.Item label={t('dataGovernance.biaotihang')} htmlFor="workbook_header">
          <NumberInput
            id="workbook_header"
            min={1}
            precision={0}
            value={excels.header_line ?? 1}
            onChange={(header_line) => header_line && changePlace({ header_line })}
          />
        </Form.Item>
        <Form.Item label={t('dataGovernance.qishilie')} htmlFor="workbook_start">
          <Input
            id="workbook_start"
            maxLength={3}
            value={excels.start_line ?? 'A'}
            onChange={({ target }) => change({ start_line: target.value.toUpperCase().replace(/[^A-Z]/g, '') })}
            onBlur={() => excels.filename && void read()}
          />
        </Form.Item>
      </div>
      <div className="yqt-workbook-shape">
        <Checkbox
          checked={Boolean(excels.reshape)}
          onChange={({ target }) =>
            change({ reshape: target.checked, ...(target.checked && { transposition: false }) })
          }
        >
          {t('dataGovernance.chongsu')}
        </Checkbox>
        <Checkbox
          checked={Boolean(excels.transposition)}
          onChange={({ target }) =>
            change({ transposition: target.checked, ...(target.checked && { reshape: false }) })
          }
        >
          {t('dataGovernance.liezhuanhang')}
        </Checkbox>
        {excels.transposition && (
          <Select
            mode="multiple"
            style={{ minWidth: 240 }}
            placeholder={t('dataGovernance.baoliulie')}
            aria-label={t('dataGovernance.baoliulie')}
            value={excels.cToR ?? []}
            options={kept.map((value) => ({ value, label: value }))}
            onOpenChange={(isOpen) => isOpen && void readPlainNames()}
            onChange={(cToR) => change({ cToR })}
          />
        )}
        <Checkbox
          checked={Boolean(excels.field_filter)}
          onChange={({ target }) => change({ field_filter: target.checked })}
        >
          {t('dataGovernance.hangguolv')}
        </Checkbox>
        {excels.field_filter && (
          <RowFilter
            columns={columns}
            value={excels.filter_config_data}
            onChange={(filter_config_data) => change({ filter_config_data })}
          />
        )}
      </div>
      <WorkbookColumns columns={columns} isReading={isReading} onRefresh={() => void refresh()} />
      {preview && (
        <div className="yqt-workbook-rows">
          <SourcePreviewTable preview={preview} />
        </div>
      )}
    </div>
  );
}
