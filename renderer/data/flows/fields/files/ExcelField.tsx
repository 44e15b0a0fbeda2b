/*
 * Lets the user upload a workbook and choose the worksheet, row and column at which a table
 * begins. ExcelField shows a summary and opens a dialog on a draft, which reaches onChange only on
 * confirmation. Inside, ExcelEditor sends the file to the server through UploadButton and also
 * reads the same file locally, to offer its worksheets and a preview. The draft belongs to
 * ExcelField; the editor itself holds only the picked file and the worksheets read from it.
 */
import { EditOutlined } from '@ant-design/icons';
import { Button, Input, Spin } from 'antd';
import { type ReactNode, useEffect, useId, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { recordOf } from '../../../../kernel/records';
import { readWorksheets, type WorksheetStart } from '../../../../platform/workbook';
import { BasicModal } from '../../../../shell/ui/dialog/BasicModal';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { NumberInput } from '../../../../shell/ui/form/NumberInput';
import type { FieldProps } from '../../form/types';
import { ChoiceSelect } from '../choice/ChoiceSelect';
import { UploadButton } from './FileField';

/** A workbook, and where in it the header of a table begins. */
interface ExcelValue {
  filename: string;
  /** The address of the uploaded file. */
  file: string;
  sheet: string;
  /**
   * Row and column are kept as texts and count from 1.
   */
  start_row: string;
  start_col: string;
}

/**
 * Only null and undefined take the usual text. A stored "" stays "", so a cleared row number isn't
 * turned back into "1" here.
 */
const textOf = (value: unknown, usual = '') => String(value ?? usual);

function readExcel(value: unknown): ExcelValue {
  const { filename, file, sheet, start_row, start_col } = recordOf(value);
  return {
    filename: textOf(filename),
    file: textOf(file),
    sheet: textOf(sheet),
    start_row: textOf(start_row, '1'),
    start_col: textOf(start_col, '1'),
  };
}

export function ExcelField({ value, onChange, disabled }: FieldProps) {
  const { t } = useTranslation('pages/flowForm');
  const stored = useMemo(() => readExcel(value), [value]);
  // Undefined means that the dialog is closed; cancelling drops the draft and leaves the stored
  // value alone.
  const [draft, setDraft] = useState<ExcelValue>();
  return (
    <div className="yqt-flow-summary">
      {stored.file ? (
        <span>{[stored.filename, stored.sheet].filter(Boolean).join(' · ')}</span>
      ) : (
        <span className="yqt-flow-nothing">{t('noFile')}</span>
      )}
      <Button size="small" icon={<EditOutlined />} disabled={disabled} onClick={() => setDraft(stored)}>
        {t('edit')}
      </Button>
      <BasicModal
        open={draft !== undefined}
        title={t('excel.title')}
        width={720}
        onCancel={() => setDraft(undefined)}
        onOk={() => {
          // Without an uploaded file the whole value becomes "", even if a name or a row was
          // entered.
          onChange(draft?.file ? draft : '');
          setDraft(undefined);
        }}
      >
        {draft && <ExcelEditor excel={draft} onChange={setDraft} />}
      </BasicModal>
    </div>
  );
}

function ExcelEditor({ excel, onChange }: { excel: ExcelValue; onChange(excel: ExcelValue): void }) {
  const { t } = useTranslation('pages/flowForm');
  const message = useMessage();
  const [file, setFile] = useState<File>();
  // Undefined until a file has been read; an empty list after a failed reading.
  const [sheets, setSheets] = useState<WorksheetStart[]>();
  // Merges into the draft of this render, so parts that change together must go into one call. Of
  // two calls in a row, the second would undo the first.
  const change = (next: Partial<ExcelValue>) => onChange({ ...excel, ...next });

  // Runs for each newly picked file. The cleanup aborts the reading when another file follows or
  // the editor goes away, and the checks of the signal keep a late result from replacing newer
  // worksheets.
  useEffect(() => {
    if (!file) return;
    const task = new AbortController();
    // Drops the former file's worksheets at once, which also turns the spinner on.
    setSheets(undefined);
    readWorksheets(file, task.signal)
      .then((found) => !task.signal.aborted && setSheets(found))
      .catch(() => {
        // A reading that was given up is no failure to report.
        if (task.signal.aborted) return;
        // The empty list ends the loading state, which lasts as long as sheets is undefined.
        setSheets([]);
        message.error(t('excel.unread'));
      });
    return () => task.abort();
  }, [file]);

  // Of a stored workbook only the chosen worksheet is known here.
  const names = sheets?.map(({ name }) => name) ?? (file || !excel.sheet ? [] : [excel.sheet]);
  // Found only among worksheets read here, so a stored workbook has no preview until a file is
  // picked again.
  const shown = sheets?.find(({ name }) => name === excel.sheet);
  const isReading = Boolean(file) && !sheets;
  return (
    <div className="yqt-excel">
      <Row label={t('excel.file')}>
        <Input
          value={excel.filename}
          aria-label={t('excel.file')}
          onChange={({ target }) => change({ filename: target.value })}
        />
        <UploadButton
          accept=".xlsx, .xls"
          onUpload={(chosen, url) => {
            // Reached only after a successful upload. The worksheet is cleared because its name
            // belonged to the former workbook; the chosen row and column stay.
            setFile(chosen);
            change({ filename: chosen.name, file: url, sheet: '' });
          }}
        />
      </Row>
      <Row label={t('excel.sheet')}>
        <ChoiceSelect
          value={excel.sheet}
          onChange={(sheet) => change({ sheet: String(sheet) })}
          options={names.map((name) => ({ value: name, label: name }))}
          isLoading={isReading}
          label={t('excel.sheet')}
        />
      </Row>
      <Row label={t('excel.row')}>
        <NumberInput
          min={1}
          precision={0}
          style={{ width: '100%' }}
          value={Number(excel.start_row) || null}
          aria-label={t('excel.row')}
          onChange={(next) => change({ start_row: String(next ?? '') })}
        />
      </Row>
      <Row label={t('excel.column')}>
        <NumberInput
          min={1}
          precision={0}
          style={{ width: '100%' }}
          value={Number(excel.start_col) || null}
          aria-label={t('excel.column')}
          onChange={(next) => change({ start_col: String(next ?? '') })}
        />
      </Row>
      <Spin spinning={isReading}>{shown && <Preview sheet={shown} excel={excel} />}</Spin>
    </div>
  );
}

/**
 * Names the group by its visible label; useId keeps the ids apart when several rows are on the
 * page.
 */
function Row({ label, children }: { label: string; children: ReactNode }) {
  const id = useId();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like other boxes
    <div className="yqt-excel-row" role="group" aria-labelledby={id}>
      <span id={id}>{label}</span>
      {children}
    </div>
  );
}

/**
 * Includes the header, so at most 7 rows follow it.
 */
const MOST_ROWS = 8;

/** The table as it begins at the chosen row and column. */
function Preview({ sheet, excel }: { sheet: WorksheetStart; excel: ExcelValue }) {
  // Turns the number counted from 1 into an index: "3" gives 2. An empty text, "0" or a negative
  // number gives 0, the first row.
  const first = Math.max(1, Number(excel.start_row) || 1) - 1;
  const left = Math.max(1, Number(excel.start_col) || 1) - 1;
  // With row "3" and column "2", this takes the rows at index 2 to 9, each from its second cell
  // on. A start beyond the data leaves the header empty. The body follows the header's width, so
  // longer rows are cut and shorter ones get empty cells.
  const [header = [], ...rows] = sheet.rows.slice(first, first + MOST_ROWS).map((row) => row.slice(left));
  return (
    <div className="yqt-excel-preview">
      <table className="yqt-flow-table">
        <thead>
          <tr>
            {header.map((title, place) => (
              <th key={place}>{title}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row, place) => (
            <tr key={place}>
              {header.map((_, column) => (
                <td key={column}>{row[column]}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
