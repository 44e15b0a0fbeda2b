/*
 * Builds the tooltip, margin and bar settings of charts as blocks of text keys, with the common
 * controls taken from `./settings`.
 */
import type { Block, TextKey } from '../Block';
import { colour, drawnFont, shown, size } from './settings';

export const tooltipBlock = (): Block => ({
  title: 'tishikuang',
  key: 'tooltip',
  children: [
    shown(true),
    { title: 'tishineirong', key: 'formatterContent', widget: 'fieldText', default: '' },
    drawnFont(),
  ],
});

/**
 * Title, key below `grid` and default. The tuple type lets gridBlock pass them on without
 * conversions: the first row gives `grid.top`, from 0 to 200, starting at 40.
 */
const MARGINS: readonly [TextKey, string, number][] = [
  ['shangbianju', 'top', 40],
  ['youbianju', 'right', 20],
  ['xiabianju', 'bottom', 12],
  ['zuobianju', 'left', 16],
];

/** The margins around the axes. */
export const gridBlock = (): Block => ({
  title: 'huituqu',
  key: 'grid',
  children: MARGINS.map(([title, key, own]) => size(title, key, [0, 200], own)),
});

/**
 * A null width means that none is chosen, as the range begins at 1.
 */
export const barStyleBlock = (): Block => ({
  title: 'zhutiyangshi',
  key: 'barStyle',
  children: [
    size('zhukuan', 'barWidth', [1, 100], null),
    {
      title: 'xianshibeijing',
      key: 'showBackground',
      widget: 'switch',
      default: false,
      children: [{ ...colour('beijingyanse', 'backgroundColor'), show: true }],
    },
    { title: 'yuanjiao', key: 'customRadius', widget: 'radius', default: { useVal: true, auto: true, enable: {} } },
  ],
});
