/*
 * Lets sheets be made from uploaded workbooks, in one of two modes. In batch mode
 * `ExcelBatchCreate` edits `batch`, and the records come from `batchRecords`. In single mode one
 * worksheet is uploaded, previewed and perhaps reshaped by a Python script, and `write` and
 * `fields` describe the one sheet. An upload or another choice of worksheet starts a preview at
 * once, and its columns are what the update settings can offer as keys.
 */
import { UploadOutlined } from '@ant-design/icons';
import { Button, Segmented, Upload } from 'antd';
import { useTranslation } from 'react-i18next';
import type { DatasheetColumn } from '../../../../contracts/data';
import { SHEET } from '../../../../contracts/data';
import { normalizeColumn } from '../../../../kernel/sheetFields';
import { i18n } from '../../../../shell/core/translations';
import { CodeEditor } from '../../../../shell/ui/editor/CodeEditor';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRuns } from '../../../../shell/ui/hooks/useSingleRun';
import { needsKey, STRATEGIES } from '../../detail/update';
import { uploadWorkbook, type Workbook, WorksheetChoice, type WorksheetPlace } from '../../workbooks';
import { type Batch, batchRecords, emptyBatch } from '../batch';
import { ExcelBatchCreate, StrategySettings } from '../ExcelBatchCreate';
import { defineSource, type SourcePanelProps } from './kind';
import { RunButton } from './RunButton';
import { datasheetResource, newSheetResource } from './resources';

interface WorkbookDraft extends Omit<Workbook, 'file'>, WorksheetPlace {
  /** Many worksheets as they are, or a single one that a script may reshape. */
  mode: 'batch' | 'single';
  batch: Batch;
  /**
   * Optional here, unlike in `Workbook`: undefined means that nothing has been uploaded, and
   * `missing` stops the preview by it.
   */
  file?: Workbook['file'];
  /**
   * An index into `STRATEGIES`, from which `fields` takes the two update types.
   */
  strategy: number;
  updateKeys: string[];
  parse_script: string;
}

/**
 * A function, so that the remark is looked up in the language in use when a draft is made, not
 * when the module loads. The script hands the table on unchanged.
 */
const example = () => `# ${i18n.t('pages/sheetEditor:exampleOfTable')}
result = table
`;

/**
 * Edits of the batch go out as a function of the newest draft, so one that ends late is applied to
 * the batch as it is then and does not overwrite later edits.
 */
function Panel({ draft, onChange, preview }: SourcePanelProps<WorkbookDraft>) {
  const { t } = useTranslation('pages/sheetEditor');
  return (
    <div className="yqt-source">
      <Segmented
        value={draft.mode}
        options={(['batch', 'single'] as const).map((value) => ({ value, label: t(`excelModes.${value}`) }))}
        onChange={(mode) => onChange({ mode })}
      />
      {draft.mode === 'batch' ? (
        <ExcelBatchCreate batch={draft.batch} onChange={(edit) => onChange(({ batch }) => ({ batch: edit(batch) }))} />
      ) : (
        <SingleSheet {...{ draft, onChange, preview }} />
      )}
    </div>
  );
}

type SingleSheetProps = Pick<SourcePanelProps<WorkbookDraft>, 'draft' | 'onChange' | 'preview'>;

