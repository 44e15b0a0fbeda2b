import { type Cell, number, type SampleTable, text } from '../../store/tables';

/** From the visit of the shop to the payment, with what share goes on from each step. */
const STEPS: [step: string, share: number][] = [
  ['访问', 1],
  ['注册', 0.62],
  ['加入购物车', 0.55],
  ['下单', 0.7],
  ['付款', 0.88],
];
const CHANNELS: [channel: string, visits: number][] = [
  ['官网', 18_400],
  ['小程序', 26_100],
  ['门店', 7300],
];

function* steps(): Generator<Cell[]> {
  for (const [channel, visits] of CHANNELS) {
    let people = visits;
    for (const [step, share] of STEPS) {
      people = Math.round(people * share);
      yield [step, channel, people];
    }
  }
}

export const conversions: SampleTable = {
  id: 114,
  name: '转化',
  folder: '销售',
  columns: [text('步骤'), text('渠道'), number('人数')],
  rows: steps,
};
