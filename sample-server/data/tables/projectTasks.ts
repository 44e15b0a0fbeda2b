import { type Cell, date, dayText, number, type SampleTable, text } from '../../store/tables';

const PROJECTS = ['官网改版', '仓库搬迁', '新品发布', '客户门户', '产线升级', '年度审计'];
const TASKS = ['调研', '方案', '评审', '采购', '实施', '测试', '培训', '试运行', '验收', '总结'];
const OWNERS = ['信息技术部', '采购部', '市场部', '客户服务中心', '计划部', '财务部'];

/** Six projects of ten tasks each, around today. */
function* tasks(now: Date): Generator<Cell[]> {
  for (const [place, project] of PROJECTS.entries()) {
    for (const [step, task] of TASKS.entries()) {
      const start = place * 9 - 50 + step * 8;
      const end = start + 5 + ((place + step * 3) % 9);
      const progress = Math.round(Math.min(1, Math.max(0, -start / (end - start))) * 100);
      // People leave out dates and mix them up: one task is open, one ends before it begins.
      const written = place === 1 && step === 9 ? null : dayText(now, place === 3 && step === 4 ? start - 3 : end);
      yield [project, task, OWNERS[(place + step) % OWNERS.length]!, dayText(now, start), written, progress];
    }
  }
}

export const projectTasks: SampleTable = {
  id: 102,
  name: '项目任务',
  folder: '项目',
  columns: [text('项目'), text('任务'), text('负责部门'), date('开始'), date('结束'), number('进度')],
  rows: tasks,
};
