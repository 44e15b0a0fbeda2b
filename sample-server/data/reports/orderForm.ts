/*
 * Builds a one-sheet order form whose cells are literals, pictures and formulas. Cells are written
 * as records keyed by column and name their style; rowOf turns them into template rows, locks them
 * by default and replaces the style name with its position in the sheet's style list. Each entry
 * of ARTICLES becomes one row through articleRow, and the positions of the total and the page note
 * follow from the number of entries. What stays open to the customer is the contact, the
 * quantities and the check boxes.
 */
import type {
  ReportV2Config,
  TemplateCell,
  TemplateRow,
  TemplateStyle,
} from '../../../renderer/contracts/reportTemplate';
import type { SampleReport } from './records';

/** An order that its customer fills in: what the author wrote is locked. */

const LINE = { style: 'thin', color: '#8c8c8c' };
/**
 * Shared by the boxed styles. The total spreads it first and then replaces top and bottom, so it
 * keeps the thin left and right lines.
 */
const border = { top: LINE, right: LINE, bottom: LINE, left: LINE };
const money = { quantile: 1, decimal: 2 };

/**
 * The order of the keys counts: a cell refers to its style by position, title being 0, label 1 and
 * field 2. Reordering is harmless as long as the sheet's list and the references both come from
 * STYLE_NAMES.
 */
const STYLES = {
  title: { font: { size: 20, bold: true, color: '#1f3a5f' }, alignment: { horizontal: 'center' } },
  label: { font: { color: '#595959' }, alignment: { horizontal: 'right' } },
  field: { border: { bottom: LINE } },
  head: { font: { bold: true }, alignment: { horizontal: 'center' }, fill: { color: '#dde8f5' }, border },
  cell: { border },
  center: { border, alignment: { horizontal: 'center' } },
  number: { border, alignment: { horizontal: 'right' }, format: money },
  count: { border, alignment: { horizontal: 'right' }, fill: { color: '#fffbe6' } },
  wrapped: { border, alignment: { wrap: true, vertical: 'top' } },
  total: {
    font: { bold: true },
    alignment: { horizontal: 'right' },
    fill: { color: '#fff7e6' },
    border: { ...border, top: { style: 'double', color: '#333333' }, bottom: { style: 'thick', color: '#333333' } },
    format: money,
  },
  note: { border, font: { strikethrough: true, color: '#8c8c8c' } },
} satisfies Record<string, TemplateStyle>;
type StyleName = keyof typeof STYLES;
/**
 * String keys keep the order in which they were written, so this one list serves both to look up a
 * position and to write out the styles. The cast is needed because Object.keys returns plain
 * strings.
 */
const STYLE_NAMES = Object.keys(STYLES) as StyleName[];

/**
 * The style is required and checked by name, so a misspelt one fails to compile instead of
 * becoming position -1.
 */
type Cell = Partial<TemplateCell> & { style: StyleName };

/**
 * The order of the spreads matters: a cell's own editable replaces the default of false, while col
 * and styleRef come last and can't be overridden. Record keys arrive as strings, hence Number, and
 * integer keys are listed in ascending order, so cells run from left to right however they were
 * written. Without a height the row gets no height property at all.
 */
const rowOf = (index: number, cells: Record<number, Cell>, height?: number): TemplateRow => ({
  index,
  ...(height && { height }),
  cells: Object.entries(cells).map(([col, { style, ...cell }]) => ({
    editable: false,
    ...cell,
    col: Number(col),
    styleRef: STYLE_NAMES.indexOf(style),
  })),
});

/** Takes texts from left to right. */
const texts = (style: StyleName, ...list: string[]): Record<number, Cell> =>
  Object.fromEntries(list.map((text, col) => [col, { ...(text && { text }), style }]));

