/*
 * Lets a sheet take its rows from an SQL query on a chosen data source. The panel shows the text
 * beside the parameters, and `mergeSqlParams` brings the parameters into line with the text: on
 * the refresh button, before a preview through `prepare`, and when the assistant hands over new
 * code. Both halves are memoized, so typing in one does not redraw more than it must. The update
 * mode is a matter of new sheets and is left out of the source that `write` gives.
 */
import { CopyOutlined, ReloadOutlined } from '@ant-design/icons';
import { Button, Input, Select, Splitter } from 'antd';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import type { SheetParam } from '../../../../contracts/data';
import { SHEET } from '../../../../contracts/data';
import type { Id } from '../../../../contracts/widget';
import { mergeSqlParams } from '../../../../kernel/sqlParams';
import { getDatasource } from '../../../../services/datasource';
import { CodeEditor } from '../../../../shell/ui/editor/CodeEditor';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../../shell/ui/hooks/useLoaded';
import { useConnectionLabel } from '../../../parts/useConnectionLabel';
import { getSqlExecutionErrorMessage } from '../failures';
import { defineSource, type SourcePanelProps } from './kind';
import { RunButton } from './RunButton';
import { datasheetResource, newSheetResource } from './resources';

interface SqlDraft {
  data_source?: Id;
  sql: string;
  params: SheetParam[];
  /**
   * Matters for a new sheet alone: the select is hidden while `isEditing`, and `fields` leaves the
   * value out unless `isNew`.
   */
  connect_mode: 1 | 2;
}

function Panel({ draft, onChange, preview, isEditing }: SourcePanelProps<SqlDraft>) {
  const { t } = useTranslation('pages/sheetEditor');
  const message = useMessage();
  const connections = useLoaded('connections', getDatasource).value;
  const connectionLabel = useConnectionLabel(connections);

  // A refused write rejects, and a page without clipboard access has no `navigator.clipboard`,
  // which throws; both end in the same error message. The button is off while the text is empty.
  async function copy(): Promise<void> {
    try {
      await navigator.clipboard.writeText(draft.sql);
      message.success(t('fuzhichenggong'));
    } catch {
      message.error(t('fuzhishibai'));
    }
  }

  return (
    <div className="yqt-source">
      <header>
        <Select
          aria-label={t('database')}
          placeholder={t('qingxianxuanzelaiyuanshujuku')}
          showSearch={{ optionFilterProp: 'label' }}
          options={connections?.map(({ id, name }) => ({ value: id, label: name }))}
          labelRender={connectionLabel}
          value={draft.data_source}
          onChange={(data_source) => onChange({ data_source })}
        />
        {!isEditing && (
          <Select
            aria-label={t('updateMode')}
            value={draft.connect_mode}
            options={([2, 1] as const).map((value) => ({ value, label: t(`updateModes.${value}`) }))}
            onChange={(connect_mode) => onChange({ connect_mode })}
          />
        )}
        <RunButton preview={preview}>{t('execute')}</RunButton>
        <Button icon={<CopyOutlined />} disabled={!draft.sql} onClick={() => void copy()}>
          {t('copySql')}
        </Button>
      </header>
      <Splitter>
        <Splitter.Panel min="50%">
          <SqlText value={draft.sql} onChange={(sql) => onChange({ sql })} />
        </Splitter.Panel>
        <Splitter.Panel defaultSize="32%" min="20%">
          <Parameters sql={draft.sql} params={draft.params} onChange={(params) => onChange({ params })} />
        </Splitter.Panel>
      </Splitter>
    </div>
  );
}

/** The editor keeps the text itself; the page needs to hear of it, and not to draw the text again. */
const SqlText = memo(
  ({ value, onChange }: { value: string; onChange(sql: string): void }) => (
    <CodeEditor language="sql" height="100%" value={value} onChange={onChange} />
  ),
  (before, after) => before.value === after.value,
);

interface ParametersProps {
  sql: string;
  params: SheetParam[];
  onChange(params: SheetParam[]): void;
}

/**
 * The comparison below leaves `onChange` out, since the panel passes a new function in each
 * render. An older one may therefore be called, which works because it sends nothing but `params`
 * and reads nothing from the draft of its render. `sql` has to be compared although it is not
 * shown: the refresh button merges with it and would otherwise use an old text.
 */
