/*
 * Describes the settings of the gantt chart, in one group for the table and one for the bars,
 * together with sample data to fill it. Titles are text keys, while the sample is translated as it
 * is built. Small helpers make the blocks that both groups need, and `ganttSchema` puts everything
 * together anew on each call.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import type { Block, TextKey } from '../../../../charts/core/definition/Block';
import { choice, colour, drawnFont, font, size } from '../../../../charts/core/definition/blocks/settings';
import { buildChartConfig } from '../../../../charts/core/definition/buildChartConfig';
import type { JsonConfig } from '../../../../charts/core/definition/ChartDefinition';
import { type DataBinding, FieldType } from '../../../../contracts/widget';
import { VIEW_MODE } from './renderer/TimeScale';

/**
 * Nests blocks under a key of their own. Inner keys such as `color` recur in the head, the cells
 * and the progress, and the outer key tells them apart.
 */
const part = (title: TextKey, key: string, ...colours: Block[]): Block => ({ title, key, children: colours });

/**
 * A function rather than a constant, so that the table and the chart each get their own blocks
 * instead of sharing objects.
 */
const head = (): Block =>
  part('biaotou', 'head', colour('biaotoubeijing', 'color'), colour('biaotouwenzi', 'fontColor'));

/**
 * Returns a list to be spread among the other children: the table puts it after its two cell
 * colours, the chart uses it alone.
 */
const stripes = (): Block[] => [colour('jishuhangyanse', 'oddColor'), colour('oushuhangyanse', 'evenColor')];

/**
 * Each task starts shortly before the previous one ends, as B does on 4 October while A runs to
 * the 5th, so the bars form overlapping steps. Progress falls from finished to barely begun.
 */
const SAMPLE_TASKS: readonly [name: string, start: string, end: string, progress: number][] = [
  ['A', '2023-10-01', '2023-10-05', 100],
  ['B', '2023-10-04', '2023-10-10', 80],
  ['C', '2023-10-09', '2023-10-13', 45],
  ['D', '2023-10-12', '2023-10-20', 20],
  ['E', '2023-10-18', '2023-10-27', 5],
];

function sample(): DataBinding {
  // The names are taken by position, so the order of the keys must match the order of the
  // variables. The cast is needed because `map` returns a list of unknown length.
  const [group, task, start, end, progress] = (
    ['qita', 'renwuming', 'kaishishijian', 'jieshushijian', 'jindu'] as const
  ).map((key) => chartshow.t(key)) as [string, string, string, string, string];
  // The name doubles as the uuid. Without a tag, spreading `undefined` adds nothing, so the field
  // has no `tag` property at all.
  const dimension = (name: string, tag?: string) => ({ name, uuid: name, type: FieldType.text, ...(tag && { tag }) });
  // The translated names are also the keys of every row, so the five must differ: two equal ones
  // would write to the same cell. The group has the same value throughout, which puts all the
  // tasks into one group.
  return {
    indexs: [dimension(group), ...[task, start, end].map((name) => dimension(name, 'custom'))],
    columns: [{ name: progress, uuid: progress, type: FieldType.number, aggregate: 1 }],
    data: SAMPLE_TASKS.map(([name, from, to, share]) => ({
      [group]: chartshow.t('zhanshiyi'),
      [task]: `${chartshow.t('renwu')} ${name}`,
      [start]: from,
      [end]: to,
      [progress]: share,
    })),
  };
}

/**
 * Has to be called rather than kept as a constant, because the sample takes its texts from the
 * translations current at that moment. The view values come from `VIEW_MODE`, so the choices stay
 * in step with the modes of the time scale.
 */
export const ganttSchema = (): JsonConfig =>
  buildChartConfig({
    chartConfig: [
      {
        title: 'renwubiao',
        key: 'table',
        children: [
          size('kuandu', 'width', [120, 1000], 300),
          head(),
          part('neirong', 'cell', colour('beijingyanse', 'color'), colour('wenziyanse', 'fontColor'), ...stripes()),
          colour('biankuangyanse', 'borderColor'),
          colour('gaoliangyanse', 'highlightColor'),
          font('font'),
        ],
      },
      {
        title: 'gantetu',
        key: 'gantt',
        children: [
          choice(
            'shitu',
            'model',
            [
              { name: 'xiaoshi', value: VIEW_MODE.HOUR },
              { name: 'sifenzhiyitian', value: VIEW_MODE.QUARTER_DAY },
              { name: 'bantian', value: VIEW_MODE.HALF_DAY },
              { name: 'tian', value: VIEW_MODE.DAY },
              { name: 'zhou', value: VIEW_MODE.WEEK },
              { name: 'yue', value: VIEW_MODE.MONTH },
              { name: 'nian', value: VIEW_MODE.YEAR },
            ],
            VIEW_MODE.DAY,
          ),
          head(),
          part('neirong', 'cell', ...stripes()),
          colour('biankuangyanse', 'borderColor'),
          part(
            'jindu',
            'progress',
            colour('yiwanchengyanse', 'color'),
            colour('weiwanchengyanse', 'bgColor'),
            colour('tiaoneiwenzi', 'fontColor'),
            colour('tiaowaiwenzi', 'bigColor'),
          ),
          drawnFont('font'),
        ],
      },
    ],
    dataConfig: sample(),
  });
