/*
 * Defines the device ledger form and generates its 5000 rows, numbered from 5000 down to 1. The
 * option lists at the top supply both the select fields and the random picks, which keeps the
 * stored values within the options. The check form calls the same generator and finds a row by its
 * number, so the numbering and the row order are relied on outside this form.
 */
import type { FormField } from '../../../renderer/contracts/form';
import { repeatable } from '../../random';
import { dayText } from '../../store/tables';
import type { SampleForm } from './sampleForm';

const KINDS = ['数控机床', '注塑机', '空压机', '传送线', '机械臂', '叉车', '配电柜', '检测仪'];
/**
 * Keys are what a record stores, and the values are the labels shown for them.
 */
const STATES = { running: '运行', idle: '闲置', repair: '维修中', retired: '已报废' };
const PLANTS = ['一厂', '二厂', '三厂'];
const SUPPLIERS = ['华锐重工', '精博自动化', '东海机电', '新辰仪器'];
const KEEPERS = ['103', '107', '108', '109', '110'];

/**
 * Values and names pair up by position, so both lists need the same order and length. Without
 * names the stored values serve as their own labels.
 */
const choice = (title: string, values: string[], names = values): FormField => ({
  type: 'string',
  title,
  widget: 'select',
  enum: values,
  enumNames: names,
});

export const deviceForm: SampleForm = {
  id: 703,
  name: '设备台账',
  sheet: 1703,
  unique: 'code',
  schema: {
    type: 'object',
    title: '设备台账',
    displayType: 'row',
    labelWidth: 110,
    column: 2,
    properties: {
      code: { type: 'string', title: '设备编号', widget: 'uniqueCheckInput', required: true },
      name: { type: 'string', title: '设备名称', widget: 'input', required: true },
      kind: choice('类别', KINDS),
      state: choice('状态', Object.keys(STATES), Object.values(STATES)),
      grade: { type: 'number', title: '重要等级', widget: 'rate' },
      keeper: { type: 'string', title: '责任人', widget: 'employeePicker' },
      place: {
        type: 'object',
        title: '安装位置',
        widget: 'collapse',
        properties: {
          plant: choice('工厂', PLANTS),
          workshop: { type: 'string', title: '车间', widget: 'input' },
          line: {
            type: 'object',
            title: '产线',
            widget: 'lineTitle',
            properties: {
              number: { type: 'string', title: '产线号', widget: 'input' },
              position: { type: 'number', title: '工位', widget: 'inputNumber', props: { min: 1 } },
            },
          },
        },
      },
      purchase: {
        type: 'object',
        title: '采购信息',
        widget: 'collapse',
        properties: {
          supplier: choice('供应商', SUPPLIERS),
          date: { type: 'string', title: '购置日期', widget: 'date', format: 'date' },
          price: { type: 'number', title: '购置价格（元）', widget: 'inputNumber', props: { min: 0, precision: 2 } },
        },
      },
    },
  },
  records(now) {
    const next = repeatable(703);
    // Expects a non-empty list and a draw below 1; otherwise the index misses and the cast hides
    // an undefined. With 8 kinds, a draw of 0.5 gives index 4.
    const pick = <Item>(list: readonly Item[]) => list[Math.floor(next() * list.length)] as Item;
    return Array.from({ length: 5000 }, (_, age) => {
      // Counting down gives each row its own number, which keeps the unique code field free of
      // duplicates: SB-05000 first, SB-00001 last.
      const number = 5000 - age;
      const kind = pick(KINDS);
      // Properties are evaluated in order and share one stream of draws, so adding or moving a
      // draw changes what follows. State takes a second draw only when the first is 0.8 or more,
      // and that pick can also land on running. Price runs from 5000 to just about 905000; a draw
      // of 0.5 gives 455000.
      return {
        code: `SB-${String(number).padStart(5, '0')}`,
        name: `${kind} ${number}`,
        kind,
        state: next() < 0.8 ? 'running' : pick(Object.keys(STATES)),
        grade: 1 + Math.floor(next() * 5),
        keeper: pick(KEEPERS),
        place: {
          plant: pick(PLANTS),
          workshop: `${1 + Math.floor(next() * 6)} 车间`,
          line: { number: `L${1 + Math.floor(next() * 12)}`, position: 1 + Math.floor(next() * 30) },
        },
        purchase: {
          supplier: pick(SUPPLIERS),
          date: dayText(now, -30 - Math.floor(next() * 3000)),
          price: Math.round((5 + next() * 900) * 1000),
        },
      };
    });
  },
};
