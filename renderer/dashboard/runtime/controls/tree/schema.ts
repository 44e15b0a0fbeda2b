/*
 * Declares the settings of the tree, cascader and time controls, which read them back from their
 * effect by the same keys. The first two are marked as having data.
 */
import type { Choice } from '../../../../charts/core/definition/Block';
import { choice, number } from '../../../../charts/core/definition/blocks/settings';
import { asTheyAre, controlSchema, text, toggle } from '../base/schema';

/**
 * TreeFilter compares with 'multiple' only, so a mode that isn't set means a single choice.
 */
const MODES: Choice[] = [
  { name: 'danxuan', value: 'single' },
  { name: 'duoxuan', value: 'multiple' },
];

export const treeSchema = controlSchema({
  hasData: true,
  effect: [
    choice('xuanzemoshi', 'selectMode', MODES),
    toggle('sousuo', 'showSearch', [], true),
    toggle('shezhimorenzhi', 'setDefault', [text('morenzhi', 'defaultValue')]),
    text('tishiwenzi', 'textTips'),
  ],
});

export const cascaderSchema = controlSchema({
  hasData: true,
  effect: [toggle('kexuanrenyiji', 'changeOnSelect'), text('tishiwenzi', 'textTips')],
});

/**
 * A format may leave out parts: TimeFilter takes them as 0, so '09:30' in 'HH:mm' has second 0.
 */
export const timeSchema = controlSchema({
  effect: [
    choice('shijiangeshi', 'timeFormat', asTheyAre('HH:mm:ss', 'HH:mm', 'HH')),
    number('xiaoshibuchang', 'hourStep', 1),
    number('fenzhongbuchang', 'minuteStep', 1),
    number('miaobuchang', 'secondStep', 1),
    toggle('shezhimorenzhi', 'setDefault', [text('morenzhi', 'defaultValue')]),
    text('tishiwenzi', 'textTips'),
  ],
});
