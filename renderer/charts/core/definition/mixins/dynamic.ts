/*
 * Describes the carousel of tooltips as nested plain data. The block tooltipCarousel has neither
 * title nor widget and only adds a level to the path, as in interactions, tooltipCarousel, open.
 */
import type { Mixin } from '.';

/**
 * Speed and linkage are children of the switch and carry show: true, the value of the switch when
 * it is on. Intervals are in milliseconds.
 */
export const dynamicCarouselMixin: Mixin = {
  interactions: {
    title: '控件展示动画',
    key: 'interactions',
    children: [
      {
        key: 'tooltipCarousel',
        children: [
          {
            title: '轮播',
            key: 'open',
            widget: 'switch',
            default: false,
            children: [
              {
                title: '动画速度',
                key: 'interval',
                widget: 'select',
                default: 1000,
                show: true,
                option: [
                  { name: '0.5秒', value: 500 },
                  { name: '1秒', value: 1000 },
                  { name: '1.5秒', value: 1500 },
                  // Saved records have this value under this name.
                  { name: '2秒', value: 1800 },
                  { name: '3秒', value: 3000 },
                ],
              },
              { title: '触发联动', key: 'triggerLinkage', widget: 'switch', default: false, show: true },
            ],
          },
        ],
      },
    ],
  },
};
