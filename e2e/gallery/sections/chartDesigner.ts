import type { DashboardConfig } from '../../../renderer/contracts/dashboard';
import type { DesignerOptions } from '../../../renderer/contracts/designer';
import { ControlDesigner } from '../../../renderer/dashboard/chart-designer/ControlDesigner';
import { readSetting } from '../../../renderer/dashboard/records/read';
import { LMDashboard } from '../../../renderer/dashboard/runtime/LMDashboard';
import { LmButton } from '../../../renderer/widgets/button/LmButton';
import { dashboards } from '../../../sample-server/data/reports';
import { tables } from '../../../sample-server/data/tables';
import { staticPath } from '../../kit/staticFiles';
import { followGallery } from '../sampleCharts';
import type { SectionFactory } from '../section';
import { answer } from './dashboards';

/** What a page hands to its designers, over the tables of the sample server. */
export const designerOptions: DesignerOptions = {
  type: 1,
  staticPath,
  biDataConfigWithData: async (request) => {
    const { columns, data } = await answer(request);
    const { row } = request.params as { row?: number };
    return { columns, data: row ? data.slice(0, row) : data };
  },
  biDataConfig: async (id) => {
    const table = tables.find((one) => String(one.id) === String(id));
    if (!table) throw new Error(`No sample table ${id}`);
    const columns = table.columns.map(({ name, data_type, formula }) => ({
      o_name: name,
      name,
      data_type,
      formula,
      valid: true,
    }));
    return { id, name: table.name, type: 1, columns };
  },
};

export const chartDesigner: SectionFactory = (say) => {
  followGallery(say);
  return {
    id: 'chart-designer',
    title: say('图表设计器', 'Chart designer'),
    samples: dashboards
      .filter(({ id }) => id === 9001 || id === 9002)
      .map(({ id, name, setting }) => ({
        label: `${id} ${name}`,
        wide: true,
        build: (holder: HTMLElement) => {
          let page: DashboardConfig = readSetting(structuredClone(setting));
          const box = document.createElement('div');
          Object.assign(box.style, { width: '1280px', height: '720px', overflow: 'hidden' });
          const designer = new ControlDesigner(designerOptions);
          const buttons = page.charts.map(({ id: widget, type }) => {
            const edit = () => {
              const chartData = page.charts.find((chart) => chart.id === widget)!;
              const title = chartData.container.title?.text || type;
              designer.echoData({ chartData, headerOption: { title }, dataSheets: page.data.dataConfig, page });
              designer.show();
            };
            return new LmButton(holder, { children: `${widget} (${type})`, size: 'small', onClick: edit });
          });
          holder.append(box);
          const dashboard = LMDashboard.create(
            box,
            { ...page },
            { options: { biDataConfigWithData: answer, staticPath } },
          );
          void dashboard.updateData(page.data.dataConfig);
          designer.on('saveData', (saved) => {
            page = { ...page, charts: page.charts.map((chart) => (chart.id === saved.id ? saved : chart)) };
            dashboard.update(page);
          });
          return { destroy: () => [designer, dashboard, ...buttons].map((one) => one.destroy()).concat(box.remove()) };
        },
      })),
  };
};
