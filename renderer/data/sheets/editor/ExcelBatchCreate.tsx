/*
 * Lets the user upload workbooks, choose worksheets from them and set the name, header rows,
 * columns and update strategy of each. The batch belongs to the parent: every edit is a function
 * from batch to batch, applied to a local ref at once and handed on through onChange, so that
 * handlers still see the newest state between renders. Choosing or opening a worksheet, or
 * changing its header rows, starts a preview with a request number, and the answer counts only
 * while the worksheet still holds that number.
 */
import { DeleteOutlined, FileExcelOutlined, InboxOutlined } from '@ant-design/icons';
import { Alert, Button, Checkbox, Input, Select, Upload } from 'antd';
import { useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DatasheetColumn } from '../../../contracts/data';
import { ofType } from '../../../kernel/sheetFields';
import { batchPreviewDataAssetExcel, getDataAssetTableData } from '../../../services/datasheet';
import { failureText } from '../../../shell/core/failures';
import { remarksText } from '../../../shell/core/translations';
import { FieldSelect } from '../../../shell/ui/data/FieldSelect';
import { fieldIcon } from '../../../shell/ui/data/icons';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { NumberInput } from '../../../shell/ui/form/NumberInput';
import { ChoiceMenu } from '../../../shell/ui/menu/ChoiceMenu';
import { RenameInput } from '../../../shell/ui/resource/RenameInput';
import { Setting } from '../../parts/Setting';
import { strangerRemarks } from '../detail/strangers';
import { needsKey, STRATEGIES } from '../detail/update';
import { RowsTable } from '../preview/RowsTable';
import { uploadWorkbook, type Workbook } from '../workbooks';
import {
  addWorkbooks,
  type Batch,
  beginPreviews,
  changeColumn,
  changeSheet,
  FIELD_TYPES,
  failPreview,
  keysOf,
  nextRequest,
  removeWorkbook,
  selectKeys,
  takePreview,
  takeResults,
  type Worksheet,
} from './batch';

interface ExcelBatchCreateProps {
  batch: Batch;
  /** Gets the change for the newest batch: answers come late. */
  onChange(change: (batch: Batch) => Batch): void;
}

/**
 * Both kinds of preview ask for this many rows of each worksheet.
 */
const PREVIEW_ROWS = 100;

