import { repeatable } from '../../random';
import { type Cell, number, type SampleTable, text } from '../../store/tables';

const ORDERS = 50_000;

/** How much people spend and how long they wait, by where they order. */
const CHANNELS = [
  { name: '门店', amount: 180, spread: 0.5, hours: 2 },
  { name: '网店', amount: 260, spread: 0.7, hours: 38 },
  { name: '小程序', amount: 120, spread: 0.6, hours: 20 },
  { name: '大客户', amount: 900, spread: 0.35, hours: 60 },
];

function* orders(): Generator<Cell[]> {
  const random = repeatable(112);
  /** Mostly near 0, and seldom beyond 2. */
  const bell = () => random() + random() + random() + random() - 2;
  for (let order = 0; order < ORDERS; order++) {
    const { name, amount, spread, hours } = CHANNELS[Math.floor(random() * CHANNELS.length)]!;
    // Parcels that miss the evening's lorry come a day later.
    const delay = hours > 10 && random() < 0.3 ? 24 : 0;
    const wait = hours + delay + bell() * (hours / 5);
    yield [name, Math.round(amount * Math.exp(bell() * spread) * 10) / 10, Math.round(Math.max(0.5, wait) * 10) / 10];
  }
}

export const singleOrders: SampleTable = {
  id: 112,
  name: '单笔订单',
  folder: '销售',
  columns: [text('渠道'), number('金额'), number('配送小时')],
  rows: orders,
};
