/*
 * Builds the older kind of table as detail, grouped and cross tables, and also with scrolling,
 * editing, a merged header and no rows. Sample rows, field bindings and settings are made once
 * when the module loads and are shared by the samples. The make helper combines them with a
 * sample's options into a build function, which creates the table in a box of fixed height. The
 * column names in the rows, in the bindings and in the settings have to agree, and they stay
 * Chinese in both languages.
 */
import { lmtable } from '../../../renderer/report/olderTables';
import type { OlderTableOptions, TableBinding, TableDefinition } from '../../../renderer/report/olderTables/contracts';
import type { SectionFactory } from '../section';

const CITIES: Record<string, string[]> = {
  华东: ['上海', '杭州', '南京', '苏州'],
  华南: ['广州', '深圳', '厦门'],
  华北: ['北京', '天津', '青岛'],
};
const PRODUCTS = ['显示器', '键盘', '主机', '打印机'];
/**
 * One row per city and product: 10 cities × 4 products = 40 rows. The amounts are computed, so
 * they are the same on each run. The remainder lies between 0 and 16, which gives amounts from
 * -9000 to 59800; the first row has remainder 0 and so -9000, the second has 13 and so 46900.
 * Negative amounts occur, which gives the negative bar colour something to show.
 */
const data = Object.entries(CITIES).flatMap(([region, cities], at) =>
  cities.flatMap((city, row) =>
    PRODUCTS.map((product, place) => [region, city, product, ((at * 5 + row * 7 + place * 13) % 17) * 4300 - 9000]),
  ),
);
/**
 * The 40 rows make two pages of 20 in the detail sample and five pages of 8 in the one played page
 * by page. Tables built without rows of their own all receive this same object.
 */
const rows = { columns: ['大区', '城市', '产品', '金额'], data };

type Field = TableBinding['indexs'][number];
/**
 * The name doubles as uuid and field, so it must be one of the column names in rows. Values in
 * more win over the defaults, and the cast lets a sample give just the properties it needs.
 */
const dimension = (name: string, more: Partial<Field> = {}) =>
  ({ uuid: name, name, field: name, type: 3, ...more }) as unknown as Field;
const amount = (more: object = {}) =>
  ({ uuid: '金额', name: '金额', field: '金额', type: 2, aggregate: 1, ...more }) as unknown as Field;
/**
 * Always adds the plain amount as the single value column; samples that format the amount write
 * out or replace the columns instead.
 */
const binding = (...indexs: Field[]): TableBinding => ({ indexs, columns: [amount()] });

/**
 * The first call fixes the settings and the second one, with the holder, creates the table, so
 * nothing is built until a sample is shown. Leaving out own uses the shared rows.
 */
const make =
  (options: OlderTableOptions, definition: TableDefinition, fields: TableBinding, own = rows) =>
  (holder: HTMLElement) => {
    const place = holder.appendChild(document.createElement('div'));
    Object.assign(place.style, {
      width: '100%',
      maxWidth: '640px',
      height: '320px',
      border: '1px solid var(--lm-color-border)',
    });
    const table = lmtable(place, options, definition, own, fields);
    return {
      destroy() {
        // The table is destroyed while its box is still in the page, and the box goes afterwards.
        table.destroy();
        place.remove();
      },
    };
  };

const byProduct = binding(dimension('大区'), dimension('城市'), dimension('产品'));
const headers = { filter: true, sort: true };
/**
 * The entry for 大区 names a field of the bindings, while the other two name the grand total row and
 * column.
 */
const total = { row: [{ column: '大区', fontBold: true }, { column: '总合计行' }], col: [{ column: '总合计列' }] };

const colours = { positiveValue: { color: '#a0d911' }, negativeValue: { color: '#ffa39e' } };
/**
 * Replaces the plain amount in the detail sample and draws bars coloured by the sign of the value.
 */
