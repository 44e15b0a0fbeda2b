/** The large one of the two organisations: its regions, cities and shops, and the thousands who work there. */
import { repeatable } from '../random';
import type { Account, Department, Role } from './company';

const RETAIL = 2;
const OPERATIONS = 21;
/**
 * Subtracted from the wanted number of people, so that the total includes them. A count of 4 or
 * less yields an empty list.
 */
const KNOWN = 4; // who have a name in the company's records

/**
 * The order decides the department ids, so a new region belongs at the end and a new city at the
 * end of its region.
 */
const REGIONS: Record<string, string[]> = {
  华东区: ['上海', '杭州', '南京', '苏州', '合肥'],
  华南区: ['广州', '深圳', '厦门', '南宁', '海口'],
  华北区: ['北京', '天津', '石家庄', '太原', '济南'],
  华中区: ['武汉', '长沙', '郑州', '南昌'],
  西南区: ['成都', '重庆', '昆明', '贵阳', '拉萨'],
  西北区: ['西安', '兰州', '银川', '西宁', '乌鲁木齐'],
  东北区: ['沈阳', '大连', '长春', '哈尔滨'],
};

export const retailDepartments: Department[] = Object.entries(REGIONS).flatMap(([region, cities], place) => {
  // Regions are ten ids apart: 华南区 at place 1 gets 211 and its first shop 212. That leaves room
  // for nine shops, as a tenth would take the id of the next region.
  const id = 201 + place * 10;
  return [
    { id, organisation: RETAIL, parent: OPERATIONS, name: region },
    ...cities.map((city, index) => ({
      id: id + index + 1,
      organisation: RETAIL,
      parent: id,
      name: `${city}门店`,
    })),
  ];
});

export const retailRoles: Role[] = [
  '店长',
  '导购',
  '收银员',
  '仓管员',
  '区域经理',
  '商品专员',
  '客服专员',
  '财务专员',
].map((name, place) => ({ id: 11 + place, name, organisation: RETAIL }));

/** Each with its letters in user names. */
const FAMILY_NAMES = [
  ...['王|wang', '李|li', '张|zhang', '刘|liu', '陈|chen', '杨|yang', '黄|huang', '赵|zhao', '吴|wu', '周|zhou'],
  ...['徐|xu', '孙|sun', '马|ma', '朱|zhu', '胡|hu', '郭|guo', '何|he', '林|lin', '高|gao', '罗|luo'],
];
const GIVEN_NAMES = [
  ...['伟|wei', '敏|min', '静|jing', '磊|lei', '洋|yang', '艳|yan', '勇|yong', '杰|jie', '娟|juan', '涛|tao'],
  ...['明|ming', '超|chao', '秀英|xiuying', '霞|xia', '平|ping', '刚|gang', '桂英|guiying', '思远|siyuan'],
  ...['雨桐|yutong', '子涵|zihan', '一鸣|yiming', '嘉怡|jiayi', '文博|wenbo', '晓燕|xiaoyan'],
];

/** The people of the shops. Their user names are numbered: so many share a name. */
export function retailPeople(count: number): Account[] {
  // Every draw comes from this one generator, in the order family name, given name, shop, role.
  // Another draw in between, or a longer name list, changes the people that follow.
  const next = repeatable(2996);
  // Needs a list that is not empty and draws below 1, since the cast would hide an undefined item.
  const pick = <Item>(list: readonly Item[]) => list[Math.floor(next() * list.length)] as Item;
  const shops = retailDepartments.filter(({ parent }) => parent !== OPERATIONS);
  // Counts by letters, not by characters, so that two names spelt alike still get different user
  // names.
  const named = new Map<string, number>();
  return Array.from({ length: count - KNOWN }, (_, place) => {
    const [family = '', familyLetters = ''] = pick(FAMILY_NAMES).split('|');
    const [given = '', givenLetters = ''] = pick(GIVEN_NAMES).split('|');
    const letters = familyLetters + givenLetters;
    // Hides the parameter of the same name; the first wangwei becomes wangwei1, the next wangwei2.
    const count = (named.get(letters) ?? 0) + 1;
    named.set(letters, count);
    const username = `${letters}${count}`;
    // The phone number is derived from the place, so no two are the same: place 1 ends in
    // 10007919.
    return {
      id: 20_001 + place,
      username,
      password: 'movara2026',
      name: family + given,
      phone: `139${String(10_000_000 + place * 7919).slice(-8)}`,
      email: `${username}@retail.example`,
      organisations: [RETAIL],
      department: pick(shops).id,
      position: '门店员工',
      role: next() < 0.92 ? 'staff' : 'viewer',
      administers: [],
    };
  });
}
