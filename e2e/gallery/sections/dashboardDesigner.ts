/*
 * Opens a chosen set of sample reports in the full designer, each in a box of fixed size. Options
 * are the shared ones of the chart designer section, extended per report with its type and the
 * template sources.
 */
import { Designer } from '../../../renderer/dashboard/designer/engine/Designer';
import type { Template } from '../../../renderer/dashboard/designer/left/templates';
import { openReport } from '../../../renderer/dashboard/designer/page/load';
import { dashboardTemplates } from '../../../sample-server/data/dashboardTemplates';
import { reports } from '../../../sample-server/data/reports';
import { followGallery } from '../sampleCharts';
import type { SectionFactory } from '../section';
import { designerOptions } from './chartDesigner';

/**
 * Picks reports by id. The samples keep the order of the reports list, not of this one, and an id
 * that is not in that list simply yields no sample.
 */
const SHOWN = [9001, 9002, 9004, 9005, 9006];

/** The whole designer, with the centre of templates that its page leaves out. */
export const dashboardDesigner: SectionFactory = (say) => {
  followGallery(say);
  return {
    id: 'dashboard-designer',
    title: say('大屏设计器', 'Dashboard designer'),
    samples: reports
      .filter(({ id }) => SHOWN.includes(id))
      .map((report) => ({
        label: `${report.id} ${report.name}`,
        wide: true,
        build(holder: HTMLElement) {
          const box = document.createElement('div');
          Object.assign(box.style, { width: '1400px', height: '800px' });
          holder.append(box);
          const options = {
            ...designerOptions,
            type: report.type as 1 | 2 | 3,
            // vite.config.ts serves them.
            customTemplatePath: '/media',
            onCustomTemplates: async () => ({ customTemplates: dashboardTemplates as unknown as Template[] }),
          };
          // The designer edits a copy. Without the clone, changes could reach the shared sample
          // record and show up the next time it is opened.
          return new Designer(box, options, openReport(structuredClone(report) as never));
        },
      })),
  };
};
