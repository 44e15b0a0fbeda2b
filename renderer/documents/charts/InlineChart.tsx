import { Button, Spin } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AnswerPartProps } from '../../shell/ui/agentParts';
import { loadChartEngine } from '../../shell/ui/charts/loadChartEngine';
import './chart.css';

/** How far away from the visible part a chart is drawn already. */
const NEAR = '600px';

/** Whether charts can be drawn. After a failure the next one tries again. */
export const ensureChartView = (): Promise<boolean> =>
  loadChartEngine().then(
    () => true,
    (error) => {
      console.error('[InlineChart] 加载 chart-view 失败:', error);
      return false;
    },
  );

/** A chart inside an answer, as its agent has configured it. Nothing in the configuration runs. */
export default function InlineChart({ config }: AnswerPartProps) {
  const { t } = useTranslation(['pages/htmlBi', 'common']);
  const place = useRef<HTMLDivElement>(null);
  const [state, setState] = useState<'loading' | 'drawn' | 'failed'>('loading');
  const [attempt, setAttempt] = useState(0);
  // A streaming answer hands over the same configuration again and again.
  const written = JSON.stringify(config);

  useEffect(() => {
    const element = place.current!;
    let end: (() => void) | undefined;
    let isCurrent = true;
    const observer = new IntersectionObserver(
      async (seen) => {
        if (!seen.at(-1)?.isIntersecting) return;
        observer.disconnect();
        setState('loading');
        if (!(await ensureChartView())) return isCurrent && setState('failed');
        const { drawAnswerChart } = await import('./drawAnswerChart');
        if (isCurrent) end = drawAnswerChart(element, written, (isDrawn) => setState(isDrawn ? 'drawn' : 'failed'));
      },
      { rootMargin: NEAR, scrollMargin: NEAR },
    );
    observer.observe(element);
    return () => {
      isCurrent = false;
      observer.disconnect();
      end?.();
    };
  }, [written, attempt]);

  return (
    <figure className="yqt-answer-chart">
      <div ref={place} />
      {state === 'loading' && <Spin />}
      {state === 'failed' && (
        <p>
          {t('chartFailed')}
          <Button size="small" onClick={() => setAttempt(attempt + 1)}>
            {t('common:chongshi')}
          </Button>
        </p>
      )}
    </figure>
  );
}
