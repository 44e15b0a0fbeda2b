import type {
  CellBatch,
  CellStyle,
  RowProvider,
  RowRecord,
  SheetCell,
  SheetRecord,
} from '../../renderer/contracts/sheet';

/** Sheets as the report engine hands them out, for the gallery, the tests of the grid and its measurements. */

const LINE: [style: 'thin', color: string] = ['thin', '#8c8c8c'];
const border = { top: LINE, right: LINE, bottom: LINE, left: LINE };

const STYLES = {
  title: { font: { size: 20, bold: true }, align: 'center', color: '#1f3a5f' },
  label: { color: '#595959', align: 'right' },
  field: { border: { bottom: LINE } },
  head: { font: { bold: true }, align: 'center', bgcolor: '#dde8f5', border },
  cell: { border },
  number: { border, align: 'right', format: { quantile: 1, decimal: 2 } },
  center: { border, align: 'center' },
  wrapped: { border, wrapType: 2, valign: 'top' },
  shrunk: { border, wrapType: 3 },
  total: {
    font: { bold: true },
    align: 'right',
    bgcolor: '#fff7e6',
    border: { ...border, top: ['double', '#333333'], bottom: ['thick', '#333333'] },
    format: { quantile: 1, decimal: 2 },
  },
  struck: { border, strike: true, color: '#8c8c8c' },
  link: { border },
} satisfies Record<string, CellStyle>;
type StyleName = keyof typeof STYLES;
const STYLE_NAMES = Object.keys(STYLES) as StyleName[];

const styled = (name: StyleName, cell: SheetCell['text'] | SheetCell = ''): SheetCell => ({
  ...(cell !== null && typeof cell === 'object' ? cell : { text: cell }),
  styleRef: STYLE_NAMES.indexOf(name),
});

const rowOf = (cells: readonly (SheetCell | undefined)[], more: Partial<RowRecord> = {}): RowRecord => ({
  cells: Object.fromEntries(cells.flatMap((cell, column) => (cell ? [[column, cell]] : []))),
  ...more,
});

