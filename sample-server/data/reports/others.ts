import { emptyDashboard, type SampleReport } from './records';

/** Reports of the kinds that have designers and viewers of their own. */

export const adHocAnalysis: SampleReport = {
  id: 9031,
  name: '客户临时分析',
  type: 3,
  folder: '销售',
  // Lists don't say that it is one: only its setting does.
  setting: { ...emptyDashboard, analysis_mode: 'ad_hoc', pages: [] },
};

export const htmlReport: SampleReport = {
  id: 9041,
  name: '经营简报',
  type: 30,
  folder: '销售',
  setting: { html: '<h1>经营简报</h1>' },
};
