/*
 * Builds an Excel file in memory: a title row, a header row and 300 device rows whose cells all
 * follow from the row's place, so each call gives the same rows.
 */
import { utils, write } from 'xlsx';

/** Days as a workbook counts them. */
const NEW_YEAR_2025 = 45_658;
const ROWS = 300;

/** Five of its devices are in the ledger already. */
export function ledgerWorkbook(): Buffer {
  const header = [
    '设备编号',
    '设备名称',
    '类别',
    '状态',
    '责任人',
    '工厂',
    '车间',
    '购置日期',
    '购置价格（元）',
    '备注',
    '备注',
  ];
  const kinds = ['数控机床', '注塑机', '空压机', '叉车'];
  const states = ['运行', '闲置', '维修中'];
  const people = ['赵敏', '周杰', '吴霞'];
  const rows = Array.from({ length: ROWS }, (_, place) => {
    // True for places 30, 90, 150, 210 and 270. Those rows get numbers such as SB-00030, while the
    // others count from XZ-0001.
    const isKnown = place % 60 === 30;
    const kind = kinds[place % kinds.length];
    return [
      isKnown ? `SB-${String(place).padStart(5, '0')}` : `XZ-${String(place + 1).padStart(4, '0')}`,
      `${kind} 新购 ${place + 1}`,
      kind,
      states[place % states.length],
      people[place % people.length],
      ['一厂', '二厂', '三厂'][place % 3],
      `${1 + (place % 6)} 车间`,
      { t: 'n', v: NEW_YEAR_2025 + place, z: 'yyyy-mm-dd' },
      12_000 + place * 35.5,
      place % 7 ? '' : '含安装调试',
      place % 11 ? '' : '保修三年',
    ];
  });
  // The title takes the first row, so the header stands in the second and the data begin in the
  // third.
  const sheet = utils.aoa_to_sheet([['2025 年新购设备台账（由各厂填报）'], header, ...rows]);
  const workbook = utils.book_new();
  utils.book_append_sheet(workbook, sheet, '台账');
  return write(workbook, { type: 'buffer', bookType: 'xlsx' });
}
