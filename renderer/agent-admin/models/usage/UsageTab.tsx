/*
 * Shows token usage as a daily trend and a table grouped by the dimensions the user picks. The
 * list page's conditions set the filter, the filter becomes the query, and the answer supplies
 * both the chart and the rows. Filtering is therefore done by the server, while the loaded rows
 * pass through a local data layer for the table. The columns follow the grouping, with the chosen
 * dimensions first and the metrics after them.
 */
import { Progress, Select, Tooltip } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Say } from '../../../locales/texts';
import { agentApi } from '../../../services/agent';
import type { TokenUsageRow } from '../../../services/agent/models';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import type { FieldProps, QueryCondition } from '../../../shell/ui/list/queryCondition';
import { useLocalTableData } from '../../../shell/ui/list/useLocalTableData';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import type { Query } from '../../../shell/ui/list/useTableData';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import { getUserDisplayName } from '../../../shell/ui/userName';
import { useUserOptions } from '../../parts/UserSelect';
import { PROVIDER_TYPES, providerTypeText } from '../providers/texts';
import type { TabProps } from '../tab';
import { TrendChart } from './TrendChart';
import { buildParams, cachedShare, DIMENSIONS, firstFilter, formatTokens } from './usage';
import './usage.css';

type Row = TokenUsageRow & { key: string };

/**
 * One shared array, so that an answer without results doesn't hand the table layer a new empty
 * list each time.
 */
const NO_ROWS: Row[] = [];

/** How many tokens the agents have used, by provider, model and user. */
export function UsageTab({ layout }: TabProps) {
  const { t } = useTranslation('pages/aiModuleManage');
  const { options: users } = useUserOptions();
  // Passed as a function, so React calls it once on mounting and the starting filter stays the
  // same from then on.
  const [first] = useState(firstFilter);
  const [filter, setFilter] = useState<Query>(first);
  const { group_by, date_from, date_to, provider_type, model_name, user_id } = filter;
  // An empty choice falls back to the starting grouping, so there is something to group by even
  // after [] or a reset.
  const groupBy = useMemo(() => ((group_by as string[])?.length ? (group_by as string[]) : first.group_by), [group_by]);
  const query = buildParams({
    groupBy,
    dateRange: [date_from, date_to] as string[],
    providerType: provider_type as string,
    modelName: model_name as string,
    userId: user_id as number,
  });
  // The query is a new object on each render, but its JSON is the same text as long as the filter
  // is, which makes it fit to serve as the key.
  const { value, loading, hasFailed, reload } = useLoaded(JSON.stringify(query), () => agentApi.getTokenUsage(query));
  // Rows have no id, so the key is made of the values they are grouped by: provider_type
  // "self_hosted" and user_id 7 give ["self_hosted",7]. JSON keeps the parts separate and the
  // number 7 apart from the text "7". A changed grouping doesn't rekey the rows until a new value
  // arrives.
  const rows = useMemo(
    () => value?.results?.map((row) => ({ ...row, key: JSON.stringify(groupBy.map((name) => row[name])) })) ?? NO_ROWS,
    [value],
  );
  const { dataLayer } = useLocalTableData(rows);

  const conditions = useMemo<QueryCondition[]>(
    () => [
      {
        key: 'group_by',
        label: t('usage.groupBy'),
        type: 'custom',
        width: 280,
        // The value is taken out of the field's props only to give it the type the select needs.
        // The rest is passed on unchanged.
        render: ({ value: chosen, ...field }: FieldProps) => (
          <Select
            {...field}
            mode="multiple"
            value={chosen as string[]}
            options={DIMENSIONS.map((name) => ({ value: name, label: t(`dimensions.${name}`) }))}
          />
        ),
      },
      {
        key: 'period',
        label: t('usage.period'),
        type: 'dateRange',
        width: 320,
        dateKey: ['date_from', 'date_to'],
      },
      { key: 'model_name', label: t('dimensions.model_name') },
      {
        key: 'provider_type',
        label: t('dimensions.provider_type'),
        type: 'select',
        options: PROVIDER_TYPES.map((type) => ({ value: type, label: providerTypeText(type, t) })),
      },
      {
        key: 'user_id',
        label: t('dimensions.user_id'),
        type: 'select',
        showSearch: true,
        optionFilterProp: 'label',
        options: users ?? [],
      },
    ],
    [t, users],
  );

  // Keeps the local layer for the rows but replaces its querying, resetting and refreshing. A
  // search thus changes the filter and asks the server, and the loading state covers the request
  // as well.
  const list = useModernListPage<Row>({
    columns: useMemo(() => usageColumns(groupBy, t), [groupBy, t]),
    queryConditions: conditions,
    storageKey: 'ai-usage-visible-columns-v1',
    rowKey: 'key',
    dataLayer: useMemo(
      () => ({
        ...dataLayer,
        initialValues: first,
        loading: loading || dataLayer.loading,
        hasFailed,
        refresh: reload,
        handleQuery: setFilter,
        // Clears the dates and the other conditions instead of going back to the starting filter.
        // The grouping still falls back to the starting one.
        handleReset: () => setFilter({}),
      }),
      [dataLayer, first, loading, hasFailed, reload],
    ),
  });

  return (
    <ModernListLayout {...layout} {...list.layoutProps}>
      <div className="yqt-admin-usage">
        <TrendChart days={value?.trend ?? []} />
        <DynamicTable {...list.tableProps} />
      </div>
    </ModernListLayout>
  );
}