/** Chooses worksheets of one or several workbooks, and says how each becomes a data sheet. */
export function ExcelBatchCreate({ batch, onChange }: ExcelBatchCreateProps) {
  const { t } = useTranslation('pages/sheetEditor');
  const message = useMessage();
  // A count and not a flag, because several files can be on their way at once: the text returns to
  // the invitation only when the last one has ended.
  const [uploads, setUploads] = useState(0);
  // Each render sets the ref to the batch of the parent; between renders, change moves it ahead.
  // Without it, code that edits and then reads, as show does, would look at the batch of the last
  // render.
  const latest = useRef(batch);
  latest.current = batch;
  // The edit runs here on the ref and is also passed on for the parent to run, so it must be pure.
  // Whatever may happen only once, such as drawing a request number, belongs outside it.
  const change = (edit: (current: Batch) => Batch) => {
    latest.current = edit(latest.current);
    onChange(edit);
  };

  async function upload(file: File): Promise<void> {
    setUploads((count) => count + 1);
    try {
      const workbook = await uploadWorkbook(file);
      // Has to come before selectWorkbook, since previewAll looks the worksheets up in the batch
      // and skips keys that it doesn't find.
      change((current) => addWorkbooks(current, [workbook]));
      if (workbook.sheetNames.length === 1) selectWorkbook(workbook, true); // there is nothing to choose
    } catch (error) {
      console.error(error); // the HTTP client has told the user
    } finally {
      setUploads((count) => count - 1);
    }
  }

  /** One request for several worksheets; a failure of one doesn't stop the others. */
  async function previewAll(keys: readonly string[]): Promise<void> {
    // The comparison with false also drops keys without a worksheet, which give undefined.
    // Worksheets that are still loading count as not previewed, so they are asked for again under
    // a new number.
    const wanted = keys.filter((key) => latest.current.sheets[key]?.isPreviewed === false);
    if (!wanted.length) return;
    const request = begin(wanted);
    try {
      const items = wanted.map((key) => {
        const { file, sheetName, header } = latest.current.sheets[key]!;
        // An emptied header field is null, which Number makes 0 and the fallback turns into 1; a
        // header of 3 stays 3.
        return { file, sheet_name: sheetName, header: Number(header) || 1 };
      });
      const { results = [] } = await batchPreviewDataAssetExcel({ items, preview_rows: PREVIEW_ROWS });
      // Run on the ref only for the failure lines, because change returns nothing; the next line
      // runs it again to store the batch.
      const { failures } = takeResults(latest.current, wanted, request, results);
      change((current) => takeResults(current, wanted, request, results).batch);
      if (failures.length) message.error(remarksText(failures));
    } catch (error) {
      // The request failed as a whole, so loading ends for each worksheet that still waits for
      // this number. They stay without a preview: batchRecords refuses them, and opening one asks
      // again.
      change((current) => wanted.reduce((all, key) => failPreview(all, key, request), current));
      message.error(await failureText(error, t('batch.allFailed')));
    }
  }

  // Draws one number for all the keys and marks them as loading. If a worksheet waits for 4 and is
  // begun again with 5, the answer to 4 no longer matches in takePreview and is dropped.
  function begin(keys: readonly string[]): number {
    const request = nextRequest();
    change((current) => beginPreviews(current, keys, request));
    return request;
  }

  async function preview(key: string): Promise<void> {
    const sheet = latest.current.sheets[key];
    if (!sheet) return;
    const request = begin([key]);
    // Taken from the worksheet as it was before begin, which changes only the loading state, the
    // preview state and the number.
    const { file, sheetName, header } = sheet;
    try {
      const answer = await getDataAssetTableData(
        { type: 'excel', file, sheet_name: sheetName, header: Number(header) || 1, preview_rows: PREVIEW_ROWS },
        { skipErrorMessage: true },
      );
      change((current) => takePreview(current, key, request, answer));
    } catch (error) {
      // Columns and rows of an earlier preview stay; only the loading ends, and only if no newer
      // preview has begun.
      change((current) => failPreview(current, key, request));
      message.error(await failureText(error, t('batch.previewFailed')));
    }
  }

  // Ticking a workbook chooses all its worksheets and reads those not yet previewed in one
  // request. Unticking only takes them out of the selection: their settings and rows are kept for
  // the next time.
  function selectWorkbook(workbook: Workbook, isSelected: boolean): void {
    change((current) => selectKeys(current, keysOf(workbook), isSelected));
    if (isSelected) void previewAll(keysOf(workbook));
  }

  /** The rows of a worksheet are read when it is first looked at, chosen or not. */
  function show(key: string): void {
    change((current) => ({ ...current, active: key }));
    const sheet = latest.current.sheets[key];
    // Without the check of isLoading a second click would send the same request again. After a
    // failure both flags are false, so another click tries once more.
    if (sheet && !sheet.isPreviewed && !sheet.isLoading) void preview(key);
  }

  function selectSheet(key: string, isSelected: boolean): void {
    change((current) => selectKeys(current, [key], isSelected));
    // Ticking also opens the worksheet, while unticking leaves the view where it is.
    if (isSelected) show(key);
  }

  const active = batch.active ? batch.sheets[batch.active] : undefined;
  return (
    <div className="yqt-batch">
      <aside>
        <Upload.Dragger
          multiple
          height={72}
          accept=".xlsx,.xls,.csv"
          showUploadList={false}
          beforeUpload={(file) => {
            // The file goes out through upload; the false returned below keeps the Dragger from
            // sending it itself.
            void upload(file);
            return false;
          }}
        >
          <InboxOutlined /> {uploads ? t('batch.uploading') : t('batch.drop')}
        </Upload.Dragger>
        {batch.workbooks.map((workbook) => {
          const keys = keysOf(workbook);
          // Of three worksheets, two chosen give a half-ticked box and three a ticked one. The box
          // also asks for a count above 0, as a workbook without worksheets would otherwise look
          // ticked, 0 being equal to 0.
          const count = keys.filter((key) => batch.selected.includes(key)).length;
          return (
            <section key={workbook.file}>
              <header>
                <Checkbox
                  checked={count > 0 && count === keys.length}
                  indeterminate={count > 0 && count < keys.length}
                  onChange={({ target }) => selectWorkbook(workbook, target.checked)}
                >
                  <FileExcelOutlined /> {workbook.filename}
                </Checkbox>
                <Button
                  type="text"
                  size="small"
                  icon={<DeleteOutlined />}
                  aria-label={t('batch.remove', { name: workbook.filename })}
                  onClick={() => change((current) => removeWorkbook(current, workbook.file))}
                />
              </header>
              <ul>
                {keys.map((key) => (
                  <li key={key} data-active={key === batch.active || undefined}>
                    <Checkbox
                      aria-label={batch.sheets[key]?.sheetName}
                      checked={batch.selected.includes(key)}
                      onChange={({ target }) => selectSheet(key, target.checked)}
                    />
                    <button type="button" onClick={() => show(key)}>
                      {batch.sheets[key]?.sheetName}
                    </button>
                  </li>
                ))}
              </ul>
            </section>
          );
        })}
      </aside>
      {active ? (
        <WorksheetSettings
          key={active.key}
          sheet={active}
          onChange={(part) => change((current) => changeSheet(current, active.key, part))}
          onColumnChange={(o_name, part) => change((current) => changeColumn(current, active.key, o_name, part))}
          onPreview={() => void preview(active.key)}
        />
      ) : (
        <p className="yqt-batch-empty">{t('batch.empty')}</p>
      )}
    </div>
  );
}

