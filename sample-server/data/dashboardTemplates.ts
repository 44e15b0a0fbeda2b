/*
 * Lists templates that reuse the settings of the sample reports, and draws a small SVG preview for
 * each from its type and colours. A template may lack its dashboard, and pictureOf works for it
 * all the same because it reads neither the setting nor the folder.
 */
import type { DashboardConfig } from '../../renderer/contracts/dashboard';
import { designPractice } from './reports/designPractice';
import { salesOverview } from './reports/salesOverview';
import { workshopScreen } from './reports/workshopScreen';

interface SampleTemplate {
  text: string;
  folder: string;
  scenario: string;
  theme: string;
  /** 1 computers, 2 phones. */
  type: number;
  colours: [ground: string, marks: string];
  /** Nothing: its file is lost. */
  dashboard?: unknown;
}

/**
 * The cast gives access to visualTheme. The dark template spreads both levels into new objects, so
 * its preset does not reach the report itself.
 */
const overview = salesOverview.setting as DashboardConfig;

/** Ready-made dashboards, from which authors begin. */
export const dashboardTemplates: readonly SampleTemplate[] = [
  {
    text: '经营驾驶舱',
    folder: 'operations',
    scenario: '经营',
    theme: '深色',
    type: 1,
    colours: ['#0f121a', '#5b8ff9'],
    dashboard: { ...overview, visualTheme: { ...overview.visualTheme, presetId: 'classic-dark' } },
  },
  {
    text: '车间看板',
    folder: 'workshop',
    scenario: '生产',
    theme: '科技',
    type: 1,
    colours: ['#061427', '#36cfc9'],
    dashboard: workshopScreen.setting,
  },
  {
    text: '手机日报',
    folder: 'daily',
    scenario: '经营',
    theme: '浅色',
    type: 2,
    colours: ['#f5f6f8', '#2b69d6'],
    dashboard: designPractice.find(({ type }) => type === 2)!.setting,
  },
  {
    text: '季度复盘（文件缺失）',
    folder: 'quarter',
    scenario: '经营',
    theme: '浅色',
    type: 1,
    colours: ['#ffffff', '#f6bd16'],
  },
];

/** A sketch of bars in the colours of the template. */
export const pictureOf = ({ type, colours: [ground, marks] }: SampleTemplate): string => {
  // Phones get an upright picture, computers a wide one.
  const [width, height] = type === 2 ? [215, 466] : [320, 180];
  const bars = [0.5, 0.8, 0.35, 0.65, 0.45].map((share, place) => {
    // Five bars share six steps. They begin at 0.7 and the last ends at 5.3, which leaves equal
    // margins.
    const step = width / 6;
    // The largest share, 0.8, gives 86.4 of 180; all bars stand on the line at 0.85 of the height.
    const size = height * 0.6 * share;
    return `<rect x="${step * (place + 0.7)}" y="${height * 0.85 - size}" width="${step * 0.6}" height="${size}"/>`;
  });
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}"><rect width="${width}" height="${height}" fill="${ground}"/><g fill="${marks}">${bars.join('')}</g></svg>`;
};
