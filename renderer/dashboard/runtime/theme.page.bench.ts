/*
 * Measures how long the page is blocked while a theme colour is dragged over a live dashboard. The
 * dashboard is built once, and its data must have arrived before a figure is taken. Both figures
 * share it and run the same drag, with different overrides.
 */
import { answer } from '../../../e2e/gallery/sections/dashboards';
import { figure } from '../../../e2e/kit/bench';
import { staticPath } from '../../../e2e/kit/staticFiles';
import { salesOverview } from '../../../sample-server/data/reports/salesOverview';
import { createDefaultVisualTheme } from '../../charts/core/theme/dashboardPresets';
import type { VisualTheme } from '../../contracts/widget';
import { readSetting } from '../records/read';
import { LMDashboard } from './LMDashboard';

const host = document.createElement('div');
host.style.cssText = 'width: 1600px; height: 900px';
document.body.append(host);
const config = { ...readSetting(structuredClone(salesOverview.setting)) };
const dashboard = LMDashboard.create(host, config, { options: { biDataConfigWithData: answer, staticPath } });
await dashboard.updateData(config.data.dataConfig);
await dashboard.answered();

const FRAMES = 60;
const frame = () => new Promise(requestAnimationFrame);

/** Every frame another colour, as a dragged one gives them. */
async function drag(overridesOf: (color: string) => VisualTheme['overrides']): Promise<string> {
  const tasks: number[] = [];
  // Browsers report a long task only above 50 ms, so an empty list later reads as "under 50".
  const observer = new PerformanceObserver((list) => tasks.push(...list.getEntries().map(({ duration }) => duration)));
  observer.observe({ type: 'longtask' });
  const steps: number[] = [];
  for (let step = 0; step < FRAMES; step++) {
    await frame();
    // Adds three to the blue part each frame: the last step, 59, gives 2030f1, so nothing carries
    // over into green and there are six digits throughout.
    const color = `#${(0x203040 + step * 3).toString(16)}`;
    // Times the synchronous part alone; work that is put off can only show among the long tasks.
    const start = performance.now();
    dashboard.themeRuntime!.setVisualTheme({ ...createDefaultVisualTheme(), overrides: overridesOf(color) });
    steps.push(performance.now() - start);
  }
  // Late work and the observer's entries arrive after the last step, and disconnecting too early
  // would lose them.
  await new Promise((resolve) => setTimeout(resolve, 1500));
  observer.disconnect();
  // The zero keeps the maximum from being -Infinity without long tasks. Of 60 sorted steps, index
  // 30 is the upper of the two middle ones.
  const [longest, step] = [Math.max(0, ...tasks), steps.toSorted((a, b) => a - b)[FRAMES / 2]!];
  return `longest task ${longest ? Math.round(longest) : 'under 50'} ms, ${tasks.length} above 50 ms; a step takes ${step.toFixed(1)} ms`;
}

const ground = (color: string) => ({ type: 'color' as const, color });
figure('a colour of the page that is dragged over a dashboard of 18 widgets', {
  measure: () => drag((color) => ({ dashboard: { background: ground(color) } })),
  goal: 'no task above 50 ms',
});
figure('the same with the ground of its widgets', {
  measure: () => drag((color) => ({ component: { background: ground(color) } })),
  goal: 'no task above 50 ms',
});