const Parameters = memo(
  ({ sql, params, onChange }: ParametersProps) => {
    const { t } = useTranslation('pages/sheetEditor');
    // `with` copies the array and replaces one entry. With three parameters, `change(1, { note:
    // 'x' })` keeps the first and the third object and gives a new array, by which the memo sees
    // that something changed.
    const change = (place: number, part: Partial<SheetParam>) =>
      onChange(params.with(place, { ...params[place]!, ...part }));
    return (
      <section className="yqt-source-params">
        <header>
          <h3>{t('params')}</h3>
          <Button
            type="text"
            size="small"
            icon={<ReloadOutlined />}
            onClick={() => onChange(mergeSqlParams(sql, params))}
          >
            {t('refreshParams')}
          </Button>
        </header>
        {params.length === 0 && <p>{t('paramsHint')}</p>}
        {params.map(({ key, name, value_type, default: usual, note }, place) => (
          <fieldset key={key}>
            <legend>{name}</legend>
            <Select
              size="small"
              aria-label={t('valueTypeOf', { name })}
              value={value_type}
              options={([1, 2] as const).map((value) => ({ value, label: t(`valueTypes.${value}`) }))}
              onChange={(type) => change(place, { value_type: type })}
            />
            <Input
              size="small"
              aria-label={t('defaultOf', { name })}
              placeholder={t('default')}
              value={usual}
              onChange={({ target }) => change(place, { default: target.value })}
            />
            <Input
              size="small"
              aria-label={t('noteOf', { name })}
              placeholder={t('note')}
              value={note}
              onChange={({ target }) => change(place, { note: target.value })}
            />
          </fieldset>
        ))}
      </section>
    );
  },
  (before, after) => before.params === after.params && before.sql === after.sql,
);

export const sqlSource = defineSource<SqlDraft>({
  type: SHEET.sql,
  label: 'kinds.sql',
  initial: () => ({ sql: '', params: [], connect_mode: 2 }),
  read(source) {
    // A source of another type gives an empty query. The mode is not taken from the source but set
    // to the same value as in a new draft.
    const { data_source, sql = '', params = [] } = source.type === 'db' ? source : {};
    return { data_source, sql, params, connect_mode: 2 };
  },
  write: ({ data_source, sql, params }) => ({ type: 'db', data_source: data_source ?? '', sql, params }),
  // Asks for the data source first and for the text second, so the user hears of one thing at a
  // time. A text of nothing but spaces or line breaks counts as empty.
  missing: ({ data_source, sql }) =>
    data_source === undefined || data_source === ''
      ? 'qingxianxuanzelaiyuanshujuku'
      : sql.trim()
        ? undefined
        : 'sqlRequired',
  // The text may have changed since the parameters were last refreshed. Merging here lets the
  // preview go out with parameters that follow from the current text, even if nobody pressed the
  // button.
  prepare: ({ sql, params }) => ({ params: mergeSqlParams(sql, params) }),
  done: 'SQLzhixingchenggong',
  failure: getSqlExecutionErrorMessage,
  // How a sheet stays current is changed beside its rows, once it is there.
  fields: ({ params, connect_mode }, isNew) => ({
    params,
    ...(isNew && { connect_mode, refresh_type: 1, refresh_interval: 60 }),
  }),
  assistant: {
    ...{ target: 'sql', scope: 'sql_editor', language: 'sql', showUploadDict: true },
    ...{ title: 'assistant.sql', placeholder: 'assistant.sqlHint' },
    code: ({ sql }) => sql,
    // Text and parameters change in one step; with the text alone, the list beside it would still
    // belong to the earlier query.
    withCode: ({ params }, sql) => ({ sql, params: mergeSqlParams(sql, params) }),
    // Brings back both fields that `withCode` replaces, so what the user had entered for the
    // parameters returns together with the text.
    restore: ({ sql, params }) => ({ sql, params }),
    resources({ data_source }, sheet) {
      // Without a data source the assistant is told nothing, not even of the sheet.
      if (data_source === undefined) return [];
      const datasource = { type: 'datasource', id: data_source, name: '当前数据源' };
      // A stored sheet is named in any case, a new one just when it has a note.
      return [datasource, ...(sheet.id === undefined ? newSheetResource(sheet) : [datasheetResource(sheet)])];
    },
  },
  Panel,
});
