/**
 * The one company that every area's sample records refer to. Ids and passwords are fixed, so that walks can name them.
 */

import { retailDepartments, retailRoles } from './retail';

export interface Organisation {
  id: number;
  name: string;
  code: string;
  /** How many analysis users it may have. */
  bi_user_limit: number;
}

/**
 * Departments form a tree through parent. From 23 the way up is 15, 14, 10 and then null, which
 * marks the top of an organisation.
 */
export interface Department {
  id: number;
  organisation: number;
  parent: number | null;
  name: string;
}

export interface Role {
  id: number;
  name: string;
  /** Absent for those that every organisation has. */
  organisation?: number;
}

export interface Account {
  id: number;
  username: string;
  password: string;
  name: string;
  phone: string;
  email: string;
  organisations: number[];
  /**
   * Null for somebody who has not been placed yet, such as account 105, who belongs to no
   * organisation either.
   */
  department: number | null;
  position: string;
  /**
   * Administrators are not a value of their own here: they count as staff, and administers says
   * where they have that right.
   */
  role: 'staff' | 'viewer';
  /** The organisations whose administrator he is. */
  administers: number[];
}

/**
 * Departments, roles and accounts refer to these ids, so a changed id has to be changed there too.
 */
export const organisations: Organisation[] = [
  { id: 1, name: '云岭智造集团', code: 'YUNLING', bi_user_limit: 50 },
  { id: 2, name: '云岭新零售', code: 'RETAIL', bi_user_limit: 3200 },
];

/**
 * The order is not that of the ids, as 23 stands before 18, so look departments up by id and not
 * by position. The retail departments are appended and need ids that are not used here.
 */
export const departments: Department[] = [
  { id: 10, organisation: 1, parent: null, name: '集团总部' },
  { id: 11, organisation: 1, parent: 10, name: '经营管理部' },
  { id: 12, organisation: 1, parent: 10, name: '财务部' },
  { id: 13, organisation: 1, parent: 10, name: '信息技术部' },
  { id: 14, organisation: 1, parent: 10, name: '销售中心' },
  { id: 15, organisation: 1, parent: 14, name: '华东大区' },
  { id: 16, organisation: 1, parent: 14, name: '华南大区' },
  { id: 17, organisation: 1, parent: 14, name: '西南大区' },
  { id: 23, organisation: 1, parent: 15, name: '上海办事处' },
  { id: 18, organisation: 1, parent: 10, name: '生产制造部' },
  { id: 19, organisation: 1, parent: 10, name: '供应链与采购部' },
  { id: 20, organisation: 2, parent: null, name: '零售总部' },
  { id: 21, organisation: 2, parent: 20, name: '门店运营部' },
  { id: 22, organisation: 2, parent: 20, name: '线上商城部' },
  ...retailDepartments,
];

/**
 * The four roles written here name no organisation and so hold for all; the retail ones follow.
 */
export const roles: Role[] = [
  { id: 1, name: '系统管理员' },
  { id: 2, name: '部门主管' },
  { id: 3, name: '数据分析师' },
  { id: 4, name: '只读用户' },
  ...retailRoles,
];

/**
 * Fills in what the accounts have in common. The role 'administrator' exists only as an argument:
 * it is stored as 'staff', and the organisations are entered under administers as well. Both
 * properties then hold the same array, so a change to one shows in the other. The phone number
 * ends in 8000 + id, 8101 for id 101, and keeps its length while ids stay below 2000.
 */
const person = (
  id: number,
  username: string,
  name: string,
  position: string,
  department: number | null,
  role: Account['role'] | 'administrator' = 'staff',
  organisationIds: number[] = [1],
): Account => ({
  id,
  username,
  password: 'movara2026',
  name,
  phone: `1380013${String(8000 + id)}`,
  email: `${username}@yunling.example`,
  organisations: organisationIds,
  department,
  position,
  role: role === 'administrator' ? 'staff' : role,
  administers: role === 'administrator' ? organisationIds : [],
});

/** For each case one: administrator, two organisations, one, few rights, none; behind them colleagues for lists. */
export const accounts: Account[] = [
  person(101, 'demo', '林清', '数字化负责人', 13, 'administrator'),
  person(102, 'wangfang', '王芳', '经营分析经理', 11, 'staff', [1, 2]),
  person(103, 'chenhao', '陈浩', '华东大区销售经理', 15),
  person(104, 'visitor', '赵敏', '外部顾问', 12, 'viewer'),
  person(105, 'newcomer', '周扬', '新员工', null, 'staff', []),
  person(106, 'liuwei', '刘伟', '财务主管', 12),
  person(107, 'sunli', '孙丽', '采购专员', 19),
  person(108, 'zhoujie', '周杰', '生产计划员', 18),
  person(109, 'wuxia', '吴霞', '华南大区销售经理', 16),
  person(110, 'zhengqiang', '郑强', '西南大区销售经理', 17),
  person(111, 'huangmei', '黄梅', '门店运营经理', 21, 'staff', [2]),
  person(112, 'xujun', '徐军', '商城运营专员', 22, 'staff', [2]),
  person(113, 'administrator', '系统管理员', '平台管理员', 20, 'administrator', [2]),
];

/** Who runs the server itself. */
export const operators = ['demo', 'administrator'];

/**
 * Taken by position, so the first entry of accounts must stay the administrator of organisation 1.
 */
export const administrator = accounts[0] as Account;
