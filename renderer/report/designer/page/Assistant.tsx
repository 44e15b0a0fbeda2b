/*
 * Shows the assistant's panel and puts a proposal it previews straight into the open design, with
 * a bar to keep or discard it. The bar hangs on the state number taken right after the proposal
 * went in, and a later state reported by the sheet takes it away. While the panel is visible, a
 * description of the design follows the sheet's events. A new conversation id goes into the shared
 * ref first, and then to the server if the report already has an id.
 */
import { Alert, Button, Space } from 'antd';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ReportAiPanel } from '../../../agent';
import type { Id } from '../../../contracts/widget';
import { updateReport } from '../../../services/bi';
import { feedback } from '../../../shell/core/feedback';
import type { Design } from '../engine/Design';
import {
  buildReportResources,
  conversationOf,
  describeReport,
  ensurePreviewDesignerData,
  withConversation,
} from './assistant';

interface AssistantProps {
  visible: boolean;
  design: RefObject<Design | undefined>;
  report: { id?: Id; name: string };
  /** As the server has it. */
  conversation: RefObject<unknown>;
  onClose(): void;
}

/** The assistant beside the designer. What it proposes shows in the sheet at once; only the author saves. */
export function Assistant({ visible, design, report, conversation, onClose }: AssistantProps) {
  const { t } = useTranslation('pages/reportDesigner');
  // Taken once: ids that arrive later change the ref, but the panel goes on getting the one it
  // began with.
  const [first] = useState(conversationOf(conversation.current));
  /** The state of the report with the proposal. Whoever goes on from there has kept it. */
  const [shown, setShown] = useState<number>();
  const [context, setContext] = useState('');
  useEffect(() => {
    const engine = design.current;
    if (!visible || !engine) return undefined;
    const follow = () => {
      setContext(describeReport(engine.getData()));
      // Drops the bar when the state has moved on from the proposal. The updater form sees the
      // current number, though the effect does not depend on shown.
      setShown((state) => (state === engine.state ? state : undefined));
    };
    follow();
    return engine.on('sheet', follow);
  }, [visible, design]);

  const preview = (config: unknown) => {
    const engine = design.current;
    if (!engine) return;
    try {
      // Throws for a proposal without sheets before replace is reached, so the sheet stays as it
      // was.
      const proposed = ensurePreviewDesignerData(config, engine.report);
      engine.replace(proposed.config, proposed.datasets);
      setShown(engine.state);
    } catch (error) {
      console.error(error);
      feedback?.message.error(t('proposalUnreadable'));
    }
  };

  const saved = useRef(conversation.current);
  const remember = (id: string) => {
    conversation.current = withConversation(conversation.current, id);
    // A new report takes it along when it is first saved.
    if (report.id === undefined || JSON.stringify(saved.current) === JSON.stringify(conversation.current)) return;
    // Set before the request, so the same id reported again meanwhile is not sent twice. A failure
    // clears it, and the next report of that id tries again.
    saved.current = conversation.current;
    updateReport({ id: report.id, params: { ai_conversation_id: conversation.current } }).catch((error) => {
      saved.current = undefined;
      console.error('保存 AI 会话 ID 失败:', error);
    });
  };

  return (
    <>
      {shown !== undefined && (
        <Alert
          className="yqt-report-proposal"
          type="info"
          title={t('proposal')}
          action={
            <Space>
              <Button size="small" type="primary" onClick={() => setShown(undefined)}>
                {t('keep')}
              </Button>
              <Button size="small" onClick={() => design.current?.spreadSheet.sheet.undo()}>
                {t('discard')}
              </Button>
            </Space>
          }
        />
      )}
      <ReportAiPanel
        visible={visible}
        chatScopeKey={`report-designer:${report.id ?? 'new'}`}
        getResources={() => (design.current ? buildReportResources(report, design.current.getData()) : [])}
        scopeContext={context}
        editData={{ ai_conversation_id: first }}
        onConversationIdChange={remember}
        onPreview={({ config }) => preview(config)}
        onClose={onClose}
      />
    </>
  );
}
