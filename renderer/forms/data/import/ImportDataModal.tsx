/*
 * Leads a user from a workbook to new records in four steps: the file is read into sheets, a title
 * row is chosen, its columns are mapped to fields, and the outcome is shown. One memoized
 * `conversion` gathers the rows, mapping and checks; the preview of problems and the import itself
 * both convert from it, so they judge alike. Refs hold the running import's stop signal and its
 * latest outcome, because a login that expires midway must stop the sending and leave behind what
 * was done. The components below the modal show the steps and keep no state of the import, except
 * that the problems are found in their own hook.
 */
import { InboxOutlined } from '@ant-design/icons';
import { Alert, Button, Progress, Result, Select, Spin, Steps, Tag, Upload } from 'antd';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormSchema } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { type RawSheet, readRawSheets } from '../../../platform/workbook';
import { dropLeftWork, leaveOnExpiry, readLeftWork } from '../../../shell/core/leftWork';
import { listText, remarksText } from '../../../shell/core/translations';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import { recordChecker } from '../../render/field/checkRecord';
import type { DisplayNames } from '../../render/registry';
import { useNamesToKeep } from '../../render/useDisplayNames';
import { useRecordForm } from '../record/useRecordForm';
import { fullTitle } from '../table/FilterPanel';
import { useRecordsTable, useTable } from '../table/RecordsTable';
import { useNames } from '../table/useNames';
import { type ValidationText, validateFormDataWithRegularRules } from '../validation/regular';
import { type ImportResult, importRecords } from './importRecords';
import {
  columnHeaders,
  convertRows,
  countLines,
  type FieldMapping,
  isImportable,
  proposeHeaderRow,
  proposeMapping,
  type RawRow,
  type RowProblem,
} from './mapping';
import { leftImport, MOST_NAMED, type Outcome, outcomeOf } from './outcome';

const ACCEPT = '.xlsx,.xls,.csv';
/**
 * 20 MiB, or 20,971,520 bytes.
 */
const MOST_BYTES = 20 * 1024 * 1024;
/**
 * One shared array, since a new one at each render would make the memos that depend on the rows
 * run again.
 */
const NO_ROWS: RawRow[] = [];

/**
 * `place` counts from zero within the sheet and serves both as the row's key and as the title row
 * that a click chooses.
 */
interface PreviewRow {
  place: number;
  cells: RawRow;
}

