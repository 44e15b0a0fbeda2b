/*
 * Defines the kind of sheet whose rows a Python script computes from other sheets.
 * `compositeSource` turns a stored record into a draft and back, and `Panel` edits that draft.
 * Only the ids of the sheets are stored, so the panel reads their records for the names and fields
 * and reports them through `onLearn`, apart from the user's own edits, which go through
 * `onChange`.
 */
import { CloseOutlined, DatabaseOutlined } from '@ant-design/icons';
import { Button, Tag } from 'antd';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { SHEET } from '../../../../contracts/data';
import type { Id } from '../../../../contracts/widget';
import { getColmunById } from '../../../../services/datasheet';
import { i18n, listText } from '../../../../shell/core/translations';
import { CreatedData, type CreatedDataHandle } from '../../../../shell/ui/data/CreatedData';
import { CodeEditor } from '../../../../shell/ui/editor/CodeEditor';
import { defineSource, type SourcePanelProps } from './kind';
import { RunButton } from './RunButton';
import { datasheetResource } from './resources';

/** A sheet that takes part. The picked name stands in until, and where, its record can't be read. */
interface SourceSheet {
  id: Id;
  name: string;
  /**
   * Undefined means not read yet and makes the panel ask for the record; an empty list means that
   * nothing is left to ask, also after a failure.
   */
  fields?: string[];
}

interface CompositeDraft {
  sheets: SourceSheet[];
  parse_script: string;
}

/**
 * A function, so that the translation is looked up when a draft begins and not when the module
 * loads.
 */
const example = () => `# ${i18n.t('pages/sheetEditor:exampleOfTables')}
orders = tables['销售订单'].groupby('大区', as_index=False)['金额'].sum()
goals = tables['月度指标'].groupby('大区', as_index=False)['目标'].sum()
result = orders.merge(goals, on='大区', how='left')
`;

type Picked = { id: Id; name?: string; oname?: string; label?: string };
/**
 * An empty name is passed over like a missing one: { id: 4, name: '', label: 'A' } becomes 'A',
 * and with no name at all it is '4'. No fields are set, so the record will be read.
 */
const normalized = ({ id, name, oname, label }: Picked): SourceSheet => ({
  ...{ id, name: oname || name || label || String(id) },
});

function Panel({ draft, onChange, onLearn, preview }: SourcePanelProps<CompositeDraft>) {
  const { t } = useTranslation('pages/sheetEditor');
  const picker = useRef<CreatedDataHandle>(null);
  const { sheets, parse_script } = draft;
  // The answers come after later renders. Removing a sheet that has been read doesn't restart the
  // effect below, so the list from its own render would bring that sheet back.
  const latest = useRef(sheets);
  latest.current = sheets;

  // The records tell the names and the fields that a script can use.
  const unread = sheets.filter(({ fields }) => !fields).map(({ id }) => id);
  // The effect depends on the joined ids because the array is a new one at each render. When the
  // set of unread sheets changes or the panel goes, the running answers are dropped and, where
  // needed, asked for anew.
  useEffect(() => {
    let isCurrent = true;
    if (!unread.length) return;
    // One sheet that can't be read must not cost the others their names. The results keep the
    // order of the requests, which the map below relies on.
    void Promise.allSettled(unread.map((id) => getColmunById(id, { skipErrorMessage: true }))).then((records) => {
      if (!isCurrent) return;
      const read = new Map(unread.map((id, place) => [id, records[place]]));
      // Sheets that were not asked for stay as they are. A failed one keeps its name and gets an
      // empty list, or it would be asked for again with the next unread sheet.
      const named = latest.current.map((sheet) => {
        const record = read.get(sheet.id);
        if (!record) return sheet;
        if (record.status === 'rejected') return { ...sheet, fields: [] };
        return {
          id: sheet.id,
          name: record.value.name || sheet.name,
          fields: record.value.columns.map(({ name }) => name),
        };
      });
      onLearn({ sheets: named });
    });
    return () => {
      isCurrent = false;
    };
  }, [unread.join()]);

  const choose = () =>
    picker.current?.open({
      select: sheets.map(({ id, name }) => ({
        id,
        type: 5,
        source: 'table',
        name,
        oname: name,
        fields: [],
        params: [],
      })),
      // The choice replaces the whole list. A sheet that was there before keeps its entry, so its
      // fields needn't be read again; ids are compared as text.
      lmBIDataSetSubmit: (chosen) =>
        onChange({
          sheets: (chosen as Picked[]).map(
            (one) => sheets.find(({ id }) => String(id) === String(one.id)) ?? normalized(one),
          ),
        }),
    });

  return (
    <div className="yqt-source">
      <header>
        <Button icon={<DatabaseOutlined />} onClick={choose}>
          {t('chooseSheets')}
        </Button>
        <RunButton preview={preview}>{t('runScript')}</RunButton>
      </header>
      <ul className="yqt-source-sheets">
        {sheets.map(({ id, name, fields }) => (
          <li key={id}>
            <Tag
              closable={{ closeIcon: <CloseOutlined aria-label={t('removeSheet', { name })} /> }}
              onClose={() => onChange({ sheets: sheets.filter((sheet) => sheet.id !== id) })}
            >
              {name}
            </Tag>
            <span>{listText(fields)}</span>
          </li>
        ))}
      </ul>
      <CodeEditor
        language="python"
        height="100%"
        value={parse_script}
        onChange={(script) => onChange({ parse_script: script })}
      />
      <CreatedData ref={picker} sources={SOURCES} />
    </div>
  );
}

/**
 * `Panel` reads this only while it renders, when the whole module has run, so it may stand below
 * it.
 */
const SOURCES = ['table', 'datasheet'] as const;

export const compositeSource = defineSource<CompositeDraft>({
  type: SHEET.composite,
  label: 'kinds.composite',
  initial: () => ({ sheets: [], parse_script: example() }),
  // A record of another type gives an empty draft, without the example. Until the records are read
  // an id stands in for the name: [4, 9] shows as '4' and '9'.
  read(source) {
    const { source_sheets = [], parse_script = '' } = source.type === 'merge' ? source : {};
    return { sheets: source_sheets.map((id) => ({ id, name: String(id) })), parse_script };
  },
  write: ({ sheets, parse_script }) => ({ type: 'merge', source_sheets: sheets.map(({ id }) => id), parse_script }),
  // Gives the key of the first thing that is missing, sheets before script, or undefined when the
  // draft is complete. A script of blanks counts as missing.
  missing: ({ sheets, parse_script }) =>
    sheets.length ? (parse_script.trim() ? undefined : 'scriptRequired') : 'sheetsRequired',
  done: 'jiaobenzhixingchenggong',
  assistant: {
    ...{ target: 'composite_script', scope: 'composite_editor', language: 'python' },
    ...{ title: 'assistant.composite', placeholder: 'assistant.compositeHint' },
    code: ({ parse_script }) => parse_script,
    withCode: (_draft, parse_script) => ({ parse_script }),
    restore: ({ parse_script }) => ({ parse_script }),
    // The assistant is told of the sheets that take part, and of the edited sheet itself only
    // where it has a note.
    resources: ({ sheets }, sheet) => [
      ...sheets.map(({ id, name }) => ({ type: 'datasheet', id, name })),
      ...(sheet.note ? [datasheetResource(sheet)] : []),
    ],
  },
  Panel,
});
