/*
 * Lists the fields of a connector's document types in a drawer, with a search and filters that the
 * server applies. Fields first loads the document types; the type in use and the filter then drive
 * an effect that reads the catalogue. The refresh button asks the server for a renewed catalogue
 * instead. Both take a number from the shared counter `turn`, and an answer changes the catalogue
 * only while its number is still the newest. The table pages locally through what was read.
 */
import { CopyOutlined, ReloadOutlined } from '@ant-design/icons';
import { Alert, Button, Checkbox, Drawer, Input, Segmented, Select, Tag } from 'antd';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import type { Say } from '../../locales/texts';
import type { BillField, FieldCatalogue, FieldFilter } from '../../services/agent/connectors';
import { quietAgentApi } from '../../services/agent/quietApi';
import { failureText } from '../../shell/core/failures';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { LoadFailed } from '../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { formatTime } from '../../shell/ui/list/formatTime';
import { useLocalTableData } from '../../shell/ui/list/useLocalTableData';
import type { DynamicColumn } from '../../shell/ui/table/columns';
import { DynamicTable } from '../../shell/ui/table/DynamicTable';
import './connectors.css';

/**
 * What a connector's drawer is given; the drawer for table bases takes the same. Without a
 * connector only the empty drawer with its title is rendered.
 */
export interface ConnectorDrawerProps {
  open: boolean;
  connector?: { id: Id; name?: string };
  onClose(): void;
}

/**
 * The order here is the order of the segments on screen, and each value also names its text under
 * `scopes`.
 */
const SCOPES = ['all', 'head', 'entry'] as const;
/**
 * One shared array, so that the table data gets the same reference on each render while there is
 * no catalogue; a literal [] would be a new one every time.
 */
const NO_FIELDS: BillField[] = [];

/** Which fields the documents of a business application have, and which of them agents may write. */
export function KingdeeFieldsDrawer({ open, connector, onClose }: ConnectorDrawerProps) {
  const { t } = useTranslation('components/connectorResources');
  return (
    <Drawer
      open={open}
      size={1080}
      title={`${t('fields.title')} ${connector?.name ?? ''}`}
      destroyOnHidden
      onClose={onClose}
    >
      {connector && <Fields key={connector.id} connector={connector.id} />}
    </Drawer>
  );
}