/** A drawn thing, as a picture that needs no server. */
const picture = (color: string, shape: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="120" height="80"><rect width="120" height="80" fill="#f5f5f5"/><path d="${shape}" fill="${color}"/></svg>`,
  )}`;

const ARTICLES = [
  {
    name: '便携式温度计',
    image: picture('#1677ff', 'M50 10h20v44a16 16 0 1 1-20 0Z'),
    note: '<p style="margin: 0"><b>精度</b> ±0.1 ℃，<span style="color: #d4380d">不含电池</span></p>',
    price: 128,
    count: 12,
  },
  {
    name: '激光测距仪',
    image: picture('#d4380d', 'M20 30h60l24 10-24 10H20Z'),
    note: '<ul style="margin: 0"><li>量程 60 米</li><li>含三脚架</li></ul>',
    price: 459.5,
    count: 3,
  },
  {
    name: '数字万用表（四位半，带背光显示与自动量程）',
    image: picture('#389e0d', 'M40 10h40v60H40Zm6 6v16h28V16Z'),
    note: '随货附校准证书',
    price: 899,
    count: 5,
  },
];
/**
 * Zero-based index of the first article, after the title, three address rows and two heading rows.
 * The freeze at C7 and the merges above it are literals and have to move along when a heading row
 * is added.
 */
const FIRST_ARTICLE = 6;
/**
 * Index of the total row, directly below the articles: 6 + 3 = 9, which is row 10 in formulas and
 * merges.
 */
const TOTAL = FIRST_ARTICLE + ARTICLES.length;

/**
 * Row indexes count from 0 but formulas from 1, so the article at place 0 has index 6 and the
 * formula =E7*F7, here 128 × 12 = 1536. The amount therefore follows the quantity that the
 * customer enters. Only the second article starts unchecked.
 */
const articleRow = ({ name, image, note, price, count }: (typeof ARTICLES)[number], place: number): TemplateRow => {
  const index = FIRST_ARTICLE + place;
  const cells: Record<number, Cell> = {
    0: { text: place + 1, style: 'center' },
    1: { text: image, element: 'image', scaleType: 4, style: 'center' },
    2: { text: name, style: 'wrapped' },
    3: { text: note, style: 'wrapped' },
    4: { text: price, style: 'number' },
    5: { text: count, editable: true, style: 'count' },
    6: { formula: `=E${index + 1}*F${index + 1}`, style: 'number' },
    7: { type: 10, controlType: 1, isChecked: place !== 1, editable: true, style: 'center' },
  };
  return rowOf(index, cells, 60);
};

/**
 * Ranges that depend on the articles are computed: with three of them the total merges A10:F10,
 * the note A11:H11, and the sum covers G7:G9. The total's merge stops at F because G holds the
 * sum. In the two-part heading row, the later entries 0 and 2 replace the empty texts with slashed
 * cells.
 */
const template: ReportV2Config = {
  version: '2.0',
  name: '订货单',
  viewReportType: 0,
  sheets: [
    {
      name: '订货单',
      styles: STYLE_NAMES.map((name) => STYLES[name]),
      merges: [
        'A1:H1',
        'B2:D2',
        'B3:D3',
        'B4:D4',
        'G2:H4',
        'A5:B5',
        `A${TOTAL + 1}:F${TOTAL + 1}`,
        `A${TOTAL + 2}:H${TOTAL + 2}`,
      ],
      freeze: 'C7',
      print: {
        paper: { type: 2 },
        params: {
          autoFill: true,
          padding: Object.fromEntries(
            ['top', 'bottom', 'left', 'right'].map((side) => [side, { value: 1, unitVal: 3 }]),
          ),
        },
      },
      columns: [60, 100, 160, 180, 100, 110, 110, 80].map((width, index) => ({ index, width })),
      rows: [
        rowOf(0, { 0: { text: '订货单', style: 'title' } }, 44),
        rowOf(1, {
          0: { text: '客户', style: 'label' },
          1: { text: '华东仪器有限公司', style: 'field' },
          4: { text: '单号', style: 'label' },
          5: { text: 'DH-2026-0315', style: 'field' },
          6: { text: 'DH-2026-0315', element: 'qrcode', style: 'center' },
        }),
        rowOf(2, {
          0: { text: '地址', style: 'label' },
          1: { text: '上海市浦东新区张江路 88 号', style: 'field' },
          4: { text: '日期', style: 'label' },
          5: { text: '2026-03-15', dataType: 'date', style: 'field' },
        }),
        rowOf(
          3,
          {
            0: { text: '联系人', style: 'label' },
            1: { placeholder: '请填写联系人', editable: true, style: 'field' },
            4: { text: '条码', style: 'label' },
            5: { text: 'DH20260315', element: 'barcode', barcodeType: 1, style: 'cell' },
          },
          40,
        ),
        rowOf(
          4,
          {
            ...texts('head', '', '', '', '说明', '单价', '数量', '金额', '已确认'),
            0: { slash: { isShow: true, text: '项目|货品', type: 0 }, style: 'head' },
            2: { slash: { isShow: true, text: '名称|类别|规格', type: 1, lineColor: '#1677ff' }, style: 'head' },
          },
          60,
        ),
        rowOf(5, texts('head', '序号', '图片', '品名', '', '元', '件', '元', '')),
        ...ARTICLES.map(articleRow),
        rowOf(TOTAL, {
          0: { text: '合计', style: 'total' },
          6: { formula: `=SUM(G${FIRST_ARTICLE + 1}:G${TOTAL})`, style: 'total' },
          7: { text: '缩小到单元格之内的文字', wrapType: 3, style: 'cell' },
        }),
        rowOf(TOTAL + 1, { 0: { text: '第 $$CUR_PAGE() 页，共 $$TOTAL_PAGE() 页', style: 'note' } }),
      ],
    },
  ],
};

/**
 * The list of datasets is empty because the formulas read only cells of the same sheet.
 */
export const orderForm: SampleReport = {
  id: 9068,
  name: '订货单',
  type: 20,
  folder: '报表',
  setting: { config: template, data: { dataConfig: [] } },
};
