import type { SampleReport } from '../data/reports';
import { reports } from '../data/reports';
import { noOverrides } from '../data/reports/records';
import { notFound, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

/** The records of reports of every kind. What is saved stays until the server ends. */
export function reportRoutes(server: SampleServer): { reports: Map<string, SampleReport> } {
  const seeded = server.seed === 'demo' ? reports : [];
  const stored = new Map(seeded.map((report) => [String(report.id), structuredClone(report)]));
  const find = ({ params, organisationId }: SampleRequest) =>
    organisationId === 1 ? stored.get(params.id ?? '') : undefined;

  server.get('/api/yqt/report/:id/', (request) => {
    const report = find(request);
    return report ? { ai_conversation_id: null, ...report } : notFound();
  });

  server.route('PATCH', '/api/yqt/report/:id/', (request) => {
    const report = find(request);
    return report ? Object.assign(report, request.body, { id: report.id }) : notFound();
  });

  // A real server rearranges more; here a dashboard takes another theme.
  server.post('/api/yqt/bi/:id/style_preview/', ({ body }) => {
    const { current_setting, preset } = body as { current_setting?: object; preset?: string };
    if (!current_setting || !preset) return { success: false, message: '没有可用的样式' };
    const visualTheme = { version: 1, presetId: preset, presetVersion: 1, overrides: noOverrides };
    return { success: true, config: { ...current_setting, appearanceVersion: 2, visualTheme } };
  });

  return { reports: stored };
}
