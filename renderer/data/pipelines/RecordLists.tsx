/*
 * Fills two tables, one of quality results and one of data assets, and hands each to LiteList with
 * a load function and columns. Both get their load function from useRecords, which reads the rows
 * and the pipelines side by side, narrows the rows to the pipeline in the context and adds names
 * through withNames. The columns are rebuilt when t changes.
 */
import { Progress, Tag } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { DataAsset, QualityResult } from '../../contracts/pipelines';
import { listAssets, listPipelines, listQuality } from '../../services/pipeline';
import { liteColumns, type Named, withNames } from './columns';
import { LiteList } from './LiteList';
import { useWpgsLiteContext } from './usePipelineFrame';

/** Reads records with the names of their pipelines, those of the one that the address names. */
function useRecords<Row extends { pipeline_definition?: string | number }>(read: () => Promise<Row[]>) {
  const { pipeline } = useWpgsLiteContext();
  return async () => {
    const [rows, pipelines] = await Promise.all([read(), listPipelines()]);
    // The row may hold its id as a number while the context holds text, so 7 becomes "7" before
    // the comparison. With no pipeline in the context the rows stay whole.
    const own = pipeline ? rows.filter((row) => String(row.pipeline_definition) === pipeline) : rows;
    return withNames(own, pipelines);
  };
}

/** Whether the extracted rows keep their rules. */
export function QualityList() {
  const { t } = useTranslation('pages/wpgsLite');
  const load = useRecords(listQuality);
  const columns = useMemo(() => {
    const { text, time, status, column } = liteColumns<QualityResult & Named>(t);
    return [
      text('rule', 'rule', 200),
      text('pipeline_name', 'pipeline'),
      text('resource', 'resource'),
      status(),
      column('score', 'score', 180, {
        // A score that Number turns into NaN counts as 0, while "85" gives 85. Any state but
        // failed leaves Progress to pick its own status.
        render: (score, { status: state }) => (
          <Progress percent={Number(score) || 0} size="small" status={state === 'failed' ? 'exception' : undefined} />
        ),
      }),
      time('checked_at', 'checkedAt'),
    ];
  }, [t]);
  return <LiteList view="quality" load={load} columns={columns} />;
}

/** The tables that pipelines have filled. */
export function AssetList() {
  const { t } = useTranslation('pages/wpgsLite');
  const load = useRecords(listAssets);
  const columns = useMemo(() => {
    const { text, number, time, status, column } = liteColumns<DataAsset & Named>(t);
    return [
      text('name', 'name', 220),
      text('pipeline_name', 'pipeline'),
      text('layer', 'layer', 90),
      status(),
      number('rows', 'rows'),
      column('tags', 'tags', 180, {
        sorter: false,
        // Tags that are not an array show as an empty cell. The tag is also the React key, so it
        // should be unique within its row.
        render: (tags) => (Array.isArray(tags) ? tags : []).map((tag) => <Tag key={tag}>{tag}</Tag>),
      }),
      time('update_time', 'updated'),
    ];
  }, [t]);
  return <LiteList view="assets" load={load} columns={columns} />;
}
