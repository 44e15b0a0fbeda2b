/*
 * Shows each sample dashboard in a box that can be resized, and answers the data requests of its
 * charts from the sample tables in memory. The answer function is exported, and the containers
 * section uses it too, so both share its cache.
 */
import type { DataRequest } from '../../../renderer/contracts/dashboard';
import type { DataBlock } from '../../../renderer/contracts/widget';
import { readSetting } from '../../../renderer/dashboard/records/read';
import { LMDashboard } from '../../../renderer/dashboard/runtime/LMDashboard';
import { dashboards as sampleDashboards } from '../../../sample-server/data/reports';
import { tables } from '../../../sample-server/data/tables';
import { staticPath } from '../../kit/staticFiles';
import { followGallery } from '../sampleCharts';
import type { SectionFactory } from '../section';

/**
 * Whole, unfiltered tables by id, kept for the life of the page.
 */
const known = new Map<string, DataBlock>();

/** Answers for the sample server from its tables. Values of a parameter filter the column of that name. */
export const answer: DataRequest = async ({ id, params }) => {
  const table = tables.find((one) => String(one.id) === String(id));
  if (!table) throw new Error(`No sample table ${id}`);
  const columns = table.columns.filter(({ formula }) => !formula).map(({ name }) => name);
  // A live table gets new rows on each request; the others keep the rows of their first one, so
  // charts on the same table agree.
  const all = (!table.live && known.get(String(id))) || { columns, data: [...table.rows(new Date())] };
  known.set(String(id), all);
  // Parameters without a matching column or with an empty value are dropped. A value of '华东,华北'
  // becomes two accepted values, so a value cannot itself contain a comma.
  const wanted = (params as { params: { name: string; value: unknown }[] }).params.flatMap(({ name, value }) => {
    const place = columns.indexOf(name);
    return place >= 0 && value ? [{ place, values: String(value).split(',') }] : [];
  });
  if (wanted.length === 0) return all;
  // A row must pass each parameter, but may match any one of its values. Both sides are compared
  // as strings, so a number in a cell matches its text.
  const fits = (row: unknown[]) => wanted.every(({ place, values }) => values.includes(String(row[place])));
  return { columns, data: all.data.filter(fits) };
};

export const dashboards: SectionFactory = (say) => {
  followGallery(say);
  return {
    id: 'dashboard',
    title: say('仪表盘', 'Dashboards'),
    samples: sampleDashboards.map(({ id, name, type, setting }) => ({
      label: `${id} ${name}`,
      wide: true,
      build(holder: HTMLElement) {
        const box = document.createElement('div');
        // CSS ignores resize while overflow is visible, so hidden is needed for the drag handle.
        Object.assign(box.style, { width: '1280px', height: '720px', resize: 'both', overflow: 'hidden' });
        holder.append(box);
        // Reading works on a copy, which keeps the shared sample setting unchanged for the next
        // build.
        const config = { ...readSetting(structuredClone(setting)), reportType: type, previewType: 'pc' };
        const dashboard = LMDashboard.create(box, config, { options: { biDataConfigWithData: answer, staticPath } });
        void dashboard.updateData(config.data.dataConfig);
        return { destroy: () => [dashboard.destroy(), box.remove()] };
      },
    })),
  };
};
