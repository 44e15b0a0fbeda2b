import type { Id } from '../../contracts/widget';
import type { Say, TextKey } from '../../locales/texts';
import { formatTime } from '../../shell/ui/list/formatTime';
import type { DynamicColumn } from '../../shell/ui/table/columns';
import { PipelineStatus } from './PipelineStatus';

/** Of whatever belongs to a pipeline, with that one's name. */
export interface Named {
  id: Id;
  pipeline_name: string;
}

/** Adds the names of the pipelines; one that is gone goes by its id. */
export function withNames<Row extends { pipeline_definition?: Id }>(
  rows: readonly Row[],
  pipelines: readonly { id: Id; name: string }[],
): (Row & { pipeline_name: string })[] {
  const names = new Map(pipelines.map(({ id, name }) => [String(id), name]));
  return rows.map((row) => ({
    ...row,
    pipeline_name: names.get(String(row.pipeline_definition)) ?? String(row.pipeline_definition ?? '-'),
  }));
}

/** The columns of these lists by what they hold. */
export function liteColumns<Row extends object>(t: Say<'pages/wpgsLite'>) {
  type Name = keyof Row & string;
  type Text = TextKey<'pages/wpgsLite'>;
  const column = (key: Name, title: Text, width: number, more: DynamicColumn<Row> = {}): DynamicColumn<Row> => ({
    key,
    title: t(title),
    dataIndex: key,
    width,
    sorter: true,
    ...more,
  });
  return {
    text: (key: Name, title: Text, width = 160) => column(key, title, width),
    number: (key: Name, title: Text, width = 100) => column(key, title, width, { align: 'right' }),
    time: (key: Name, title: Text) =>
      column(key, title, 140, { render: (time) => formatTime(time as string | undefined) }),
    status: (key: Name = 'status' as Name) =>
      column(key, 'status.title', 100, { render: (status) => <PipelineStatus status={status as string} /> }),
    column,
  };
}
