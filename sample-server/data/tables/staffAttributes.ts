import { repeatable } from '../../random';
import { type SampleTable, text } from '../../store/tables';
import { accounts } from '../company';

const REGIONS: Record<string, string> = { chenhao: '华东', wuxia: '华南', zhengqiang: '西南' };
const GRADES = ['P4', 'P5', 'P6', 'P7'];

/** What the organisation keeps of its people beside their accounts. */
export const staffAttributes: SampleTable = {
  id: 127,
  name: '员工扩展属性',
  folder: '项目',
  columns: [text('用户名'), text('负责大区'), text('职级')],
  rows() {
    const next = repeatable(127);
    return accounts.map(({ username }) => [
      username,
      REGIONS[username] ?? null,
      GRADES[Math.floor(next() * GRADES.length)] ?? '',
    ]);
  },
};
