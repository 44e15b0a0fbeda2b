/** The documents that the sample answers quote, page by page. */
const documents: Record<string, string[]> = {
  '销售制度.pdf': [
    '第一章 总则\n为规范销售管理，明确各大区的职责和权限，制定本制度。\n本制度适用于集团各销售大区和经销商管理部门。',
    '第二章 组织与职责\n大区经理对本区域的销售目标、回款和价格执行负责。\n销售管理部每月五日前公布上月的完成情况。',
    '第三章 区域划分\n区域划分：华东大区包括上海、江苏、浙江、安徽、福建、江西。\n华南大区包括广东、广西、海南；西南大区包括四川、重庆、贵州、云南。',
  ],
  '客户信用管理办法.pdf': [
    '第一章 总则\n为控制应收账款风险，制定本办法。',
    '第二章 信用等级\n客户按付款记录分为甲、乙、丙三级，每半年评定一次。',
    '第三章 账期\n甲级客户账期不超过 90 天，乙级不超过 60 天，丙级款到发货。',
    '第四章 逾期处理\n逾期三十日以内的应收款，由责任销售经理书面催收。\n逾期超过三十日的，停止发货，并报财务部。',
  ],
  '差旅费管理制度.pdf': [
    '第一章 出差申请\n出差前在系统中提交申请，由直接上级审批。',
    '第二章 住宿标准\n一线城市：主管及以下人员每晚不超过 500 元。\n其他城市：每晚不超过 350 元。超出部分由部门负责人审批。',
  ],
  '员工手册.pdf': [
    '第一章 欢迎\n欢迎加入云岭智造集团。',
    '第二章 工作时间\n每周工作五天，每天八小时。',
    '第三章 休假\n年假按工龄计算，提前三个工作日申请。',
    '第四章 薪酬\n工资于每月十日发放。',
    '第五章 安全\n进入车间须佩戴安全帽和防护鞋。',
    '第六章 入职\n入职当日，由信息技术部为新员工开通业务系统账号。\n新员工当周参加安全培训。',
  ],
};

/**
 * The order of the keys decides the ids below, so a new document belongs at the end; one put in
 * the middle would shift the ids after it.
 */
const names = Object.keys(documents);

/**
 * Counts from 1: 差旅费管理制度.pdf is the third key and becomes doc-3. An unknown name gives doc-0,
 * which findDocument never matches.
 */
export const documentIdOf = (name: string): string => `doc-${names.indexOf(name) + 1}`;

/**
 * Goes back from id to name by computing the id of each name in turn; undefined or an unknown id
 * gives undefined.
 */
export function findDocument(id: string | undefined): { name: string; pages: string[] } | undefined {
  const name = names.find((entry) => documentIdOf(entry) === id);
  return name ? { name, pages: documents[name] ?? [] } : undefined;
}
