/*
 * Puts a live dashboard next to its theme panel so that a change in the panel is seen on the page.
 * Both start from one configuration, read from a clone of the stored report. The panel reports a
 * theme through its events, and the handler passes it on to the dashboard.
 */
import { VisualThemePanel } from '../../../renderer/dashboard/designer-panels/theme/VisualThemePanel';
import { readSetting } from '../../../renderer/dashboard/records/read';
import { LMDashboard } from '../../../renderer/dashboard/runtime/LMDashboard';
import { salesOverview } from '../../../sample-server/data/reports/salesOverview';
import { staticPath } from '../../kit/staticFiles';
import type { SectionFactory } from '../section';
import { answer } from './dashboards';

/** A dashboard beside the panel in which its author changes its look, as designers put them together. */
export const themes: SectionFactory = (say) => ({
  id: 'theme',
  title: say('主题面板', 'Theme of a dashboard'),
  samples: [
    {
      label: say('销售总览', 'Sales overview'),
      wide: true,
      build(holder) {
        // The clone keeps changes to the theme out of the stored sample that other sections may
        // read.
        const config = { ...readSetting(structuredClone(salesOverview.setting)) };
        const [page, side] = [document.createElement('div'), document.createElement('div')];
        Object.assign(holder.style, { display: 'flex', flexWrap: 'nowrap', gap: '12px' });
        Object.assign(page.style, { width: '960px', height: '640px', overflow: 'hidden' });
        Object.assign(side.style, { display: 'flex', flex: 'none', width: '300px', height: '640px' });
        holder.append(page, side);
        const dashboard = LMDashboard.create(page, config, { options: { biDataConfigWithData: answer, staticPath } });
        void dashboard.updateData(config.data.dataConfig);
        // An uploaded picture stays in the browser: the panel gets an object URL for the file
        // instead of an address on a server.
        const panel = new VisualThemePanel({ uploadImage: async (file) => URL.createObjectURL(file) });
        const show = (visualTheme: typeof config.visualTheme) => dashboard.update({ visualTheme });
        // Trying a theme and applying it do the same here, since nothing is saved. The listeners
        // are attached before the panel receives its configuration, so an event raised by that
        // update is heard too.
        panel.on('preview', show).on('apply', show).update(config);
        side.append(panel.el);
        // The array merely runs the four calls in order: panel and dashboard are destroyed before
        // their elements leave the page.
        return { destroy: () => [panel.destroy(), dashboard.destroy(), page.remove(), side.remove()] };
      },
    },
  ],
});