/** Makes records of the rows of a workbook: the file, its title row, its columns, and what came of it. */
export function ImportDataModal() {
  const { t } = useTranslation(['pages/formRecords', 'components/formRender', 'common']);
  const message = useMessage();
  const table = useRecordsTable();
  const schema = useTable((state) => state.schema)!;
  const fields = useTable((state) => state.fields);
  const names = useNames();
  const namesToKeep = useNamesToKeep(names);
  const [isOpen, setOpen] = useState(true);
  const place = leftImport(table.formId);
  /** Of an import whose user had to log in again before he could read it. */
  const [left] = useState(() => readLeftWork(place) as Outcome | undefined);
  const [result, setResult] = useState(left);
  // An outcome left from before the login opens the last step at once; otherwise the user starts
  // with the file.
  const [step, setStep] = useState(left ? 3 : 0);
  const [sheets, setSheets] = useState<RawSheet[]>([]);
  const [sheetName, setSheetName] = useState<string>();
  const [headerRow, setHeaderRow] = useState(0);
  const [mapping, setMapping] = useState<FieldMapping>({});
  const [progress, setProgress] = useState(0);
  // Present while a file is being read, so it also switches the spinner.
  const [reading, setReading] = useState<AbortController>();
  // Aborts the reading when the modal goes away or another controller takes its place.
  useEffect(() => () => reading?.abort(), [reading]);

  const sheet = sheets.find(({ name }) => name === sheetName);
  const rows = sheet?.rows ?? NO_ROWS;
  const targets = useMemo(() => fields.filter(isImportable), [fields]);
  const headers = useMemo(
    () => columnHeaders(rows, headerRow, (place) => t('import.column', { index: place })),
    [rows, headerRow, t],
  );
  const globalProps = useRecordForm();
  const check = useMemo(() => formCheck(schema, t, names), [schema, t, names]);
  // Must keep its identity while nothing in it changes, as the search for problems starts again
  // with each new object.
  const conversion = useMemo(
    () => ({
      ...{ rows, headerRow, headers, mapping, schema, fields: targets, names, check },
      sources: { globalProps, globalConfig: {} },
    }),
    [rows, headerRow, headers, mapping, schema, targets, names, check, globalProps],
  );
  // Converting waits for the mapping step; before that the title row and the columns are still
  // open.
  const problems = useProblems(step === 2 ? conversion : undefined);
  const lines = useMemo(() => (step === 2 ? countLines(conversion) : undefined), [step, conversion]);

  // Sheet and title row change together, because a row chosen in one sheet means nothing in
  // another.
  function choose(sheet: RawSheet | undefined): void {
    setSheetName(sheet?.name);
    setHeaderRow(proposeHeaderRow(sheet?.rows ?? []));
  }

  async function read(file: File): Promise<void> {
    // The size is known without opening the file, so a large one is refused before any of it is
    // read.
    if (file.size > MOST_BYTES) return void message.error(t('import.tooLarge'));
    const controller = new AbortController();
    setReading(controller);
    try {
      // Without them no row could name anybody.
      if (!(await namesToKeep(schema).catch(() => undefined))) return void message.error(t('namesFailed'));
      const found = await readRawSheets(file, controller.signal);
      setSheets(found);
      // Prefers the first sheet that has rows over an empty one in front of it. If all are empty,
      // the first is shown and can't be continued from.
      choose(found.find((sheet) => sheet.rows.length > 0) ?? found[0]);
      setStep(1);
    } catch (failure) {
      // An aborted reading isn't a bad file, so nothing is said.
      if (controller.signal.aborted) return;
      console.error(failure);
      message.error(t('import.unreadable'));
    } finally {
      setReading(undefined);
    }
  }

  // A ref, because the stop button and the expiry callback need the controller of the current run,
  // and changing it needn't render anything.
  const stopping = useRef(new AbortController());
  // Tells what to leave for after the login. The effect below registers once for each place, so it
  // goes through this ref to reach the latest function instead of the one from its first render.
  const outcome = useRef<(isEnd: boolean) => Outcome | undefined>(() => left);
  // Effects run after the first render, so the left outcome has already been read into the state
  // when it is dropped here. Dropping it earlier would lose it.
  useEffect(() => {
    dropLeftWork(place);
    return leaveOnExpiry(place, (isEnd) => outcome.current(isEnd));
  }, [place]);
  const [isImporting, submit] = useSingleRun(async () => {
    // An aborted controller stays aborted, so a second try after a stop needs a new one.
    stopping.current = new AbortController();
    const { signal } = stopping.current;
    try {
      setProgress(0);
      // Converts once more instead of using the problems on display, which may still be on their
      // way and don't include the finished records.
      const { ready, problems: wrong } = await convertRows(conversion, signal);
      if (signal.aborted) return; // nothing has been sent
      const unfit = new Map<number, string[]>();
      // Gathers the problems by row: two bad cells in row 5 make one failure of that row with both
      // texts, not two failures.
      for (const cell of wrong) unfit.set(cell.row, [...(unfit.get(cell.row) ?? []), problemText(cell, t)]);
      const unsent = [...unfit].map(([row, cells]) => ({ row, reason: remarksText(cells) }));
      // Adds the rows that were never sent to those that failed in sending. The regular end and an
      // expired login both go through it, so the unfit rows are missing from neither.
      const whole = (sent: ImportResult) => outcomeOf({ ...sent, failures: [...sent.failures, ...unsent] });
      const sent = await importRecords({
        ...{ formId: table.formId ?? '', rows: ready, signal },
        onProgress(percent, soFar) {
          setProgress(percent);
          // Replaced at each progress report, so that an expiry finds the state of the latest one.
          // Unless it is the end, nothing is left yet.
          outcome.current = (isEnd) => {
            if (!isEnd) return undefined; // more rows will have arrived
            const reason = t('import.stopped');
            stopping.current.abort(reason); // nothing more goes out of what is named so
            return whole(soFar(reason));
          };
        },
      });
      // From here on the outcome is final and is given whether or not it is the end.
      const told = whole(sent);
      outcome.current = () => told;
      setResult(told);
      setStep(3);
      // Loads the table again, as the new records aren't in what it shows.
      await table.search();
    } catch (failure) {
      console.error(failure);
      message.error(t('import.failed'));
    }
  });

  // Whoever imports the rest again would have the first part twice.
  useUnsavedChanges(isImporting, {
    title: t('import.running'),
    content: t('import.partly'),
    okText: t('import.leave'),
    cancelText: t('import.stay'),
  });

  // Starts the closing only. The table is told after the modal has closed, so the modal isn't
  // removed in the middle of it.
  const close = () => setOpen(false);
  // Looks at the values, since a cleared column keeps its key in the mapping with undefined. One
  // mapped column is enough to import.
  const isMapped = headers.some((header) => mapping[header]);
  // During an import the way back becomes a stop button, whose reason is handed on with the
  // signal.
  const back = isImporting ? (
    <Button onClick={() => stopping.current.abort(t('import.stopped'))}>{t('import.stop')}</Button>
  ) : (
    <Button onClick={() => setStep(step - 1)}>{t('import.previous')}</Button>
  );
  // Indexed by the step, so the order must match that of the steps. Going on from the preview
  // needs a row below the title row: with `headerRow` at 2, the sheet must have at least four
  // rows.
  const footers: ReactNode[] = [
    null,
    <>
      {back}
      <Button
        type="primary"
        disabled={rows.length <= headerRow + 1}
        onClick={() => {
          // Proposes the columns anew each time, so choices made before going back to the preview
          // are replaced.
          setMapping(proposeMapping(headers, targets));
          setStep(2);
        }}
      >
        {t('import.next')}
      </Button>
    </>,
    <>
      {back}
      <Button type="primary" loading={isImporting} disabled={!isMapped} onClick={() => void submit()}>
        {t('import.title')}
      </Button>
    </>,
    <Button key="end" type="primary" onClick={close}>
      {t('import.finish')}
    </Button>,
  ];

  return (
    <BasicModal
      open={isOpen}
      title={t('import.title')}
      width="min(900px, calc(100vw - 32px))"
      footer={footers[step]}
      onCancel={() => !isImporting && close()}
      afterClose={() => table.setImporting(false)}
    >
      <Steps
        size="small"
        current={step}
        items={(['file', 'preview', 'mapping', 'result'] as const).map((key) => ({ title: t(`import.step.${key}`) }))}
      />
      <div className="yqt-records-import">
        {step === 0 && (
          <Spin spinning={reading !== undefined} description={t('import.reading')}>
            <Upload.Dragger
              accept={ACCEPT}
              showUploadList={false}
              beforeUpload={(file) => {
                void read(file);
                // Keeps the upload component from sending the file itself; it is read here in the
                // browser.
                return false;
              }}
            >
              <p className="ant-upload-drag-icon">
                <InboxOutlined />
              </p>
              <p>{t('import.drop')}</p>
              <p className="ant-upload-hint">{t('import.hint')}</p>
            </Upload.Dragger>
          </Spin>
        )}
        {step === 1 && (
          <>
            <p>
              {sheets.length > 1 && (
                <Select
                  style={{ width: 200 }}
                  aria-label={t('import.sheet')}
                  value={sheetName}
                  options={sheets.map(({ name }) => ({ value: name, label: name }))}
                  onChange={(name) => choose(sheets.find((sheet) => sheet.name === name))}
                />
              )}{' '}
              {t('import.chooseHeader')}
            </p>
            {sheet && <SheetNotes sheet={sheet} headers={headers} />}
            <Preview {...{ rows, headers, headerRow }} onChoose={setHeaderRow} />
          </>
        )}
        {step === 2 && (
          <>
            {isImporting && <Progress percent={progress} />}
            {(['repeated', 'bare'] as const).map((kind) => {
              // There are no counts outside the mapping step, and a count of zero shows no
              // warning.
              const count = lines?.[kind];
              return count ? <Alert key={kind} type="warning" showIcon title={t(`import.${kind}`, { count })} /> : null;
            })}
            <Columns {...{ rows, headers, headerRow, mapping }} fields={targets} onChange={setMapping} />
            <Problems problems={problems} />
          </>
        )}
        {step === 3 && left && <Alert type="info" showIcon title={t('import.left')} />}
        {step === 3 && result && <OutcomeText outcome={result} />}
      </div>
    </BasicModal>
  );
}