const METRICS = ['prompt_tokens', 'cached_tokens', 'completion_tokens', 'total_tokens', 'cost'] as const;

/**
 * Builds the columns anew for each grouping. Every name serves as column key, row field and part
 * of the text key.
 */
function usageColumns(groupBy: readonly string[], t: Say<'pages/aiModuleManage'>): DynamicColumn<Row>[] {
  return [
    ...groupBy.map((name) => ({
      key: name,
      title: t(`dimensions.${name as (typeof DIMENSIONS)[number]}`),
      dataIndex: name,
      width: 180,
      sorter: true,
      render: (value: unknown, row: Row) => dimensionText(name, value, row, t),
    })),
    ...METRICS.map((name) => ({
      key: name,
      title: t(`metrics.${name}`),
      dataIndex: name,
      width: name === 'cached_tokens' ? 200 : 125,
      align: 'right' as const,
      sorter: true,
      render: (value: unknown, row: Row) => {
        // A missing or unreadable cost becomes 0.00, and 1.239 is shown as 1.24.
        if (name === 'cost') return (Number(value) || 0).toFixed(2);
        // The cached count is set against the same row's prompt tokens, so this cell needs the
        // whole row.
        return name === 'cached_tokens' ? <Cached tokens={value} of={row.prompt_tokens} /> : formatTokens(value);
      },
    })),
  ];
}

/**
 * Chooses how a grouping value is shown. The check for empty values comes first, so that the
 * branches after it have something to show.
 */
function dimensionText(name: string, value: unknown, row: Row, t: Say<'pages/aiModuleManage'>) {
  // Compared one by one because 0 and false are values too and mustn't turn into a dash.
  if (value === undefined || value === null || value === '') return <span className="yqt-admin-empty">-</span>;
  if (name === 'provider_type') return providerTypeText(value, t);
  // Falls back to the bare id when no name can be found for the user.
  if (name === 'user_id') return getUserDisplayName(userOf(row)) ?? String(value);
  if (name === 'model_name') return <span className="yqt-admin-model">{String(value)}</span>;
  return String(value);
}

/**
 * Takes the nested user if there is one, and otherwise the row itself, whose own fields may then
 * supply the name.
 */
const userOf = (row: Row) => (typeof row.user === 'object' ? row.user : row) as object;

/**
 * Cached tokens with their share of the input, as a bar and a rounded percentage. For a share of
 * 37.46 the tooltip says 37.5 and the cell 37%. The bar stops at 100, while the two figures show a
 * higher share as it is.
 */
function Cached({ tokens, of }: { tokens: unknown; of: unknown }) {
  const { t } = useTranslation('pages/aiModuleManage');
  const share = cachedShare(tokens, of);
  return (
    <Tooltip title={t('usage.shareOfInput', { share: share.toFixed(1) })}>
      <span className="yqt-admin-cached">
        {formatTokens(tokens)}
        <Progress percent={Math.min(100, share)} size="small" showInfo={false} />
        {Math.round(share)}%
      </span>
    </Tooltip>
  );
}