const barred = [amount({ format: { quantile: 1 }, processbar: { ...colours, isGradient: true } })];
const FLAG =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 16" fill="none"><path d="M3.5 15V1.5h9L10 5l2.5 3.5h-9" stroke="#53597B" stroke-width="1.6"/></svg>';
/** Marks what is out of line, with a flag and a frame around the number itself. */
const warn = [
  {
    conditions: [{ params: [{ column: '金额', type: 4, value: 50000, data_type: 2 }] }],
    scope: 'cell',
    styleEffect: {
      tableWarn: {
        borderStyle: { isOpen: true, value: 'medium' },
        borderColor: { isOpen: true, value: '#f5222d' },
        textStyle: { isOpen: true, value: { fontWeight: 'bold' } },
        image: { isOpen: true, value: { type: 1, name: FLAG, color: '#f5222d' } },
      },
    },
  },
];

/** Headers over three levels. */
const mergeHead = [
  { id: 'where', name: '销售地区', type: 1 },
  { id: 'inside', pid: 'where', name: '境内', type: 1 },
  { id: '大区', pid: 'inside', type: 2 },
  { id: '城市', pid: 'inside', type: 2 },
  { id: 'none', name: '空组', type: 1 },
];
/**
 * Takes the first 12 rows and lengthens the product text in rows 0, 3, 6 and 9, so that tall and
 * ordinary rows stand side by side. The with method copies the row, which keeps the long texts out
 * of the shared data.
 */
const notes = rows.data
  .slice(0, 12)
  .map((cells, row) => (row % 3 ? cells : cells.with(2, `${cells[2]}：客户要求分两批发货，第二批与下月订单一起`)));

/** Tables that scripts of HTML pages make. */
export const olderTables: SectionFactory = (say) => ({
  id: 'olderTables',
  title: say('旧版表格', 'Older tables'),
  samples: [
    {
      label: say('明细，每页 20 行', 'Detail, pages of 20 rows'),
      build: make(
        { type: 1 },
        {
          basic: { ...headers, numberColumns: true, total: true, pagination: { show: true, type: 1, size: 20 } },
          warn,
        },
        { ...byProduct, columns: barred },
      ),
    },
    { label: say('分组', 'Grouped'), build: make({ type: 2 }, { basic: headers, total }, byProduct) },
    {
      label: say('交叉', 'Cross'),
      build: make(
        { type: 3 },
        { total },
        binding(dimension('大区', { axis: 1 }), dimension('城市', { axis: 1 }), dimension('产品', { axis: 2 })),
      ),
    },
    ...[say('连续播放', 'Played without a pause'), say('逐行播放', 'Row by row'), say('逐页播放', 'Page by page')].map(
      (label, place) => ({
        label,
        build: make(
          { type: 1 },
          {
            basic: { pagination: { show: place === 2, type: 1, size: 8 } },
            carousel: { open: true, scrollType: place + 1, speed: 1, interval: 2000, pageSpeed: 3, mouseHover: true },
          },
          byProduct,
        ),
      }),
    ),
    {
      label: say('可填写：大区锁定，产品可选', 'To fill in: regions are locked, products a choice'),
      build: make(
        { type: 1, mode: 'edit' },
        { basic: headers },
        {
          indexs: [
            dimension('大区', { editable: false }),
            dimension('城市'),
            dimension('产品', { validator: { type: 'list', values: PRODUCTS } }),
          ],
          columns: [amount({ format: { quantile: 1, decimal: 2, addPrefix: '¥' } })],
        },
      ),
    },
    {
      label: say('可填写的交叉表，合计随之变化', 'A cross table to fill in, whose totals follow'),
      build: make(
        { type: 3, mode: 'edit' },
        { total },
        { indexs: [dimension('大区'), dimension('产品')], columns: [amount({ format: { quantile: 1 } })] },
      ),
    },
    {
      label: say('多级表头，自动行高', 'Headers over three levels, rows as high as their texts'),
      build: make({ type: 1 }, { basic: { heightSetting: { type: 2 } }, head: { mergeHead } }, byProduct, {
        ...rows,
        data: notes,
      }),
    },
    {
      label: say('没有数据', 'No rows'),
      build: make({ type: 2 }, { basic: { pagination: { show: true, size: 20 } } }, byProduct, { ...rows, data: [] }),
    },
  ],
});
