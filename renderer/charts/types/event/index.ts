/*
 * Registers the two event charts, which share their category, tags and field counts and differ in
 * widget, type and displayed names.
 */
import type { TypeRecord } from '../TypeRecord';
import { HorizontalEvent } from './HorizontalEvent';
import { VerticalEvent } from './VerticalEvent';

/**
 * Spread last into both entries, so a key added here wins over the same key there.
 */
const common = {
  category: 'display',
  tags: ['timeline', 'milestone', '时间轴'] as string[],
  dimensions: 1,
  measures: [1, -1] as [number, number],
} as const;

export const horizontalEvent: TypeRecord = {
  widget: HorizontalEvent,
  entries: [{ type: 'HorizontalEvent', displayName: '横向事件图', displayNameEn: 'Horizontal timeline', ...common }],
};

export const verticalEvent: TypeRecord = {
  widget: VerticalEvent,
  entries: [{ type: 'VerticalEvent', displayName: '纵向事件图', displayNameEn: 'Vertical timeline', ...common }],
};
