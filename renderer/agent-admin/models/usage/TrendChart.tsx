/*
 * Draws the daily token counts as solid lines and the cost as a dashed one on its own axis. The
 * drawing code is loaded on demand, so the chart appears some time after the element is mounted.
 * Whenever the days, the language or the theme change, the old drawing is disposed of and a new
 * one made.
 */
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { TokenUsageDay } from '../../../services/agent/models';
import { loadOnce } from '../../../shell/core/loadOnce';
import { useTheme } from '../../../shell/core/theme';
import { trendHint } from './usage';

/**
 * Nothing is imported until the first chart's effect calls this.
 */
const loadDrawing = loadOnce(() => import('../../../platform/drawing'));

/**
 * Each name is both a field of a day and the end of a text key under metrics, so it must exist in
 * both places.
 */
const SERIES = ['prompt_tokens', 'cached_tokens', 'completion_tokens'] as const;

/** Tokens and cost, day by day. */
export function TrendChart({ days }: { days: readonly TokenUsageDay[] }) {
  const { t } = useTranslation('pages/aiModuleManage');
  const { isDark, skin } = useTheme();
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const element = box.current;
    if (!element) return;
    // Does nothing until there is a drawing, since the cleanup may run while the code is still
    // loading.
    let end = () => {};
    let isGone = false;
    void loadDrawing().then(({ createDrawing }) => {
      // The component may have gone or the effect run again during loading. Drawing now would
      // leave a chart that no cleanup disposes of.
      if (isGone) return;
      const drawing = createDrawing(element, '');
      // Reads the theme's CSS variables as they are at this moment. The drawing keeps those
      // values, which is why isDark and skin are among the effect's dependencies though its body
      // doesn't use them.
      const colour = (name: string) => getComputedStyle(element).getPropertyValue(`--ant-qn-color-${name}`);
      const text = { color: colour('text-tertiary') };
      const line = { lineStyle: { color: colour('border-secondary') } };
      const cost = t('metrics.cost');
      // Cost uses the second value axis, as it would be flattened beside token counts on a shared
      // one. That axis draws no split lines, to avoid a second grid. Missing figures count as 0,
      // so the lines have no gaps.
      drawing.setOption({
        color: [colour('primary'), colour('success'), colour('warning'), colour('error')],
        grid: { left: 8, right: 8, top: 36, bottom: 4, containLabel: true },
        legend: { top: 0, textStyle: text },
        tooltip: { trigger: 'axis', formatter: (points: never) => trendHint(points, cost) },
        xAxis: { type: 'category', data: days.map(({ date }) => date), axisLabel: text, axisLine: line },
        yAxis: [
          { type: 'value', axisLabel: text, splitLine: line },
          { type: 'value', axisLabel: text, splitLine: { show: false } },
        ],
        series: [
          ...SERIES.map((name) => ({
            type: 'line',
            name: t(`metrics.${name}`),
            showSymbol: false,
            data: days.map((day) => day[name] ?? 0),
          })),
          {
            type: 'line',
            name: cost,
            yAxisIndex: 1,
            showSymbol: false,
            lineStyle: { type: 'dashed' },
            data: days.map((day) => day.cost ?? 0),
          },
        ],
      } as never);
      // The drawing doesn't follow its element's size by itself and has to be told.
      const observer = new ResizeObserver(() => drawing.resize());
      observer.observe(element);
      end = () => {
        observer.disconnect();
        drawing.dispose();
      };
    });
    return () => {
      isGone = true;
      end();
    };
  }, [days, t, isDark, skin]);
  return <div ref={box} className="yqt-admin-trend" role="img" aria-label={t('trend')} />;
}
