/*
 * Puts sample dashboards on a canvas and lets their widgets be edited, with the sample server's
 * tables as data. A button above the canvas and the canvas's editChart event both end in
 * editors.open. The exported options answer the designers' questions about rows and columns
 * without a server.
 */
import type { DesignerOptions } from '../../../renderer/contracts/designer';
import { DashboardCanvas } from '../../../renderer/dashboard/canvas/DashboardCanvas';
import { WidgetEditors } from '../../../renderer/dashboard/chart-designer/containers/WidgetEditors';
import { readSetting } from '../../../renderer/dashboard/records/read';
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
    // A missing row, or 0, means no limit; 20 keeps the first 20 rows.
    const { row } = request.params as { row?: number };
    return { columns, data: row ? data.slice(0, row) : data };
  },
  biDataConfig: async (id) => {
    // Compared as text, so that 9 and '9' find the same table.
    const table = tables.find((one) => String(one.id) === String(id));
    if (!table) throw new Error(`No sample table ${id}`);
    // Formula columns are kept, and the name is given as both o_name and name.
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

/** A page on which the pencil above a widget opens its editor. The buttons do so, too. */
export const chartDesigner: SectionFactory = (say) => {
  followGallery(say);
  return {
    id: 'chart-designer',
    title: say('图表设计器', 'Chart designer'),
    samples: dashboards
      .filter(({ id }) => [9001, 9002, 9021].includes(id))
      .map(({ id, name, setting }) => ({
        label: `${id} ${name}`,
        wide: true,
        build: (holder: HTMLElement) => {
          // The setting is shared by every build of this sample, so it is cloned first; edits on
          // the canvas would otherwise show up in the next one.
          const config = readSetting(structuredClone(setting));
          const box = document.createElement('div');
          Object.assign(box.style, { width: '1280px', height: '720px' });
          const buttons = config.charts.map(({ id: widget, type }) => {
            // canvas and editors are declared further down. That works because they are read on a
            // click, after the build has finished.
            const onClick = () => editors.open(canvas.getControl(widget)!);
            return new LmButton(holder, { children: `${widget} (${type})`, size: 'small', onClick });
          });
          holder.append(box);
          // Comes before the editors, which need the canvas, and after the box is in the page.
          const canvas = new DashboardCanvas(box, { ...designerOptions, config });
          const editors = new WidgetEditors(canvas, designerOptions);
          canvas.on('editChart', (view) => editors.open(view));
          return [...buttons, canvas, editors];
        },
      })),
  };
};
