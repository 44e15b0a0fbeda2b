/*
 * Puts an editing canvas with its layer panel above a reader's dashboard, for two of the sample
 * server's dashboards. Changes flow one way: the canvas emits the next configuration and the
 * dashboard is updated with it. Both start from the same configuration and share the options that
 * supply data and static paths.
 */
import { DashboardCanvas } from '../../../renderer/dashboard/canvas/DashboardCanvas';
import { LayerPanel } from '../../../renderer/dashboard/canvas/layers/LayerPanel';
import { readSetting } from '../../../renderer/dashboard/records/read';
import { LMDashboard } from '../../../renderer/dashboard/runtime/LMDashboard';
import { dashboards } from '../../../sample-server/data/reports';
import { staticPath } from '../../kit/staticFiles';
import { followGallery } from '../sampleCharts';
import type { SectionFactory } from '../section';
import { answer } from './dashboards';

const options = { biDataConfigWithData: answer, staticPath };

/** What an author lays out, and below it what readers see of that. */
export const freeCanvas: SectionFactory = (say) => {
  followGallery(say);
  return {
    id: 'free-canvas',
    title: say('自由画布', 'Free canvas'),
    samples: dashboards
      .filter(({ id }) => [9001, 9003].includes(id))
      .map(({ id, name, setting }) => ({
        label: `${id} ${name}`,
        wide: true,
        build(holder: HTMLElement) {
          const box = (width: number) => {
            const element = document.createElement('div');
            Object.assign(element.style, { width: `${width}px`, height: '720px', resize: 'both', overflow: 'hidden' });
            holder.append(element);
            return element;
          };
          // The boxes of 960 and 240 pixels fill the 1200 of the first row, so the reader's box
          // wraps below them.
          Object.assign(holder.style, { display: 'flex', flexWrap: 'wrap', width: '1200px' });
          const [author, side, reader] = [box(960), box(240), box(1200)];
          // Cloned so that nothing done to this configuration reaches the imported sample data,
          // and a second build starts from the original setting.
          const config = readSetting(structuredClone(setting));
          const canvas = new DashboardCanvas(author, { ...options, config });
          const layers = new LayerPanel(canvas, { branches: true });
          side.append(layers.el);
          const dashboard = LMDashboard.create(reader, { ...config, previewType: 'pc' }, { options });
          // Not awaited, so build returns before the data has arrived.
          void dashboard.updateData(config.data.dataConfig);
          canvas.on('change', (_change, next) => dashboard.update(next));
          return { destroy: () => [canvas, layers, dashboard].map((one) => one.destroy()) };
        },
      })),
  };
};
