/*
 * Replaces or extends the rows of a workbook sheet from a newly uploaded file. The upload yields a
 * Workbook, which opens a dialog with a preview of the chosen worksheet. remarksOn checks that
 * preview against the sheet: a problem blocks the update, while warnings are only shown. The
 * update reads the newest sheet first, computes the columns from it, and writes columns, settings
 * and source together.
 */
import { UploadOutlined } from '@ant-design/icons';
import { Alert, Button, Upload } from 'antd';
import isMatch from 'lodash/isMatch';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DataAssetTable, PreviewAnswer, SheetSource } from '../../../contracts/data';
import { duplicateOriginalColumnName, mergeColumns } from '../../../kernel/sheetFields';
import type { Say } from '../../../locales/texts';
import { getColmunById, getDataAssetTableData, updateDataAssetTable } from '../../../services/datasheet';
import { listText } from '../../../shell/core/translations';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRuns } from '../../../shell/ui/hooks/useSingleRun';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { forgetAnswers } from '../preview/previewCache';
import { RowsTable } from '../preview/RowsTable';
import { uploadWorkbook, type Workbook, WorksheetChoice, type WorksheetPlace } from '../workbooks';
import { strangerRemarks } from './strangers';
import {
  addsAll,
  columnsAfter,
  needsKey,
  shownNamesIn,
  type UpdateSettings,
  updateRequest,
  updateSettings,
} from './update';

/**
 * The preview asks for this many rows, so remarks about unfit values speak of these and not of the
 * whole file.
 */
const PREVIEW_ROWS = 100;

interface NewWorkbookProps {
  sheet: DataAssetTable;
  /** The sheet has other rows. */
  onUpdated(): void;
}

/** Takes next month's workbook for a sheet that was made of one. */
export function NewWorkbook({ sheet, onUpdated }: NewWorkbookProps) {
  const { t } = useTranslation('pages/dataAsset');
  const [workbook, setWorkbook] = useState<Workbook>();
  // The key is the uploaded file. Choosing another file inside the dialog thus mounts a new
  // dialog, whose worksheet and header row are worked out afresh.
  return (
    <>
      <WorkbookUpload type="primary" onUploaded={setWorkbook}>
        {t('newFile.choose')}
      </WorkbookUpload>
      {workbook && (
        <WorkbookDialog
          key={workbook.file}
          {...{ sheet, workbook, onUpdated }}
          onWorkbook={setWorkbook}
          onClose={() => setWorkbook(undefined)}
        />
      )}
    </>
  );
}

interface WorkbookUploadProps {
  type?: 'primary';
  children: ReactNode;
  onUploaded(workbook: Workbook): void;
}

/**
 * The upload button used both outside the dialog and in its header; it hands on the workbook once
 * the server has taken the file. After a failure onUploaded is not called, so the former workbook
 * stays.
 */
function WorkbookUpload({ type, children, onUploaded }: WorkbookUploadProps) {
  const [running, run] = useSingleRuns();
  async function upload(file: File): Promise<void> {
    try {
      onUploaded(await uploadWorkbook(file));
    } catch {
      // the HTTP client has told the user
    }
  }
  return (
    <Upload
      accept=".xlsx,.xls,.csv"
      showUploadList={false}
      beforeUpload={(file) => {
        // The file is sent by uploadWorkbook. Returning false keeps Upload from sending it a
        // second time by itself.
        void run('upload', () => upload(file));
        return false;
      }}
    >
      <Button type={type} icon={<UploadOutlined />} loading={running.size > 0}>
        {children}
      </Button>
    </Upload>
  );
}

interface WorkbookDialogProps extends NewWorkbookProps {
  workbook: Workbook;
  onWorkbook(workbook: Workbook): void;
  onClose(): void;
}

