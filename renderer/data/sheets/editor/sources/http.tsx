/*
 * Lets a sheet take its rows from an HTTP interface that is reached through a stored connection.
 * The panel edits a flat draft of the request: method, path, query, headers, body, response format
 * and pagination. `parseHttpRequestConfig` makes that draft from a stored `request_config`, and
 * `requestConfigOf` builds the config again for the preview and the record. The body exists as
 * rows and as raw text, and `switchBody` has to run whenever the view changes from one to the
 * other.
 */
import { Input, Segmented, Select } from 'antd';
import { useTranslation } from 'react-i18next';
import { SHEET } from '../../../../contracts/data';
import type { Id } from '../../../../contracts/widget';
import { getAvailableExternalConnections } from '../../../../services/externalConnection';
import { CodeEditor } from '../../../../shell/ui/editor/CodeEditor';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { NumberInput } from '../../../../shell/ui/form/NumberInput';
import { useLoaded } from '../../../../shell/ui/hooks/useLoaded';
import { RowList, Setting } from '../../../parts/Setting';
import { httpFailureMessage } from '../failures';
import {
  HTTP_JSON_BODY_INVALID,
  type HttpFields,
  type NamedValue,
  newHttpFields,
  newRow,
  parseHttpRequestConfig,
  requestConfigOf,
  switchBody,
} from '../httpConfig';
import { defineSource, type SourcePanelProps } from './kind';
import { RunButton } from './RunButton';

interface HttpDraft extends HttpFields {
  /**
   * Held as a string whatever the type of the stored id, because the select's options and the
   * lookup of the connection compare strings. It becomes an `Id` again in `write`.
   */
  connection_id?: string;
  /** Which of the two bodies shows. */
  bodyView: 'rows' | 'raw';
}

const readConnections = () => getAvailableExternalConnections({ connection_type: 'http_api' });

interface RowsSettingProps {
  label: string;
  rows: NamedValue[];
  onChange(rows: NamedValue[]): void;
  note?: string;
}

/**
 * Edits a list of name and value pairs; the query, the headers and the row view of the body share
 * it. `onChange` receives the whole list, so the caller can put it into the draft as it is.
 */
function RowsSetting({ label, rows, onChange, note }: RowsSettingProps) {
  const { t } = useTranslation('pages/sheetEditor');
  return (
    <Setting label={label} note={note}>
      <RowList<NamedValue> rows={rows} newRow={newRow} addText={t('addRow')} onChange={onChange}>
        {(row, change) => (
          <>
            <Input
              aria-label={t('rowName')}
              placeholder={t('rowName')}
              value={row.name}
              onChange={({ target }) => change({ name: target.value })}
            />
            <Input
              aria-label={t('rowValue')}
              placeholder={t('rowValue')}
              value={row.value}
              onChange={({ target }) => change({ value: target.value })}
            />
          </>
        )}
      </RowList>
    </Setting>
  );
}

/**
 * Keys of `pagination` and, at the same time, endings of the `pages.*` text keys, so a name added
 * here needs both. The inputs appear in this order and take whole numbers from 1 up.
 */
const PAGE_NUMBERS = ['page_start', 'page_size', 'max_pages', 'max_rows'] as const;

/**
 * The body is drawn for POST alone. Changing the method sends just the method, so rows or text
 * entered before a change to GET are still in the draft when the user goes back to POST.
 */
