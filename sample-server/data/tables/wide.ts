import { type Cell, date, dayText, number, type SampleTable, text } from '../../store/tables';

const MEASURES = Array.from({ length: 45 }, (_, place) => `指标${place + 1}`);
const REGIONS = ['华东', '华南', '华北', '西南', '华中'];

function* wideRows(now: Date): Generator<Cell[]> {
  const days = Array.from({ length: 1000 }, (_, age) => dayText(now, -age));
  for (let row = 0; row < 100_000; row++) {
    const measures = MEASURES.map((_, place) => ((row + 1) * (place + 3)) % 9973);
    yield [`W${row + 1}`, days[row % 1000]!, REGIONS[row % 5]!, `城市${row % 50}`, `门店${row % 2000}`, ...measures];
  }
}

/** Large in both directions: 100 000 rows of 50 columns. */
export const wideTable: SampleTable = {
  id: 106,
  name: '宽表',
  folder: '生产',
  columns: [text('编号'), date('日期'), text('大区'), text('城市'), text('门店'), ...MEASURES.map(number)],
  rows: wideRows,
};
