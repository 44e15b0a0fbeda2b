import { number, type SampleTable, text } from '../../store/tables';

const TEAMS = ['华东队', '华南队', '华北队', '西南队', '华中队'];
const SKILLS = ['产品知识', '谈判', '响应速度', '方案设计', '回款', '客户维护'];

/** What five teams scored in six skills, out of a hundred. */
export const teamSkills: SampleTable = {
  id: 116,
  name: '团队能力评分',
  folder: '项目',
  columns: [text('能力'), ...TEAMS.map(number)],
  rows: () => SKILLS.map((skill, row) => [skill, ...TEAMS.map((_, team) => 55 + ((row * 17 + team * 29) % 43))]),
};
