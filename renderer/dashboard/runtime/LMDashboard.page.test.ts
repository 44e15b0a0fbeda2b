import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { reports } from '../../../sample-server/data/reports';
import type { DataBlock } from '../../contracts/widget';
import { readSetting } from '../records/read';
import { LMDashboard } from './LMDashboard';

const sales: DataBlock = {
  columns: ['大区', '金额'],
  data: [
    ['华东', 3],
    ['华南', 2],
    ['华东', 1],
  ],
};

let host: HTMLElement;
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.stubGlobal('fetch', async () => Response.json({ columns: [] }));
  host = document.createElement('div');
  host.style.cssText = 'width: 1280px; height: 800px';
  document.body.append(host);
});
afterEach(() => {
  host.remove();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test.each(reports.map(({ name, setting }) => [name, setting] as const))(
  '%s opens, and leaves nothing behind',
  async (_name, setting) => {
    const biDataConfigWithData = vi.fn(async () => sales);
    const config = readSetting(setting);
    const dashboard = LMDashboard.create(host, { ...config }, { options: { biDataConfigWithData } });
    await dashboard.updateData(config.data.dataConfig);
    expect(biDataConfigWithData).toHaveBeenCalled();
    for (const { id, type } of config.charts) {
      const box = dashboard.placedWidget(id)!.targetEl.el;
      expect(box.isConnected, id).toBe(true);
      if (!dashboard.charts[id]) expect(box.textContent).toContain(type);
    }
    dashboard.destroy();
    dashboard.destroy();
    expect(host.childElementCount).toBe(0);
  },
);