type Text = ReturnType<typeof useTranslation>['t'];

/**
 * A problem comes in two shapes: with a code, which is translated along with the cell it concerns,
 * or with a finished message from the check of the whole record.
 */
const problemText = (found: RowProblem, t: Text): string =>
  found.problem
    ? t('import.wrongCell', { ...found, problem: t(`import.problem.${found.problem}`) })
    : (found as { message: string }).message;

/** What the form would say of a record, were it typed. */
function formCheck(schema: FormSchema, t: Text, names: DisplayNames): (values: Json) => Promise<string[]> {
  // The checker's keys belong to another namespace than the import's texts, hence the prefix.
  const broken = recordChecker(schema, (key, title, limits) => t(`components/formRender:${key}`, { title, ...limits }));
  const ruleText: ValidationText = (key, values) => t(key, values);
  // Runs the checks of the fields first, then the form's own rules, and joins their messages. A
  // message that doesn't name its field gets the title in front, so `Required` for `Amount`
  // becomes `Amount: Required`.
  return async (values) => [
    ...(await broken(values)).map(({ title, message }) => (message.includes(title) ? message : `${title}: ${message}`)),
    ...validateFormDataWithRegularRules(schema, values, ruleText, names).map(({ message }) => message),
  ];
}

/** What doesn't fit, before anything is sent. */
function useProblems(conversion: Parameters<typeof convertRows>[0] | undefined): RowProblem[] {
  const [problems, setProblems] = useState<RowProblem[]>([]);
  // Each new conversion aborts the one before it.
  useEffect(() => {
    if (!conversion) return undefined;
    const controller = new AbortController();
    const { signal } = controller;
    // The signal is asked again on arrival, so a slow earlier conversion can't overwrite the
    // problems of a later mapping.
    void convertRows(conversion, signal).then((found) => !signal.aborted && setProblems(found.problems));
    return () => controller.abort();
  }, [conversion]);
  return problems;
}