function Panel({ draft, onChange, preview }: SourcePanelProps<HttpDraft>) {
  const { t } = useTranslation('pages/sheetEditor');
  const message = useMessage();
  const connections = useLoaded('connections', readConnections).value;
  // Serves to show the base address before the path. The ids are compared as strings: a connection
  // with the id 7 matches the draft's '7'. Until the list has been read nothing is found and the
  // prefix stays away.
  const connection = connections?.find(({ id }) => String(id) === draft.connection_id);
  const { pagination } = draft;
  // A change replaces whole fields of the draft, so the other pagination values have to go along:
  // `page({ max_pages: 5 })` keeps the mode and the page size as they were.
  const page = (part: Partial<typeof pagination>) => onChange({ pagination: { ...pagination, ...part } });

  function showBody(bodyView: 'rows' | 'raw'): void {
    try {
      // `switchBody` runs before `onChange` is called. When it throws, neither the bodies nor the
      // view change, and the user stays with the text that has to be mended.
      onChange({ ...switchBody(draft, bodyView), bodyView });
    } catch (error) {
      // `switchBody` marks a body that is not valid JSON by the error's message, not by a class of
      // its own. Any other error gets the general words for a failure.
      const isBroken = (error as Error).message === HTTP_JSON_BODY_INVALID;
      message.warning(t(isBroken ? 'HTTPJSONBodywuxiao' : 'shibai'));
    }
  }

  return (
    <div className="yqt-source yqt-source-http">
      <header>
        <Select
          aria-label={t('connection')}
          placeholder={t('qingxuanzHTTPshouquanlianjie')}
          showSearch={{ optionFilterProp: 'label' }}
          options={connections?.map(({ id, name }) => ({ value: String(id), label: name }))}
          value={draft.connection_id}
          onChange={(connection_id) => onChange({ connection_id })}
        />
        <Select
          className="yqt-source-method"
          aria-label={t('method')}
          value={draft.method}
          options={['GET', 'POST'].map((value) => ({ value, label: value }))}
          onChange={(method) => onChange({ method })}
        />
        <Input
          aria-label={t('path')}
          placeholder={t('path')}
          prefix={connection && <small>{String(connection.config.base_url ?? '')}</small>}
          value={draft.path}
          onChange={({ target }) => onChange({ path: target.value })}
        />
        <RunButton preview={preview}>{t('test')}</RunButton>
      </header>
      <div className="yqt-source-columns">
        <div>
          <RowsSetting label={t('query')} rows={draft.query} onChange={(query) => onChange({ query })} />
          <RowsSetting label={t('headers')} rows={draft.headers} onChange={(headers) => onChange({ headers })} />
          {draft.method === 'POST' && (
            <>
              <Segmented
                size="small"
                aria-label={t('body')}
                value={draft.bodyView}
                options={(['rows', 'raw'] as const).map((value) => ({ value, label: t(`bodyViews.${value}`) }))}
                onChange={showBody}
              />
              {draft.bodyView === 'rows' ? (
                <RowsSetting
                  label={t('body')}
                  note={t('bodyHint')}
                  rows={draft.bodyParams}
                  onChange={(bodyParams) => onChange({ bodyParams })}
                />
              ) : (
                <CodeEditor minimal height={140} value={draft.body} onChange={(body) => onChange({ body })} />
              )}
            </>
          )}
        </div>
        <div>
          <Setting label={t('responseFormat')}>
            {(id) => (
              <Select
                id={id}
                value={draft.responseFormat}
                options={[
                  { value: 'json', label: 'JSON' },
                  { value: 'xml', label: 'XML' },
                ]}
                onChange={(responseFormat) => onChange({ responseFormat })}
              />
            )}
          </Setting>
          <Setting label={t('recordsPath')} note={t('recordsPathHint')}>
            {(id) => (
              <Input
                id={id}
                placeholder="data.items"
                value={draft.recordsPath}
                onChange={({ target }) => onChange({ recordsPath: target.value })}
              />
            )}
          </Setting>
          <Setting label={t('pagination')}>
            {(id) => (
              <Select
                id={id}
                value={pagination.mode}
                options={(['none', 'page'] as const).map((value) => ({ value, label: t(`paginations.${value}`) }))}
                onChange={(mode) => page({ mode })}
              />
            )}
          </Setting>
          {pagination.mode === 'page' && (
            <div className="yqt-source-pages">
              {(['page_param', 'page_size_param'] as const).map((name) => (
                <Setting key={name} label={t(`pages.${name}`)}>
                  {(id) => (
                    <Input id={id} value={pagination[name]} onChange={({ target }) => page({ [name]: target.value })} />
                  )}
                </Setting>
              ))}
              {PAGE_NUMBERS.map((name) => (
                <Setting key={name} label={t(`pages.${name}`)}>
                  {(id) => (
                    <NumberInput
                      id={id}
                      min={1}
                      precision={0}
                      value={pagination[name]}
                      onChange={(value) => page({ [name]: value })}
                    />
                  )}
                </Setting>
              ))}
            </div>
          )}
        </div>
      </div>
    </div>
  );
}

export const httpSource = defineSource<HttpDraft>({
  type: SHEET.http,
  label: 'kinds.http',
  initial: () => ({ ...newHttpFields(), bodyView: 'rows' }),
  read(source) {
    const { connection_id, request_config } = source.type === 'http_api' ? source : {};
    // For a source of another type `request_config` is undefined here, so the parser has to accept
    // that and still give a full set of fields.
    const fields = parseHttpRequestConfig(request_config);
    // Which view was open is not read from the record but told from the body: a text that is not
    // empty opens as raw, otherwise the rows show. A missing connection stays undefined, since
    // `String` would turn it into the word 'undefined', which `missing` would take for a choice.
    return {
      ...fields,
      connection_id: connection_id === undefined ? undefined : String(connection_id),
      bodyView: fields.body ? 'raw' : 'rows',
    };
  },
  // Takes the connection out, as it stands beside the config and not in it; the remaining fields
  // go to `requestConfigOf`. Without a connection an empty string is written.
  write: ({ connection_id = '', ...fields }) => ({
    ...{ type: 'http_api', connection_id: connection_id as Id, request_config: requestConfigOf(fields) },
  }),
  // Tests for any empty value, because a draft that was written without a connection comes back
  // from `read` with '' and not with undefined.
  missing: ({ connection_id }) => (connection_id ? undefined : 'qingxuanzHTTPshouquanlianjie'),
  done: 'HTTPjiekouceshichenggong',
  failure: httpFailureMessage,
  sendsColumns: true,
  Panel,
});