/** Lives as long as the drawer is open, with one connector. */
function Fields({ connector }: { connector: Id }) {
  const { t } = useTranslation('components/connectorResources');
  const message = useMessage();
  // The document types are loaded once for the connector; their failure replaces the table with a
  // retry, while a failure to read fields shows as an alert above it.
  const types = useLoaded(connector, quietAgentApi.getKingdeeConnectorBillTypes);
  const [chosenType, setChosenType] = useState<string>();
  // The user's choice wins, otherwise the first type stands in: with types A and B loaded and
  // nothing chosen it is A. It is undefined until the types are there, and then neither the effect
  // nor refresh asks for anything.
  const type = chosenType ?? types.value?.[0]?.document_type;
  // Each control replaces the whole object, and the new reference makes the effect read again. No
  // control changes the limit of 200, which at 50 rows a page makes at most four pages if the
  // server keeps to it.
  const [filter, setFilter] = useState<FieldFilter>({ q: '', entity_scope: 'all', writable_only: false, limit: 200 });
  const [catalogue, setCatalogue] = useState<FieldCatalogue | null>(null);
  const [error, setError] = useState('');
  const [isLoading, setLoading] = useState(false);
  // Apart from isLoading, because a refresh turns the button's spinner while the table keeps its
  // rows without a loading state.
  const [isRefreshing, setRefreshing] = useState(false);
  /** Of readings and refreshes alike only the newest may change what is shown. */
  const turn = useRef(0);

  // Reads the catalogue whenever the connector, the type or the filter changes. Say the first
  // reading has number 1: a new filter makes the cleanup count to 2 and the next reading take 3,
  // so a late answer to number 1 is dropped.
  useEffect(() => {
    if (!type) return;
    turn.current += 1;
    const own = turn.current;
    const isNewest = () => own === turn.current;
    // The timer has no delay, so it doesn't wait for a pause in typing. It only puts the request
    // off until the current work is done, and a cleanup before that cancels it unsent.
    const timer = setTimeout(async () => {
      setLoading(true);
      setError('');
      try {
        const answer = await quietAgentApi.getKingdeeConnectorFields(connector, { document_type: type, ...filter });
        if (isNewest()) setCatalogue(answer);
      } catch (failure) {
        const text = await failureText(failure, t('fields.readFailed'));
        // The turn is checked after the failure's text was awaited, since a newer reading may have
        // begun in the meantime.
        if (!isNewest()) return;
        // A failed reading empties the table, because the old rows belong to another type or
        // filter.
        setCatalogue(null);
        setError(text);
      } finally {
        // An overtaken reading leaves the loading state alone, as that now belongs to whoever took
        // the turn.
        if (isNewest()) setLoading(false);
      }
    });
    return () => {
      clearTimeout(timer);
      // Makes an answer under way outdated, also when the component goes away. If a refresh has
      // taken the turn since, the numbers differ and the refresh keeps it.
      if (isNewest()) turn.current += 1;
    };
  }, [connector, type, filter, t]);

  // Takes the turn at once, so a reading under way can no longer overwrite the renewed catalogue.
  // It uses the type and filter of the moment of the click; if either changes meanwhile, the
  // answer isn't shown, though the message still reports success.
  async function refresh(): Promise<void> {
    if (!type) return;
    turn.current += 1;
    const own = turn.current;
    setRefreshing(true);
    // The overtaken reading won't clear its loading state any more, so it has to be done here or
    // the table would spin on.
    setLoading(false);
    setError('');
    try {
      const answer = await quietAgentApi.refreshKingdeeConnectorFields(connector, type, filter);
      if (own === turn.current) setCatalogue(answer);
      message.success(t('fields.refreshed'));
    } catch (failure) {
      const text = await failureText(failure, t('fields.refreshFailed'));
      // Unlike after a failed reading the catalogue stays, since its rows still fit the chosen
      // type and filter.
      if (own === turn.current) setError(text);
      message.error(text);
    } finally {
      // Cleared whatever the turn, because only refresh sets this state; otherwise the button
      // would spin on after a change of filter.
      setRefreshing(false);
    }
  }

  const fields = catalogue?.fields ?? NO_FIELDS;
  const { dataLayer } = useLocalTableData<BillField>(fields, { pageSize: 50 });
  // Memoised so that the columns keep their identity between renders. When the browser refuses the
  // clipboard nothing is shown; the empty handler keeps that from becoming an unhandled rejection.
  const columns = useMemo(
    () =>
      fieldColumns(t, (key) =>
        navigator.clipboard.writeText(key).then(
          () => message.success(t('copied')),
          () => {},
        ),
      ),
    [t, message],
  );
  return (
    <div className="yqt-resource-drawer">
      <header>
        <Select
          showSearch={{ optionFilterProp: 'label' }}
          loading={types.loading}
          aria-label={t('fields.billType')}
          value={type}
          options={types.value?.map(({ document_type, name }) => ({
            value: document_type,
            label: name ?? document_type,
          }))}
          onChange={setChosenType}
        />
        <Input.Search
          allowClear
          placeholder={t('fields.search')}
          value={filter.q}
          onChange={({ target }) => setFilter({ ...filter, q: target.value })}
        />
        <Segmented
          value={filter.entity_scope}
          options={SCOPES.map((value) => ({ value, label: t(`scopes.${value}`) }))}
          onChange={(entity_scope) => setFilter({ ...filter, entity_scope })}
        />
        <Checkbox
          checked={filter.writable_only}
          onChange={({ target }) => setFilter({ ...filter, writable_only: target.checked })}
        >
          {t('fields.writableOnly')}
        </Checkbox>
        <Button icon={<ReloadOutlined />} loading={isRefreshing} disabled={!type} onClick={() => void refresh()}>
          {t('fields.refresh')}
        </Button>
      </header>
      <p>
        {t('fields.facts', {
          count: catalogue?.total ?? fields.length,
          time: formatTime(catalogue?.synced_at) || t('fields.notYet'),
        })}
      </p>
      {error && <Alert type="error" showIcon title={error} />}
      {types.hasFailed ? (
        <LoadFailed title={t('fields.readFailed')} onRetry={types.reload} />
      ) : (
        <div>
          <DynamicTable
            columns={columns}
            dataSource={dataLayer.dataSource}
            rowKey="key"
            loading={isLoading || types.loading}
            density="auto"
            tableScrollX={1200}
            subject={`${type} ${JSON.stringify(filter)}`}
            pagination={{ ...dataLayer.pagination, onChange: dataLayer.handlePageChange }}
          />
        </div>
      )}
    </div>
  );
}

