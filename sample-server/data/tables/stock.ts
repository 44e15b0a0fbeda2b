import { repeatable } from '../../random';
import { type Cell, date, number, type SampleTable, text } from '../../store/tables';
import { PRODUCTS } from './instruments';

function stock(now: Date): Cell[][] {
  const random = repeatable(29);
  const today = now.toISOString().slice(0, 10);
  return ['昆明中心仓', '上海前置仓', '广州前置仓'].flatMap((warehouse) =>
    Object.entries(PRODUCTS).flatMap(([line, products]) =>
      products.map(([product]) => {
        const safe = 200 + Math.round(random() * 300);
        return [today, warehouse, line, product, Math.round(safe * (0.5 + random() * 1.5)), safe];
      }),
    ),
  );
}

export const stockSnapshot: SampleTable = {
  id: 502,
  name: '库存快照',
  folder: '供应链',
  columns: [date('日期'), text('仓库'), text('产品线'), text('产品'), number('库存'), number('安全库存')],
  rows: stock,
};
