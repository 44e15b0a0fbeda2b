/*
 * Declares the settings of two number filters as nested blocks whose keys are the names under
 * which values are saved. NumberSlider reads the slider's keys from its effect record, so renaming
 * one here cuts it off there.
 */
import type { Block, Choice } from '../../../../charts/core/definition/Block';
import { choice, colour, font, number } from '../../../../charts/core/definition/blocks/settings';
import { controlSchema, toggle } from '../base/schema';

/** A range of numbers stands between its bounds: "3 ≤ x < 5". */
const COMPARATORS = [
  { name: '≤', value: 6 },
  { name: '<', value: 5 },
] as unknown as Choice[];

export const numberRangeSchema = controlSchema({
  effect: [
    toggle('shezhimorenzhi', 'setDefault', [number('zuixiaozhi', 'min', 0), number('zuidazhi', 'max', 100)]),
    choice('zuixiaozhibijiao', 'minSelect', COMPARATORS),
    choice('zuidazhibijiao', 'maxSelect', COMPARATORS),
  ],
});

const BOUNDS: Choice[] = [
  { name: 'congshuju', value: 'data' },
  { name: 'gudingzhi', value: 'fixed' },
];

/**
 * The number counts only while its choice is 'fixed'; with 'data', NumberSlider takes the end of
 * the column instead.
 */
const bound = (title: 'zuixiaozhi' | 'zuidazhi', type: string, key: string, own: number): Block => ({
  ...choice(title, type, BOUNDS),
  children: [{ ...number('gudingzhi', key, own), show: 'fixed' }],
});

/**
 * The defaults 0, 50 and 1 repeat NumberSlider's own fallbacks for start, end and step.
 */
export const sliderSchema = controlSchema({
  hasData: true,
  effect: [
    toggle('shezhimorenzhi', 'setDefault', [number('kaishi', 'start', 0), number('jieshu', 'end', 50)]),
    bound('zuixiaozhi', 'minType', 'min', 0),
    bound('zuidazhi', 'maxType', 'max', 100),
    number('buchang', 'step', 1),
  ],
  // A rail has no border.
  style: {
    title: 'guolvqiyangshi',
    key: 'filterStyle',
    children: [font('filterTextStyle'), colour('beijingyanse', 'backgroundColor'), colour('zhutiyanse', 'color')],
  },
});