function Problems({ problems }: { problems: RowProblem[] }) {
  const { t } = useTranslation('pages/formRecords');
  if (!problems.length) return null;
  // Counts rows, not cells: problems in rows 4, 4 and 9 make 2. The list below still names single
  // problems, up to its limit.
  const rows = new Set(problems.map(({ row }) => row)).size;
  return (
    <Alert
      type="warning"
      showIcon
      title={t('import.unfit', { count: rows })}
      description={
        <ul className="yqt-records-problems">
          {problems.slice(0, MOST_NAMED).map((problem) => (
            <li key={`${problem.row} ${problemText(problem, t)}`}>
              {t('import.row', { row: problem.row })}
              {problemText(problem, t)}
            </li>
          ))}
        </ul>
      }
    />
  );
}

/** Why cells are empty here that a spreadsheet program fills. */
function SheetNotes({ sheet, headers }: { sheet: RawSheet; headers: readonly string[] }) {
  const { t } = useTranslation('pages/formRecords');
  // The sheet names these columns by their places, which the headers turn into titles.
  const names = listText(sheet.uncomputed.map((place) => headers[place] ?? ''));
  return (
    <>
      {names && <Alert type="warning" showIcon title={t('import.uncomputed', { names })} />}
      {sheet.isMerged && <Alert type="info" showIcon title={t('import.merged')} />}
    </>
  );
}

interface SheetViewProps {
  rows: readonly RawRow[];
  headers: readonly string[];
  /**
   * Counts from zero, so the first data row is at `headerRow + 1`.
   */
  headerRow: number;
}