function WorkbookDialog({ sheet, workbook, onUpdated, onWorkbook, onClose }: WorkbookDialogProps) {
  const { t } = useTranslation(['pages/dataAsset', 'pages/sheetEditor', 'common']);
  const message = useMessage();
  const { file, filename, sheetNames } = workbook;
  // Stays undefined for a sheet whose source is not a workbook; the defaults below then apply.
  const before = sheet.source_config?.type === 'excel' ? sheet.source_config : undefined;
  // Starts with the worksheet used last time if the new file has one of that name, otherwise with
  // its first. With 'x' used before and ['x', 'y'] in the file, 'x' is chosen.
  const [place, setPlace] = useState<WorksheetPlace>(() => ({
    sheet_name: sheetNames.find((name) => name === before?.sheet_name) ?? sheetNames[0],
    header: before?.header ?? 1,
  }));
  // Later values win: other settings of the former source are kept, while file and place are new.
  // A header of 0 or an empty one becomes 1.
  const source: SheetSource = {
    ...before,
    ...{ type: 'excel', file, filename, sheet_name: place.sheet_name ?? '', header: place.header || 1 },
  };
  // The serialized source is the key, so another worksheet or header row loads a new preview, but
  // a render with equal values does not.
  const preview = useLoaded(JSON.stringify(source), () =>
    getDataAssetTableData({ ...source, data_sheet: sheet.id, preview_rows: PREVIEW_ROWS }),
  );
  const settings = updateSettings(sheet);
  const { problem, warnings } = remarksOn(preview.value, sheet, settings, t);
  // Matters just for strategies that add all rows, where the same file would double them. Names
  // are compared, not file numbers, since a repeated upload can get a new number.
  const isSameFile =
    addsAll(settings.strategy) && before?.filename === filename && before.sheet_name === place.sheet_name;
  const names = new Map(sheet.columns.map(({ o_name, name }) => [o_name, name]));

  async function update(): Promise<void> {
    // Shared by read and write below: read puts the newest sheet here, and write builds on it, so
    // that column changes made since this dialog opened are kept.
    let latest = sheet;
    try {
      const saved = await saveChanges<{ workbook?: SheetSource }, DataAssetTable>({
        record: `workbook of sheet ${sheet.id}`,
        known: { workbook: before },
        value: { workbook: source },
        async read() {
          latest = await getColmunById(sheet.id);
          return latest;
        },
        partsOf: ({ source_config }) => ({ workbook: source_config }),
        // isMatch is true when the stored source contains every value of the new one, whatever
        // else it holds. The file number is among these, so an earlier upload of the same name
        // does not match.
        async write() {
          // An upload whose answer was lost may have arrived: its rows would be added twice.
          if (isMatch(latest.source_config ?? {}, source)) return;
          // The update button is disabled until there is a preview, so its columns are present
          // here.
          const columns = columnsAfter(latest.columns, preview.value?.columns, settings.strategy);
          const params = { ...updateRequest(sheet.type, settings), columns, source_config: source };
          await updateDataAssetTable({ id: sheet.id, params });
        },
        nameOf: { workbook: t('kinds.2') },
      });
      // Without a save the dialog stays open with its choices, as it does after a failure.
      if (!saved) return;
    } catch {
      return; // the HTTP client has told the user
    }
    // Kept answers have to go before onUpdated, because the owner may then ask for the rows again.
    forgetAnswers(sheet.id);
    message.success(t('gengxinchenggong'));
    onClose();
    onUpdated();
  }

  return (
    <BasicModal
      open
      width={880}
      className="yqt-new-workbook"
      title={t('newFile.title', { name: sheet.name })}
      okText={t('newFile.update')}
      okButtonProps={{ disabled: !preview.value || problem !== undefined }}
      onOk={update}
      onCancel={onClose}
    >
      <header>
        <WorkbookUpload onUploaded={onWorkbook}>{filename}</WorkbookUpload>
        <WorksheetChoice
          {...{ sheetNames, ...place }}
          onChange={(change) => setPlace((chosen) => ({ ...chosen, ...change }))}
        />
      </header>
      <p>
        {t(`newFile.effects.${settings.strategy as 0}`, {
          key: listText(settings.key.map((name) => names.get(name) ?? name)),
        })}
      </p>
      {problem && <Alert type="error" showIcon title={problem} />}
      {isSameFile && <Alert type="warning" showIcon title={t('newFile.sameFile', { name: filename })} />}
      {warnings.map((text) => (
        <Alert key={text} type="warning" showIcon title={text} />
      ))}
      <RowsTable answer={preview.value} isLoading={preview.loading} emptyText={t('newFile.unreadable')} />
    </BasicModal>
  );
}

/** What stops an update with these rows, and what its user should know before. */
function remarksOn(
  answer: PreviewAnswer | undefined,
  sheet: DataAssetTable,
  { strategy, key }: UpdateSettings,
  t: Say<'pages/dataAsset'>,
): { problem?: string; warnings: string[] } {
  // Without an answer there is nothing to remark on. The update is still blocked, since the button
  // also asks for a preview.
  if (!answer) return { warnings: [] };
  const found = mergeColumns([], answer.columns ?? []);
  const double = duplicateOriginalColumnName(found);
  if (!found.length) return { problem: t('pages/sheetEditor:noColumns'), warnings: [] };
  if (double) return { problem: t('pages/sheetEditor:duplicateColumn', { name: double }), warnings: [] };
  // Strategy 0 skips this check. For the others, a header that repeats a column's shown name and
  // not its original one is a problem: with b shown as B, a file headed 'B' is refused and the
  // user is told to write 'b'.
  const [shown] = strategy === 0 ? [] : shownNamesIn(sheet, found);
  if (shown) return { problem: t('newFile.shownName', { name: shown.name, source: shown.o_name }), warnings: [] };
  const has = new Set(found.map(({ o_name }) => o_name));
  // Computed columns have a formula and are not expected in the file, so they never count as
  // missing.
  const stored = sheet.columns.filter(({ formula }) => !formula);
  const missing = stored.filter(({ o_name }) => !has.has(o_name));
  // A missing key column stops the update, whereas another missing column only leads to a warning.
  // An empty key is reported first, as there is nothing to look for in the file then.
  if (needsKey(strategy)) {
    const lost = missing.filter(({ o_name }) => key.includes(o_name)).map(({ name }) => name);
    if (!key.length) return { problem: t('update.keyRequired'), warnings: [] };
    if (lost.length) return { problem: t('newFile.noKey', { names: listText(lost) }), warnings: [] };
  }
  // When nothing is missing the text is empty and no warning arises. Otherwise strategy 0 has its
  // own wording for the missing columns.
  const names = listText(missing.map(({ name }) => name));
  const gone = names && t(strategy === 0 ? 'newFile.gone' : 'newFile.empty', { names });
  return { warnings: [...(gone ? [gone] : []), ...strangerRemarks(answer, stored, t)] };
}
