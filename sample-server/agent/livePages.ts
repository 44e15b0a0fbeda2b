/*
 * Shows a sales page and ends the run that shows it. Monthly figures are asked for first, then two
 * artifacts are stored in the conversation and announced in one event: one holds a live document,
 * the other a finished HTML table written from the figures. The builder of the whole run begins a
 * step, types a notice, shows the pages, and only then emits agent_end and ends the run.
 */
import { contentHash } from '../contentHash';
import { salesPage } from '../data/reports/livePages';
import type { AgentRun } from './AgentRun';
import type { FigureAnswer, Figures } from './figures';
import { begin, type Say, usage } from './stage';

/** Builds the page of a region's sales, beside one as agents wrote them before pages were live. */
export async function showPages(run: AgentRun, step: string, figures: Figures, region?: string): Promise<void> {
  // Without a region the filter drops its place, so the question is the measure alone, with no
  // space before it.
  const monthly = await figures.ask([region, '每月销售额'].filter(Boolean).join(' '));
  const now = new Date().toISOString();
  const document = salesPage(region);
  const name = `${region ?? '全国'}销售页`;
  const artifactOf = (number: number, own: string) => ({
    type: 'html_bi_artifact',
    artifact_id: run.idOf('h', number),
    name: own,
    status: 'draft',
    created_at: now,
    updated_at: now,
    needs_regeneration: false,
    content_hash: contentHash(document),
  });
  const artifacts = [artifactOf(1, name), artifactOf(2, `${name}（旧版）`)];
  // The stored copies also carry the page bodies. The spreads leave the artifacts themselves as
  // they are, so the event below sends only the descriptions.
  run.conversation.artifacts.push(
    { ...artifacts[0], document },
    { ...artifacts[1], html_template: writtenPage(name, monthly.table), chart_configs: [], data_bindings: [] },
  );
  await run.emit({ type: 'message_artifacts', step_id: step, html_bi_artifacts: artifacts });
}

/**
 * Ampersands go first: replaced second, they would also hit the ampersand of each new entity.
 */
const escaped = (text: unknown) =>
  String(text ?? '')
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;');
const rowOf = (tag: string, cells: readonly unknown[]) =>
  `<tr>${cells.map((cell) => `<${tag}>${escaped(cell)}</${tag}>`).join('')}</tr>`;

/**
 * An answer without a table gives a page with an empty header row and no data rows.
 */
const writtenPage = (title: string, { columns, rows }: FigureAnswer['table'] = { columns: [], rows: [], all: [] }) =>
  `<!doctype html><html><head><meta charset="utf-8"><title>${title}</title>
<style>body{font-family:sans-serif;margin:32px;color:#1f2937}table{border-collapse:collapse}td,th{padding:8px 16px;border-bottom:1px solid #e5e7eb;text-align:right}</style></head>
<body><h1>${title}</h1><table>${rowOf('th', columns)}${rows.map((row) => rowOf('td', row)).join('')}</table></body></html>`;

export async function buildPage(run: AgentRun, figures: Figures, say: Say): Promise<void> {
  const step = await begin(run);
  await run.type(
    step,
    say(
      '页面已经做好。点下面的卡片可以在这里打开，筛选数据，也可以保存为报表。',
      'The page is ready. Click the card below to open it here, filter its data, and save it as a report.',
    ),
  );
  await showPages(run, step, figures);
  await run.emit({ type: 'agent_end', step_id: step, content: '' });
  const metadata = { token_usage: usage(4100, 900) };
  await run.end('completed', { message_id: `m-${run.number}-1`, final_step_id: step, metadata });
}
