/*
 * Registers the candlestick chart for the catalogue, with exactly one dimension and the four
 * measures that make a candle.
 */
import type { TypeRecord } from '../TypeRecord';
import { Candlestick } from './Candlestick';

export const candlestick: TypeRecord = {
  widget: Candlestick,
  entries: [
    {
      type: 'Candlestick',
      category: 'statistics',
      displayName: 'K线图',
      displayNameEn: 'Candlestick chart',
      tags: ['stock', 'price', '股票', '蜡烛图'],
      dimensions: 1,
      measures: 4,
    },
  ],
};