/**
 * Builds the columns outside the component; what copy returns is ignored, so it has to deal with
 * its own failure.
 */
function fieldColumns(
  t: Say<'components/connectorResources'>,
  copy: (key: string) => unknown,
): DynamicColumn<BillField>[] {
  // One key serves as column key, data property and name of the title. A missing value counts as
  // no: undefined gives an uncoloured tag.
  const flag = (key: 'required' | 'queryable' | 'writable'): DynamicColumn<BillField> => ({
    key,
    title: t(`columns.${key}`),
    dataIndex: key,
    width: 80,
    render: (value) => <Tag color={value ? 'green' : undefined}>{t(value ? 'yes' : 'no')}</Tag>,
  });
  return [
    {
      key: 'label',
      title: t('columns.label'),
      width: 180,
      fixed: 'left',
      // The key stands in for a missing or empty label, and only an exact true brings the tag for
      // custom fields.
      render: (_value, { label, key, is_custom }) => (
        <>
          {label || key} {is_custom === true && <Tag color="blue">{t('custom')}</Tag>}
        </>
      ),
    },
    {
      key: 'key',
      title: t('columns.key'),
      dataIndex: 'key',
      width: 200,
      render: (_value, { key }) => (
        <>
          <code>{key}</code>
          <Button
            type="text"
            size="small"
            icon={<CopyOutlined />}
            aria-label={`${t('copy')} ${key}`}
            onClick={() => copy(key)}
          />
        </>
      ),
    },
    {
      key: 'entity',
      title: t('columns.entity'),
      width: 180,
      // The first name that isn't empty is shown. Any scope but 'head', a missing one included, is
      // labelled as an entry.
      render: (_value, { entity, entity_label, entity_key, entity_scope }) => (
        <>
          {entity || entity_label || entity_key}
          <small>
            {[t(entity_scope === 'head' ? 'scopes.head' : 'scopes.entry'), entity_key].filter(Boolean).join(' · ')}
          </small>
        </>
      ),
    },
    flag('required'),
    flag('queryable'),
    flag('writable'),
    {
      key: 'lookup_form_id',
      title: t('columns.lookup'),
      width: 140,
      render: (_value, { lookup_form_id }) => lookup_form_id || '-',
    },
    {
      key: 'write_policy_reason',
      title: t('columns.restriction'),
      width: 180,
      render: (_value, { write_policy_reason }) => write_policy_reason || '-',
    },
    {
      key: 'value_type',
      title: t('columns.type'),
      width: 110,
      // A type code of 0 is still shown, since only undefined and an empty text are left out.
      render: (_value, { value_type, field_type_code }) => (
        <>
          {value_type || t('unknown')}
          {field_type_code !== undefined && field_type_code !== '' && <small>{field_type_code}</small>}
        </>
      ),
    },
  ];
}
