import type { DatasheetColumn } from '../../../renderer/contracts/data';
import { FieldType, type Id } from '../../../renderer/contracts/widget';
import { departmentTable } from '../../data/tables/departments';
import { instrumentSales } from '../../data/tables/instrumentSales';
import { salesOrders } from '../../data/tables/orders';
import { stockSnapshot } from '../../data/tables/stock';
import type { Texts } from '../stage';
import { said } from './Wording';

export interface Measure {
  field: string;
  aggregate: string;
  /** What answers call it. */
  name: string;
}

export interface SpokenMeasure extends Measure {
  words: Texts;
  /** Says what has happened, and counts only where nothing else says what is asked for. */
  isVerb?: boolean;
  /** Asks for those that have less than this other figure, by these columns. */
  below?: { field: string; by: string[] };
}

const SALES: Texts = { zh: '销售总?额|销售收入|营业额|营收|业绩|销售', en: 'sales|revenue|turnover' };
const SOLD: Texts = {
  // What customers buy is sold, and what the company spends is not.
  zh: '卖得?[了出掉]?|消费|(?<=(?:客户|[\\0\\x02]).*)买了?多少(?![件个台把张支])',
  en: 'sold|sells?|selling|earn(?:ed)?|(?<=(?:customers?|[\\0\\x02]).* )spen[dt]|(?<=how much .*(?:customers?|[\\0\\x02]).* )buy',
};
/** How a sheet calls the money that its rows have brought. */
const MONEY = said({ zh: '^(?:销售额|金额|营业额|营收)$', en: '^(?:amount|sales|revenue|turnover)$' });

const spoken = (field: string, aggregate: string, name: string, words: Texts): SpokenMeasure => ({
  field,
  aggregate,
  name,
  words,
});

/** What people call the figures of the company's orders, beside the names of the columns. Dashboards call them so, too. */
export const spokenMeasures: Readonly<Record<number, readonly SpokenMeasure[]>> = {
  [salesOrders.id]: [
    spoken('金额', 'sum', '销售额', SALES),
    { ...spoken('金额', 'sum', '销售额', SOLD), isVerb: true },
    spoken('金额', 'count', '订单数', {
      zh: '订单[总数]?[数量]?|多少[个笔张]?(?:订单|单)|下了?单',
      en: '(?:how many |number of )?(?:new )?orders|order count|ordered',
    }),
    spoken('数量', 'sum', '销售数量', {
      zh: '销售?数?量|件数|卖[了出掉]*多少[件个台把张支]',
      en: 'units(?: sold)?|pieces|how many(?=.* (?:sold|sell)(?![a-z]))',
    }),
    spoken('金额', 'mean', '平均每单', {
      zh: '(?:平均)?客单价|平均每[单笔](?:订单)?(?:金额)?',
      en: 'average order(?: value| amount| size)?|(?:sales|revenue|turnover) per order',
    }),
  ],
  [departmentTable.id]: [
    spoken('人数', 'sum', '人数', {
      zh: '多少[个名]?员工|员工(?:人数|总?数)|多少人',
      en: '(?:how many|number of) (?:people|employees|staff)',
    }),
  ],
  [instrumentSales.id]: [
    spoken('毛利率', 'weightMean', '毛利率', { zh: '利润率|毛利率', en: '(?:gross |profit )?margins?' }),
  ],
  [stockSnapshot.id]: [
    spoken('库存', 'sum', '库存', {
      zh: '(?:现在|目前|当前)?的?库存量?',
      en: '(?:current |in )?stocks?(?: now)?|inventory',
    }),
    {
      ...spoken('库存', 'sum', '库存', {
        zh: '库存[还不]*[够足]了?|(?:低于|少于|小于|不足)安全库存|缺货|补货',
        en: '(?:enough|low|short)(?: (?:of|on|in))? stock|below(?: the| their)? safety stock|(?:in )?stock(?: is| are)? (?:enough|low|short)|reorder|restock',
      }),
      below: { field: '安全库存', by: ['仓库', '产品'] },
    },
  ],
};

/** What people call the figures of a sheet, also of one that they have made themselves: "What did each shop sell?" */
export function spokenOf(id: Id, columns: readonly DatasheetColumn[]): readonly SpokenMeasure[] {
  const own = spokenMeasures[Number(id)] ?? [];
  const money = columns.find(({ name, data_type }) => data_type === FieldType.number && MONEY.test(name.toLowerCase()));
  if (!money || own.some(({ isVerb }) => isVerb)) return own;
  const measure = { field: money.name, aggregate: 'sum', name: money.name };
  return [...own, { ...measure, words: SALES }, { ...measure, words: SOLD, isVerb: true }];
}
