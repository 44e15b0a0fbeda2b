/*
 * Describes the settings that the date controls offer, put together from a few shared blocks. A
 * source block asks for none, a relative date or a fixed one, and its children name in show the
 * answer under which they appear. The blocks come from functions, so each schema builds its own.
 */
import type { Block, Choice, TextKey } from '../../../../charts/core/definition/Block';
import { choice } from '../../../../charts/core/definition/blocks/settings';
import { asTheyAre, controlSchema, text, toggle } from '../base/schema';
import { PRESETS } from './dates';
import { SINGLE_DATES } from './relativeDates';

/**
 * These numbers are saved as setDefault and range. The functions in dates.ts compare with the same
 * 2 and 3, so both places have to change together.
 */
const NONE = 1;
const RELATIVE = 2;
const FIXED = 3;

const singleDates = (): Choice[] => SINGLE_DATES.map(([value, name]) => ({ name, value }));
const ranges = (): Choice[] => PRESETS.map(({ key, code }) => ({ name: key, value: code }));
/**
 * Appears only while the source around it is set to a fixed date. The key must be spelled as
 * dates.ts reads it.
 */
const date = (title: TextKey, key: string): Block => ({ title, key, widget: 'date', default: '', show: FIXED });

const source = (title: TextKey, key: string, none: TextKey, children: Block[]): Block => ({
  ...choice(title, key, [
    { name: none, value: NONE },
    { name: 'dongtairiqi', value: RELATIVE },
    { name: 'gudingriqi', value: FIXED },
  ]),
  children,
});

/** Which dates can be picked. */
const bounds = (): Block =>
  source('riqifanwei', 'range', 'buxian', [
    { ...choice('dongtairiqi', 'dynamic', ranges()), show: RELATIVE },
    date('kaishi', 'start'),
    date('jieshu', 'end'),
  ]);

const FORMATS = ['YYYY-MM-DD', 'YYYY/MM/DD', 'YYYY.MM.DD', 'YYYY年MM月DD日', 'YYYYMMDD'];

const dateEffect = (): Block[] => [
  source('morenzhi', 'setDefault', 'wu', [
    { ...choice('dongtairiqi', 'dynamicDefault', singleDates()), show: RELATIVE },
    date('gudingriqi', 'customDefult'),
  ]),
  bounds(),
  choice('riqigeshi', 'dateFormat', asTheyAre(...FORMATS)),
];

export const dateSchema = controlSchema({ effect: [...dateEffect(), text('tishiwenzi', 'textTips')] });

/** An open calendar has no empty field in which a hint could stand. */
export const calendarSchema = controlSchema({ effect: dateEffect() });

/**
 * The relative default offers ranges here, not single dates, because getRangeDate passes its code
 * to rangeDate and needs two ends.
 */
const rangeEffect = (): Block[] => [
  source('morenzhi', 'setDefault', 'wu', [
    { ...choice('dongtairiqi', 'dynamicDefault', ranges()), show: RELATIVE },
    date('kaishi', 'customStartDefult'),
    date('jieshu', 'customEndDefult'),
  ]),
  bounds(),
];

/**
 * The default codes must occur in PRESETS, since presetsOf drops others: 23 is jinri, 17 benzhou,
 * 7 benyue and 14 bennian.
 */
const presets = (key: string): Block => ({
  title: 'kuaijieriqi',
  key,
  widget: 'checkboxes',
  default: [23, 17, 7, 14],
  option: ranges(),
});

export const monthRangeSchema = controlSchema({ effect: rangeEffect() });

export const dayRangeSchema = controlSchema({
  effect: [...rangeEffect(), toggle('kuaijieriqi', 'quickOptions', [presets('presetValue')])],
});

/**
 * In this schema setDefault and dynamicDefault are switches, not a source with codes, and
 * QuickDate reads them as plain truth values.
 */
export const quickDateSchema = controlSchema({
  effect: [
    presets('presets'),
    toggle('shezhimorenzhi', 'setDefault', [toggle('xuanzhongdiyixiang', 'dynamicDefault', [], true)]),
  ],
});
