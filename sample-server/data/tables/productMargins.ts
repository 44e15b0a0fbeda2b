import { repeatable } from '../../random';
import { type Cell, number, type SampleTable, text } from '../../store/tables';

const PRODUCTS: [category: string, price: number, products: string[]][] = [
  ['办公用品', 30, ['纸张', '签字笔', '文件夹', '订书机']],
  ['办公家具', 900, ['办公椅', '书桌', '书柜', '沙发']],
  ['电子设备', 1600, ['显示器', '键盘', '投影仪', '打印机']],
];
const SERIES = ['标准款', '轻便款', '专业款'];

function* products(): Generator<Cell[]> {
  const next = repeatable(113);
  for (const [category, price, names] of PRODUCTS) {
    for (const name of names) {
      for (const [place, series] of SERIES.entries()) {
        const own = Math.round(price * (0.5 + next()) * (1 + place / 2));
        // Some are sold below what they cost.
        const margin = Math.round((next() * 0.5 - 0.06) * 1000) / 1000;
        yield [`${name} ${series}`, category, own, margin, Math.round(900 * next() ** 2) + 20];
      }
    }
  }
  // A product of that name, beside the slice in which a pie joins the small ones.
  yield ['其他', '其他', 120, 0.12, 60];
}

export const productMargins: SampleTable = {
  id: 113,
  name: '产品毛利',
  folder: '销售',
  columns: [text('产品'), text('产品类别'), number('单价'), number('毛利率'), number('销量')],
  rows: products,
};
