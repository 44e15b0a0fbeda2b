import type { WidgetRecord } from '../../../renderer/charts/contracts';
import { ChartFactory } from '../../../renderer/charts/types/ChartFactory';
import type { SectionFactory } from '../section';

const SIZE = { width: '520px', height: '300px' };

export const charts: SectionFactory = (say) => {
  const factory = new ChartFactory();
  const chart = (type: string, record: WidgetRecord, data?: unknown) => (holder: HTMLElement) => {
    const box = document.createElement('div');
    holder.append(box);
    const widget = factory.createChart(type, box, record)!;
    widget.setStyle(SIZE);
    widget.ensureRuntimeInit();
    void widget.update(null, data);
    return widget;
  };
  return {
    id: 'chart',
    title: say('图表', 'Charts'),
    samples: [{ label: say('柱状图', 'Bars'), build: chart('Bar', {}) }],
  };
};
