import type { SampleReport } from './records';

/** Reports of kinds with designers and viewers of their own. */

export const htmlReport: SampleReport = {
  id: 9041,
  name: '经营简报',
  type: 30,
  folder: '销售',
  setting: { html: '<h1>经营简报</h1>' },
};