interface WorksheetSettingsProps {
  sheet: Worksheet;
  /**
   * Takes only the changed members; changeSheet merges them into the worksheet.
   */
  onChange(change: Partial<Worksheet>): void;
  onColumnChange(o_name: string, change: Partial<DatasheetColumn>): void;
  /**
   * Reads the header rows from the batch, so a change of them must be reported first.
   */
  onPreview(): void;
}

function WorksheetSettings({ sheet, onChange, onColumnChange, onPreview }: WorksheetSettingsProps) {
  const { t } = useTranslation(['pages/sheetEditor', 'pages/dataAsset']);
  const { name, header, columns, rows, strategy, updateKeys, isLoading } = sheet;
  // The source name of the column being renamed, as its shown name changes. The parent gives this
  // component the worksheet's key, so opening another worksheet drops an unfinished renaming.
  const [renaming, setRenaming] = useState<string>();
  // Keeps the same object until columns or rows change, so that typing a name doesn't make the
  // remarks be worked out anew.
  const answer = useMemo(() => ({ columns, data: rows }), [columns, rows]);
  const remarks = useMemo(() => strangerRemarks(answer, columns, t), [answer, columns, t]);
  return (
    <div className="yqt-batch-sheet">
      <div>
        <Setting label={t('batch.name')}>
          {(id) => <Input id={id} value={name} onChange={({ target }) => onChange({ name: target.value })} />}
        </Setting>
        <Setting label={t('headerRows')}>
          {(id) => (
            <NumberInput
              id={id}
              min={1}
              max={20}
              precision={0}
              value={header}
              onChange={(rowsOfHeader) => {
                // Stored even when empty, so that the field can be cleared while typing. An empty
                // one starts no preview, and batchRecords refuses it on submission.
                onChange({ header: rowsOfHeader });
                // Other lines name the columns now.
                if (rowsOfHeader) onPreview();
              }}
            />
          )}
        </Setting>
        <StrategySettings
          {...{ strategy, updateKeys, columns }}
          onChange={({ strategy: next = strategy, updateKeys: keys = updateKeys }) =>
            onChange({ strategy: next, updateKeys: keys })
          }
        />
      </div>
      {remarks.map((text) => (
        <Alert key={text} type="warning" showIcon title={text} />
      ))}
      <RowsTable
        answer={answer}
        isLoading={isLoading}
        width={140}
        header={(_column, place) => {
          // The table gets these same columns in its answer, so a place in it is a place here.
          const column = columns[place];
          if (!column) return undefined;
          const { o_name, name: title, data_type } = column;
          return (
            <span className="yqt-batch-column">
              <ChoiceMenu
                menu={{
                  selectedKeys: [String(data_type)],
                  items: FIELD_TYPES.map((type) => ({
                    key: String(type),
                    icon: fieldIcon(type),
                    label: t(`pages/dataAsset:types.${type}`),
                    onClick: () => onColumnChange(o_name, ofType(type)),
                  })),
                }}
              >
                <button type="button" aria-label={t('batch.changeType', { name: title })}>
                  {fieldIcon(data_type)}
                </button>
              </ChoiceMenu>
              {renaming === o_name ? (
                <RenameInput
                  name={title}
                  label={t('pages/dataAsset:fields.name')}
                  onRename={(next) => onColumnChange(o_name, { name: next })}
                  onEnd={() => setRenaming(undefined)}
                />
              ) : (
                <button
                  type="button"
                  title={title}
                  aria-label={t('pages/dataAsset:edit.name', { name: title })}
                  onClick={() => setRenaming(o_name)}
                >
                  {title}
                </button>
              )}
            </span>
          );
        }}
      />
    </div>
  );
}

interface StrategySettingsProps {
  /**
   * The position in STRATEGIES, not a code of the server: batchRecords looks up what to send by
   * it, so reordering that list would change what a chosen number means.
   */
  strategy: number;
  updateKeys: string[];
  columns: Worksheet['columns'];
  /**
   * Each control reports only its own member, and the caller has to fill in the other from its
   * present state.
   */
  onChange(change: { strategy?: number; updateKeys?: string[] }): void;
}

/** How the rows of a later upload meet those that are there. */
export function StrategySettings({ strategy, updateKeys, columns, onChange }: StrategySettingsProps) {
  // The key field disappears when the strategy needs no key, but the chosen keys aren't cleared
  // here. In a batch they return with a strategy that needs them, and until then batchRecords
  // sends an empty primary key.
  const { t } = useTranslation('pages/dataAsset');
  return (
    <>
      <Setting label={t('update.strategy')}>
        {(id) => (
          <Select
            id={id}
            value={strategy}
            options={STRATEGIES.map(({ text }, value) => ({ value, label: t(text) }))}
            onChange={(next) => onChange({ strategy: next })}
          />
        )}
      </Setting>
      {needsKey(strategy) && (
        <Setting label={t('update.key')}>
          {(id) => (
            <FieldSelect
              id={id}
              mode="multiple"
              fields={columns}
              value={updateKeys}
              onChange={(keys: string[]) => onChange({ updateKeys: keys })}
            />
          )}
        </Setting>
      )}
    </>
  );
}