function SingleSheet({ draft, onChange, preview }: SingleSheetProps) {
  const { t } = useTranslation('pages/sheetEditor');
  const message = useMessage();
  const [running, run] = useSingleRuns();

  async function upload(file: File): Promise<void> {
    try {
      const workbook = await uploadWorkbook(file);
      // Starts with the first worksheet and header row 1. The update keys are emptied because they
      // name columns of the earlier file.
      const first = { ...workbook, sheet_name: workbook.sheetNames[0], header: 1, updateKeys: [] };
      onChange(first);
      message.success(t('uploaded'));
      // `draft` is still the one from the render in which the upload began, so the new values are
      // laid over it; without them the preview would ask for the earlier file.
      await preview.run({ ...draft, ...first });
    } catch (error) {
      console.error(error); // the HTTP client has told the user
    }
  }

  function choose(part: Partial<WorkbookDraft>): void {
    onChange(part);
    // As after an upload, the choice is merged by hand because `draft` does not hold it yet.
    // Without a file there is nothing to preview.
    if (draft.file) void preview.run({ ...draft, ...part });
  }

  // The answer names a column by a plain string or by an object: 'city' becomes `{ name: 'city' }`
  // before it is normalized with its place. Until a preview has answered, the list is empty.
  const columns = (preview.answer?.columns ?? []).map(
    (column, place): DatasheetColumn => normalizeColumn(typeof column === 'string' ? { name: column } : column, place),
  );
  return (
    <>
      <header>
        <Upload
          accept=".xlsx,.xls,.csv"
          showUploadList={false}
          beforeUpload={(file) => {
            void run('upload', () => upload(file));
            // Keeps antd from sending the file itself; `upload` has it already.
            return false;
          }}
        >
          <Button icon={<UploadOutlined />} loading={running.has('upload')}>
            {draft.filename || t('upload')}
          </Button>
        </Upload>
        <WorksheetChoice {...draft} disabled={!draft.file} onChange={choose} />
        <RunButton preview={preview}>{t('runScript')}</RunButton>
      </header>
      <div className="yqt-source-columns">
        <CodeEditor
          language="python"
          height="100%"
          value={draft.parse_script}
          onChange={(parse_script) => onChange({ parse_script })}
        />
        <div>
          <StrategySettings
            strategy={draft.strategy}
            updateKeys={draft.updateKeys}
            columns={columns}
            onChange={onChange}
          />
        </div>
      </div>
    </>
  );
}

export const workbookSource = defineSource<WorkbookDraft>({
  type: SHEET.workbook,
  label: 'kinds.workbook',
  initial: () => ({
    ...{ mode: 'batch', batch: emptyBatch, filename: '', sheetNames: [], header: null },
    ...{ strategy: 0, updateKeys: [], parse_script: example() },
  }),
  read(source) {
    // `defineSource` hides the type of the draft, hence the cast.
    const usual = workbookSource.initial() as WorkbookDraft;
    if (source.type !== 'excel') return usual;
    const { file, filename = '', sheet_name, header, parse_script = '' } = source;
    // A stored sheet opens in single mode. The one worksheet it uses is the whole list of names
    // until a workbook is uploaded again. A source without a script gets an empty one here, not
    // the example.
    return { ...usual, mode: 'single', file, filename, sheetNames: [sheet_name], sheet_name, header, parse_script };
  },
  // A header that is null, 0 or not a number becomes 1, while '3' becomes 3. A blank script is
  // left out altogether.
  write: ({ file = '', filename, sheet_name = '', header, parse_script }) => ({
    ...{ type: 'excel', file, filename, sheet_name, header: Number(header) || 1 },
    ...(parse_script.trim() && { parse_script }),
  }),
  missing({ file, parse_script }, isAsked) {
    if (file === undefined) return 'qingshangchuanExcelwenjian';
    // A script is required when the user runs it, but not for the preview that follows an upload
    // or a choice of worksheet.
    return isAsked && !parse_script.trim() ? 'qingxianshururujieximoban' : undefined;
  },
  done: 'jiaobenzhixingchenggong',
  fields({ strategy, updateKeys }) {
    const { update_type, pk_update_type } = STRATEGIES[strategy] ?? STRATEGIES[0];
    // The keys become one string, ['id', 'day'] giving 'id,day'. Under a strategy that needs no
    // key they are dropped, even if some are still chosen in the draft.
    return { update_type, pk_update_type, primary_key: needsKey(strategy) ? updateKeys.join() : '' };
  },
  batch: { isOn: ({ mode }) => mode === 'batch', records: ({ batch }, t) => batchRecords(batch, t) },
  assistant: {
    ...{ target: 'excel_script', scope: 'excel_editor', language: 'python' },
    ...{ title: 'assistant.excel', placeholder: 'assistant.excelHint' },
    code: ({ parse_script }) => parse_script,
    // Goes to single mode as well, since the script is not shown in batch mode. An undo brings
    // back the script but leaves the mode.
    withCode: (_draft, parse_script) => ({ mode: 'single', parse_script }),
    restore: ({ parse_script }) => ({ parse_script }),
    resources({ file, filename }, sheet) {
      // A stored sheet is told by itself, without its workbook. For a new one the file comes
      // first, if there is one, and then the sheet if it has a note; with neither, the list is
      // empty.
      if (sheet.id !== undefined) return [datasheetResource(sheet)];
      const workbook = file === undefined ? [] : [{ type: 'excel_file', id: file, name: filename || 'Excel文件' }];
      return [...workbook, ...newSheetResource(sheet)];
    },
  },
  Panel,
});
