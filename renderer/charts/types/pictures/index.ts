/*
 * Ties both picture widgets to their entries: one works without fields, the other takes one or two
 * measures.
 */
import type { TypeRecord } from '../TypeRecord';
import { ImageData } from './ImageData';
import { ImageValData } from './ImageValData';

/**
 * What both entries share. As const keeps the words as literal types instead of widening them to
 * string.
 */
const display = { dimensions: 0, category: 'display', renderer: 'dom' } as const;

export const imageData: TypeRecord = {
  widget: ImageData,
  entries: [
    { type: 'ImageData', displayName: '图片', displayNameEn: 'Picture', measures: 0, ...display, tags: ['image'] },
  ],
};

export const imageValData: TypeRecord = {
  widget: ImageValData,
  entries: [
    {
      type: 'ImageValData',
      displayName: '图片值',
      displayNameEn: 'Picture with a value',
      measures: [1, 2],
      ...display,
      tags: ['image'],
    },
  ],
};
