/*
 * Renders the chat panel beside the dashboard and turns its previews, layout patches and property
 * patches into proposals. All three go through one local function, which has a builder work out
 * the next configuration from the engine's current one and hands the result to the engine's
 * proposals. The keep and take-back buttons act on that same list. The engine sits in a ref, so
 * React learns nothing of its changes and the component redraws itself after each step.
 */
import { Alert, Button, Space } from 'antd';
import { type RefObject, useReducer, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ReportAiPanel } from '../../../agent';
import type { DashboardConfig } from '../../../contracts/dashboard';
import type { ReportRecord } from '../../../services/bi';
import type { Designer } from '../engine/Designer';
import { buildAiContextText, buildReportResources } from './context';
import { buildDashboardLayoutPatchConfig, buildDashboardPropertyPatchConfig, buildPreviewConfig } from './patches';

interface AssistantProps {
  visible: boolean;
  report: Pick<ReportRecord, 'id' | 'type'> & { name: string };
  designer: RefObject<Designer | undefined>;
  conversation: string | undefined;
  onConversation(id: string): void;
  onClose(): void;
}

/** The assistant beside the dashboard. What it proposes shows on the canvas at once; only the author saves. */
export function Assistant(props: AssistantProps) {
  const { visible, report, designer, conversation, onConversation, onClose } = props;
  // Undefined until the ref holds an engine. The count below is then 0, which hides the bar with
  // the two buttons.
  const proposals = designer.current?.proposals;
  const { t } = useTranslation('pages/dashboardDesigner');
  // Holds the conversation of the first render. A later id that comes back through the prop
  // doesn't change what the panel gets as its initial one.
  const [first] = useState(conversation);
  // The number itself is never read. Raising it forces a render, in which the count of proposals
  // is read afresh.
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const [problem, setProblem] = useState('');

  /** Nothing means that the assistant speaks of widgets that don't exist. */
  const show = (propose: (config: DashboardConfig) => DashboardConfig | undefined) => {
    const engine = designer.current;
    if (!engine) return;
    try {
      const next = propose(engine.config);
      // A proposal that works clears the warning of an earlier one.
      setProblem(next ? '' : t('unknownWidget'));
      if (next) engine.proposals.show(next);
    } catch (error) {
      console.error(error);
      setProblem(t('proposalUnreadable'));
    }
    // Runs after a failure as well as after a success, since the number of proposals may have
    // changed.
    redraw();
  };
  // Reads the engine when it is called, not when it is rendered, so edits made since the last
  // render are included.
  const getResources = () => {
    const engine = designer.current;
    if (!engine) return [];
    return buildReportResources({
      reportId: report.id,
      reportName: report.name,
      reportType: report.type,
      saveData: engine.getSaveData(),
      aiPreviewHistoryDepth: engine.proposals.count,
    });
  };

  const count = proposals?.count ?? 0;
  // The step comes before the redraw, or the bar would still show the old count.
  const finish = (run: () => void) => () => {
    run();
    redraw();
  };
  return (
    <section className="yqt-dashboard-assistant" hidden={!visible}>
      {problem && <Alert banner closable={{ onClose: () => setProblem('') }} type="warning" title={problem} />}
      {count > 0 && (
        <Alert
          banner
          type="info"
          title={t('proposals', { count })}
          action={
            <Space>
              <Button size="small" type="primary" onClick={finish(() => proposals?.keep())}>
                {t('keep')}
              </Button>
              <Button size="small" onClick={finish(() => proposals?.takeBack())}>
                {t('takeBack')}
              </Button>
            </Space>
          }
        />
      )}
      <ReportAiPanel
        visible={visible}
        chatScopeKey={`dashboard-designer:${report.id}`}
        getResources={getResources}
        getCurrentCode={() => designer.current && buildAiContextText(designer.current.getSaveData())}
        initialConversationId={first ?? null}
        onConversationIdChange={onConversation}
        onPreview={({ config: answer, meta }) => show((config) => buildPreviewConfig(config, answer, meta))}
        onLayoutPatch={({ chartId, changes }) =>
          show((config) => buildDashboardLayoutPatchConfig(config, { [chartId]: changes }))
        }
        onChartPropertyPatch={({ charts, chartIds }) =>
          show((config) => buildDashboardPropertyPatchConfig(config, { charts }, chartIds))
        }
        onClose={onClose}
      />
    </section>
  );
}
