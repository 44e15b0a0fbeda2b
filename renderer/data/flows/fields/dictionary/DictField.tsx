/*
 * Edits key and value pairs through PairRows, and for a dictionary adds two ways to replace them
 * all at once: JSON text in a dialog and the import of a workbook. The stored value is read into
 * pairs whenever it changes, and the rows, the dialog and the import all hand a new list of pairs
 * to onChange. Only the JSON text being edited is kept as state, until it is confirmed or
 * cancelled.
 */
import { Button, Upload } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isRecord } from '../../../../kernel/records';
import { getAntdTableForExcel } from '../../../../platform/workbook';
import { BasicModal } from '../../../../shell/ui/dialog/BasicModal';
import { CodeEditor } from '../../../../shell/ui/editor/CodeEditor';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { propsOf } from '../../form/factory';
import { pairsToRecord, readPairs } from '../../form/pairs';
import { pairStatuses } from '../../form/problems';
import type { FieldProps } from '../../form/types';
import { PairRows } from './PairRows';

/** A record of texts, filled in row by row, as JSON text, or from the first two columns of a workbook. */
export function DictField({ value, onChange, schema, disabled }: FieldProps) {
  const { t } = useTranslation('pages/flowForm');
  const message = useMessage();
  const pairs = useMemo(() => readPairs(value), [value]);
  // One flag for each pair, in the same order, since PairRows looks the flags up by place.
  const wrong = useMemo(() => pairStatuses(pairs).map(Boolean), [pairs]);
  // Undefined means that the dialog is closed. An empty text keeps it open, so the editor can be
  // cleared while typing.
  const [json, setJson] = useState<string>();

  function readJson() {
    let entered: unknown;
    try {
      // An empty text makes the parser throw and leaves entered undefined. A parsed null turns
      // into {} and so clears the dictionary.
      entered = JSON.parse(json ?? '') || {};
    } catch {
      // told below
    }
    // One message serves both a syntax error and JSON that is no record. The dialog stays open
    // with the text, since json is reset only after success.
    if (!isRecord(entered)) {
      message.error(t('jsonExpected'));
      return;
    }
    onChange(readPairs(entered));
    message.success(t('changed'));
    setJson(undefined);
  }

  async function readTable(file: File) {
    try {
      const { columns, dataSource } = await getAntdTableForExcel(file);
      // With a single column, text is undefined and each row gets "" as its value.
      const [key, text] = columns.map(({ dataIndex }) => dataIndex);
      if (!key) throw new Error('The table has no columns');
      // Only null and undefined cells become "", so a 0 in the second column arrives as "0".
      const rows = dataSource.map((row) => ({ key: String(row[key] ?? ''), value: String((text && row[text]) ?? '') }));
      onChange(rows.filter((row) => row.key || row.value)); // of equal keys the second one is marked
    } catch {
      // Reached by an unreadable workbook and by the error thrown above for a table without
      // columns.
      message.error(t('wrongFile'));
    }
  }

  return (
    <>
      <PairRows
        {...{ pairs, wrong, disabled, onChange }}
        readonlyKey={Boolean(propsOf(schema).readonlyKey)}
        commands={
          <>
            <Button
              size="small"
              disabled={disabled}
              onClick={() => setJson(JSON.stringify(pairsToRecord(pairs), null, 2))}
            >
              {t('editJson')}
            </Button>
            <Upload
              accept=".xlsx,.xls,.csv"
              showUploadList={false}
              disabled={disabled}
              beforeUpload={(file) => {
                // Returning false keeps Upload from sending the file itself; it is read here in
                // the renderer. The promise can be left alone because readTable catches its
                // failures.
                void readTable(file);
                return false;
              }}
            >
              <Button size="small" disabled={disabled}>
                {t('importTable')}
              </Button>
            </Upload>
          </>
        }
      />
      <BasicModal
        open={json !== undefined}
        title={t('editJson')}
        width={640}
        onOk={readJson}
        onCancel={() => setJson(undefined)}
      >
        <CodeEditor value={json} language="json" height={320} onChange={setJson} />
      </BasicModal>
    </>
  );
}

/** A list of such pairs, in which a key may stand more than once. */
export function ListField({ value, onChange, disabled }: FieldProps) {
  // No flags are passed on, so repeated keys stay unmarked.
  const pairs = useMemo(() => readPairs(value), [value]);
  return <PairRows {...{ pairs, onChange, disabled }} />;
}
