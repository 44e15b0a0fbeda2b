/*
 * Flattens a nested tree into rows of name, parent and head count, each parent ahead of its
 * children.
 */
import { number, type SampleTable, text } from '../../store/tables';

const TREE: Record<string, Record<string, string[]>> = {
  总公司: {
    销售中心: ['华东销售部', '华南销售部', '华北销售部', '西南销售部', '华中销售部'],
    供应链中心: ['采购部', '仓储部', '物流部', '计划部'],
    产品中心: ['市场部', '设计部', '质量部'],
    客户服务中心: ['热线组', '安装组', '维修组'],
    职能中心: ['财务部', '人力资源部', '信息技术部', '法务部'],
  },
};

/** 25 names on three levels. The root names itself as its parent, as such tables often do. */
export const departmentTable: SampleTable = {
  id: 103,
  name: '部门',
  folder: '项目',
  columns: [text('部门'), text('上级'), number('人数')],
  // Counts come from the positions: a centre has 3 plus its place, a team 8 to 30. 仓储部, second in
  // the second centre, gets 8 + (5 + 7) % 23 = 20.
  rows: () =>
    Object.entries(TREE).flatMap(([root, centres]) => [
      [root, root, 6],
      ...Object.entries(centres).flatMap(([centre, teams], place) => [
        [centre, root, 3 + place],
        ...teams.map((team, position) => [team, centre, 8 + ((place * 5 + position * 7) % 23)]),
      ]),
    ]),
};
