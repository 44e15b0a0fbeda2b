/*
 * Builds three entries, each a chart configuration with a text, and passes both wordings of every
 * label through `say`. An entry's text leads over to the chart of the next one: the sentence about
 * the three categories stands with the line chart and announces the pie, so the order of the
 * entries matters. The formatters are strings, either templates or the source of a function, which
 * keeps the configurations free of real functions and fit for JSON.
 */
import type { Say } from './stage';

/**
 * The category at a position labels the value at the same position of the line, so this list and
 * the six values must change together.
 */
const MONTHS = [1, 2, 3, 4, 5, 6];

/** Charts with their explanations, configured as agents do it: formatters are functions in a text. */
export const answerCharts = (say: Say) => [
  {
    config: {
      title: { text: say('每月销售额', 'Sales by month'), link: 'https://example.com/report' },
      tooltip: { trigger: 'axis', formatter: 'function (items) { return items[0].name; }' },
      xAxis: { type: 'category', data: MONTHS.map((month) => say(`${month}月`, `Month ${month}`)) },
      yAxis: {
        type: 'value',
        axisLabel: {
          formatter: say(
            "function (value) { return value / 10000 + '万'; }",
            "function (value) { return value / 1000000 + 'M'; }",
          ),
        },
      },
      series: [{ type: 'line', smooth: true, data: [3520000, 3490000, 3610000, 3740000, 3910000, 4210000] }],
    },
    text: say('三类产品的占比相近：', 'The three categories have similar parts:'),
  },
  {
    config: {
      tooltip: { trigger: 'item', formatter: '{b}<br/>{c}（{d}%）' },
      legend: { bottom: 0 },
      series: [
        {
          type: 'pie',
          radius: ['40%', '65%'],
          data: [
            { name: say('办公家具', 'Furniture'), value: 182 },
            { name: say('办公用品', 'Supplies'), value: 181 },
            { name: say('电子设备', 'Devices'), value: 186 },
          ],
        },
      ],
    },
    text: say('华东的销售额最高：', 'East sells the most:'),
  },
  {
    config: {
      xAxis: {
        type: 'value',
        axisLabel: { formatter: say('(value) => (value / 10000).toFixed(0)', "(value) => value / 1000 + 'K'") },
      },
      yAxis: { type: 'category', data: [say('西南', 'Southwest'), say('华南', 'South'), say('华东', 'East')] },
      series: [{ type: 'bar', data: [611000, 974000, 1286000], label: { show: true, formatter: '{c}' } }],
    },
    text: say('需要的话，我可以把这些图做成一个页面。', 'I can make a page of these charts if you like.'),
  },
];
