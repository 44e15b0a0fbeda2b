import { type Cell, code, number, type SampleTable, text } from '../../store/tables';

const DEPARTMENTS: Record<string, string[]> = {
  销售中心: ['林清', '周航', '陈思远', '赵敏'],
  供应链中心: ['吴桐', '李娜', '黄磊'],
  // Another person than the one in the supply chain.
  产品中心: ['李娜', '孙悦', '何川'],
  客户服务中心: ['郑一鸣', '许静'],
};

/** The company, its departments and their people, each with the number of the one above. Nobody is above the company. */
function* members(): Generator<Cell[]> {
  yield ['总公司', 1, null, 5];
  let id = 1;
  for (const [department, people] of Object.entries(DEPARTMENTS)) {
    const above = ++id;
    yield [department, above, 1, people.length];
    for (const [place, name] of people.entries()) yield [name, ++id, above, 1 + ((id + place) % 9)];
  }
}

export const staff: SampleTable = {
  id: 117,
  name: '组织与人员',
  folder: '项目',
  columns: [text('名称'), code('编号'), code('上级编号'), number('项目数')],
  rows: members,
};