/**
 * Empties only null and undefined; 0 and false stay visible.
 */
const text = (cell: unknown) => String(cell ?? '');

function Preview({ rows, headers, headerRow, onChoose }: SheetViewProps & { onChoose(row: number): void }) {
  const { t } = useTranslation('pages/formRecords');
  // The place is stored with the cells because the table hands back a row on a click, and its
  // place is what gets chosen.
  const data = useMemo(() => rows.map((cells, place): PreviewRow => ({ place, cells })), [rows]);
  const columns = useMemo((): DynamicColumn<PreviewRow>[] => {
    const number: DynamicColumn<PreviewRow> = {
      key: 'number',
      title: '',
      width: 80,
      fixed: 'left',
      // Shows numbers from 1, as spreadsheets do, though places count from 0; the title row
      // carries a tag instead.
      render: (_value, { place }) =>
        place === headerRow ? <Tag color="blue">{t('import.headerRow')}</Tag> : <small>{place + 1}</small>,
    };
    const own = headers.map(
      (title, place): DynamicColumn<PreviewRow> => ({
        ...{ key: `col_${place}`, title, width: 140, ellipsis: true },
        // Cells are found by position, and a row shorter than the headers gives empty text.
        render: (_value, { cells }) => text(cells[place]),
      }),
    );
    return [number, ...own];
  }, [headers, headerRow, t]);
  return (
    <div className="yqt-records-preview">
      <DynamicTable
        columns={columns}
        dataSource={data}
        rowKey="place"
        density="compact"
        onRowClick={({ place }) => onChoose(place)}
      />
    </div>
  );
}

interface ColumnsProps extends SheetViewProps {
  /**
   * From the header of a column to the path of its field; a column without a path is left out of
   * the import.
   */
  mapping: FieldMapping;
  fields: ReturnType<typeof useTable<Parameters<typeof proposeMapping>[1]>>;
  onChange(mapping: FieldMapping): void;
}

/**
 * Shows beside each header the cell of the first row below the title row, as an example of what
 * the column holds.
 */
function Columns({ rows, headers, headerRow, mapping, fields, onChange }: ColumnsProps) {
  const { t } = useTranslation('pages/formRecords');
  // A field taken by one column is disabled in the others, so two columns can't be set to the same
  // field here. A column's own choice stays enabled.
  const taken = new Set(Object.values(mapping));
  const options = fields.map((field) => ({ value: field.path, label: fullTitle(field) }));
  return (
    <ul className="yqt-records-mapping">
      {headers.map((header, place) => (
        <li key={header}>
          <span title={header}>{header}</span>
          <small>{text(rows[headerRow + 1]?.[place])}</small>
          <Select
            allowClear
            aria-label={header}
            showSearch={{ optionFilterProp: 'label' }}
            placeholder={t('import.leftOut')}
            value={mapping[header]}
            options={options.map((option) => ({
              ...option,
              disabled: option.value !== mapping[header] && taken.has(option.value),
            }))}
            onChange={(path) => onChange({ ...mapping, [header]: path })}
          />
        </li>
      ))}
    </ul>
  );
}

/**
 * Rows whose fate is unknown weigh more than failed ones: with 2 failed and 1 unknown, the title
 * says that the outcome is partly known. Either kind turns the success into a warning.
 */
function OutcomeText({ outcome }: { outcome: Outcome }) {
  const { t } = useTranslation('pages/formRecords');
  const { counts, unknown, reasons, others } = outcome;
  return (
    <>
      <Result
        status={counts.failed || counts.unknown ? 'warning' : 'success'}
        title={t(counts.unknown ? 'import.partlyKnown' : counts.failed ? 'import.result' : 'import.done', counts)}
      />
      {unknown && <Alert type="warning" showIcon title={t('import.unknown', { rows: unknown })} />}
      <ul className="yqt-records-problems">
        {reasons.map(({ reason, rows }) => (
          <li key={reason}>
            {t('import.row', { row: rows })}
            {reason}
          </li>
        ))}
        {others.count > 0 && <li>{t('import.more', others)}</li>}
      </ul>
    </>
  );
}