/** A drawn thing, as a picture that needs no server. */
const picture = (color: string, shape: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="120" height="80"><rect width="120" height="80" fill="#f5f5f5"/><path d="${shape}" fill="${color}"/></svg>`,
  )}`;

interface Article {
  name: string;
  picture: string;
  note: string;
  price: number;
  count: number;
  stock: number;
}

const ARTICLES: readonly Article[] = [
  {
    name: '便携式温度计',
    picture: picture('#1677ff', 'M50 10h20v44a16 16 0 1 1-20 0Z'),
    note: '<p><b>精度</b> ±0.1 ℃，<span style="color: #d4380d">不含电池</span></p>',
    price: 128,
    count: 12,
    stock: 0.8,
  },
  {
    name: '激光测距仪',
    picture: picture('#d4380d', 'M20 30h60l24 10-24 10H20Z'),
    note: '<ul><li>量程 60 米</li><li>含三脚架</li></ul>',
    price: 459.5,
    count: 3,
    stock: 0.35,
  },
  {
    name: '数字万用表（四位半，带背光显示与自动量程）',
    picture: picture('#389e0d', 'M40 10h40v60H40Zm6 6v16h28V16Z'),
    note: '随货附校准证书',
    price: 899,
    count: 5,
    stock: 0.55,
  },
];

const articleRow = ({ name, picture: image, note, price, count, stock }: Article, index: number): RowRecord => {
  const row = index + 7;
  return rowOf(
    [
      styled('center', index + 1),
      styled('center', { text: image, element: 'image', scaleType: 4 }),
      styled('wrapped', name),
      styled('wrapped', note),
      styled('number', price),
      styled('number', count),
      styled('number', { text: `=E${row}*F${row}`, cacheResult: price * count }),
      styled('number', { text: count, processBarWarn: { mix: stock }, isGradient: true }),
      styled('center', { type: 10, controlType: 1, isChecked: index !== 1 }),
    ],
    { height: 60 },
  );
};

/** An order with merged cells, frozen panes, a diagonal header, pictures, rich text and controls. */
export const orderForm: SheetRecord = {
  name: '订货单',
  styles: STYLE_NAMES.map((name) => STYLES[name]),
  merges: ['A1:I1', 'H2:I4', 'B2:D2', 'B3:D3', 'B4:D4', 'A5:B5', 'A10:F10', 'A11:I11'],
  freeze: 'C7',
  rows: {
    len: 40,
    0: rowOf([styled('title', { text: '订货单', merge: [0, 8] })], { height: 44 }),
    1: rowOf([
      styled('label', '客户'),
      styled('field', { text: '华东仪器有限公司', merge: [0, 2] }),
      undefined,
      undefined,
      styled('label', '单号'),
      styled('field', 'DH-2026-0315'),
      undefined,
      styled('center', { text: 'DH-2026-0315', element: 'qrcode', merge: [2, 1] }),
    ]),
    2: rowOf([
      styled('label', '地址'),
      styled('field', { text: '上海市浦东新区张江路 88 号', merge: [0, 2] }),
      undefined,
      undefined,
      styled('label', '日期'),
      styled('field', { text: '2026-03-15', dataType: 'date' }),
    ]),
    3: rowOf(
      [
        styled('label', '联系人'),
        styled('field', { placeholder: '请填写联系人', merge: [0, 2] }),
        undefined,
        undefined,
        styled('label', '条码'),
        styled('cell', { text: 'DH20260315', element: 'barcode', barCodeType: 1 }),
      ],
      { height: 40 },
    ),
    4: rowOf(
      [
        styled('head', { merge: [0, 1], slash: { isShow: true, text: '项目|货品', type: 0 } }),
        undefined,
        styled('head', { slash: { isShow: true, text: '名称|类别|规格', type: 1, lineColor: '#1677ff' } }),
        styled('head', '说明'),
        styled('head', '单价'),
        styled('head', '数量'),
        styled('head', '金额'),
        styled('head', '库存'),
        styled('head', '已确认'),
      ],
      { height: 60 },
    ),
    5: rowOf(
      ['序号', '图片', '品名', '说明', '元', '件', '元', '%', ''].map((text) => styled('head', text)),
      { height: 22 },
    ),
    ...Object.fromEntries(ARTICLES.map((article, index) => [index + 6, articleRow(article, index)])),
    9: rowOf([
      styled('total', { text: '合计', merge: [0, 5] }),
      ...Array.from({ length: 5 }, () => undefined),
      styled('total', { text: '=SUM(G7:G9)', cacheResult: 7409.5 }),
      styled('shrunk', '一段太长的文字会缩小到单元格之内'),
      styled('center', {
        type: 10,
        controlType: 2,
        btnText: '提交',
        btnStyle: { bgcolor: '#1677ff', color: '#ffffff', radius: 4 },
      }),
    ]),
    10: rowOf([styled('struck', { text: '第 $$CUR_PAGE() 页，共 $$TOTAL_PAGE() 页', merge: [0, 8] })]),
  },
  cols: { len: 12, 0: { width: 60 }, 2: { width: 160 }, 3: { width: 180 }, 5: { width: 110 }, 8: { width: 80 } },
  waterMask: {
    open: 1,
    text: '样例',
    fontsize: 16,
    color: '#e8e8e8',
    offsetX: 160,
    offsetY: 80,
    rotate: -20,
    fontstyle: [],
  },
};

/** The cells of the order that its customer may write to. */
const OPEN_COLUMNS = [5, 8];

/** The same order to be filled in: what its author wrote is locked. */
export const fillInForm: SheetRecord = {
  ...orderForm,
  name: '填写订货单',
  rows: Object.fromEntries(
    Object.entries(orderForm.rows).map(([key, row]) => {
      if (typeof row === 'number') return [key, row];
      const isArticle = Number(key) >= 6 && Number(key) <= 8;
      const cells = Object.entries(row.cells).map(([column, cell]) => [
        column,
        { ...cell, editable: Boolean(cell.placeholder) || (isArticle && OPEN_COLUMNS.includes(Number(column))) },
      ]);
      return [key, { ...row, cells: Object.fromEntries(cells) }];
    }),
  ) as SheetRecord['rows'],
};

const CITIES = ['上海', '杭州', '南京', '广州', '深圳', '成都', '北京', '天津'];
const LEDGER_COLUMNS = 50;
const KEPT_ROWS = 2000;

/** Rows that are made when somebody asks for them, as those of very large reports are. */
function ledgerRows(rowCount: number): RowProvider {
  const kept = new Map<number, RowRecord>();
  const getRow = (row: number): RowRecord | undefined => {
    if (row < 0 || row >= rowCount) return undefined;
    let record = kept.get(row);
    if (!record) {
      const cells: RowRecord['cells'] = {
        0: { text: row + 1, styleRef: row % 12 },
        1: { text: CITIES[row % CITIES.length], styleRef: row % 12 },
      };
      for (let column = 2; column < LEDGER_COLUMNS; column++) {
        cells[column] = { text: (row * 7 + column * 13) % 9973, styleRef: (row + column) % 12 };
      }
      record = { cells };
      if (kept.size >= KEPT_ROWS) kept.clear();
      kept.set(row, record);
    }
    return record;
  };
  return {
    rowCount,
    colCount: LEDGER_COLUMNS,
    getRow,
    getTemplateRow: () => 1,
    rangeReduceIf: (first, end, distance, height) => {
      const count = Math.min(Math.floor(distance / height), Math.max(end - first - 1, 0));
      return [first + count + 1, count * height, height];
    },
    *iterateRange({ sr, sc, er, ec }) {
      for (let first = sr; first <= Math.min(er, rowCount - 1); first += 1000) {
        const range = { sr: first, sc, er: Math.min(er, first + 999), ec };
        const cells: CellBatch['cells'] = [];
        for (let row = range.sr; row <= range.er; row++) {
          for (let col = sc; col <= Math.min(ec, LEDGER_COLUMNS - 1); col++) {
            cells.push({ row, col, cell: getRow(row)!.cells[col]! });
          }
        }
        yield { range, cells };
      }
    },
    fork: () => ledgerRows(rowCount),
    destroy: () => kept.clear(),
  };
}

const FILLS = ['#ffffff', '#f6ffed', '#e6f4ff', '#fffbe6'];
const COLORS = ['#262626', '#0958d9', '#a8071a'];

/** 50 columns in twelve styles, with as many rows as you like. */
export const ledgerSheet = (rowCount = 1_000_000): SheetRecord => ({
  name: '流水',
  styles: Array.from({ length: 12 }, (_, index) => ({
    bgcolor: FILLS[index % 4],
    color: COLORS[index % 3],
    font: { size: 12, bold: index % 5 === 0 },
    border,
  })),
  merges: [],
  freeze: 'B1',
  rows: { len: rowCount },
  cols: { len: LEDGER_COLUMNS, 0: { width: 80 } },
  rowProvider: ledgerRows(rowCount),
});
