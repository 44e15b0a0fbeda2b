/*
 * Builds the legend settings as text keys, with an extra `format` group for types whose legend
 * entries name single marks. Its decimals show only while `rate` is 2, 3 or 4.
 */
import type { Block } from '../Block';
import { choice, contents, drawnFont, shown, size } from './settings';

/** Of types whose legend names their marks, an entry can also say the value and the share of its mark. */
const format = (): Block => ({
  key: 'format',
  children: [
    {
      ...contents('tulineirong', 'rate'),
      children: [{ ...size('xiaoshuweishu', 'decimal', [0, 6], 0), show: [2, 3, 4] }],
    },
  ],
});

/**
 * Without `namesMarks` the `format` group is missing altogether, not just hidden, so the schema
 * has no default for it. The empty object as default lets callers leave out the argument. Position
 * values such as 'left' and 'middle' are what is stored, so renaming one would orphan saved
 * settings.
 */
export const legendBlock = ({ namesMarks = false } = {}): Block => ({
  title: 'tuli',
  key: 'legend',
  children: [
    shown(true),
    choice('pailie', 'orient', [
      { name: 'shuiping', value: 'horizontal' },
      { name: 'chuizhi', value: 'vertical' },
    ]),
    choice('shuipingweizhi', 'OffsetStartX', [
      { name: 'zuo', value: 'left' },
      { name: 'zhong', value: 'center' },
      { name: 'you', value: 'right' },
    ]),
    choice('chuizhiweizhi', 'OffsetStartY', [
      { name: 'shang', value: 'top' },
      { name: 'zhong', value: 'middle' },
      { name: 'xia', value: 'bottom' },
    ]),
    size('shuipingbianju', 'leftDistance', [0, 200], 0),
    size('chuizhibianju', 'topDistance', [0, 200], 0),
    choice('tubiaoweizhi', 'iconPosition', [
      { name: 'zuo', value: 'left' },
      { name: 'you', value: 'right' },
      { name: 'shang', value: 'top' },
      { name: 'xia', value: 'bottom' },
    ]),
    ...(namesMarks ? [format()] : []),
    drawnFont(),
  ],
});
