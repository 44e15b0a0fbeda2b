/*
 * Connects the message list to the view beside it. Clicks on tools, files, documents, reports and
 * artifacts become entries for `side.open`, and what is open there flows back as the list's active
 * marks. Edits of the history are started here too; once one is done, the side view is closed and
 * the parent is told that the history is shorter.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { documentContentPath } from '../../services/agent/knowledge';
import { feedback } from '../../shell/core/feedback';
import { useChatContext } from '../core/ChatProvider';
import type { HtmlBiArtifact } from '../core/types';
import { MessageList } from '../views/MessageList';
import { editHistory } from './editHistory';
import { recentConversations } from './recentConversations';
import { findArtifactToOpen, type SideState } from './side';

interface ConversationProps {
  side: SideState;
  artifacts: readonly HtmlBiArtifact[];
  /**
   * Keyed by message id.
   */
  artifactsByMessage: ReadonlyMap<string, readonly HtmlBiArtifact[]>;
  agentAvatar?: ReactNode;
  emptyView: ReactNode;
  /** The server's history has become shorter. */
  onShortened(): void;
  onDialogClosed(): void;
}

/** The messages, with what opens beside them. A second click on a page closes it. */
export function Conversation({
  side,
  artifacts,
  artifactsByMessage,
  agentAvatar,
  emptyView,
  onShortened,
  onDialogClosed,
}: ConversationProps) {
  const { t } = useTranslation('pages/dataApplication');
  const { manager } = useChatContext();
  // Undefined while nothing is open, so each use checks `kind` before reading the fields of that
  // kind.
  const { side: open } = side;
  return (
    <MessageList
      agentAvatar={agentAvatar}
      emptyView={emptyView}
      artifactsByMessage={artifactsByMessage}
      activeTool={open?.kind === 'tool' ? open.tool : null}
      onExpandTool={(tool) => side.open({ kind: 'tool', tool })}
      onPreviewFile={(file) => side.open({ kind: 'file', file })}
      onPreviewDocument={({ source_name: filename, document_id, page_number, sheet_name }) =>
        side.open({
          kind: 'file',
          file: { filename, download_url: documentContentPath(document_id ?? '') },
          place: { page: page_number, sheet: sheet_name },
        })
      }
      reportPanelMessageId={open?.kind === 'segment' ? open.message.id : null}
      reportPanelSegmentIndex={open?.kind === 'segment' ? open.segmentIndex : null}
      onExpandReport={(message, segmentIndex) => {
        // One message can hold several reports, so the message id alone isn't enough: with segment
        // 0 open, a click on segment 1 of the same message switches to it instead of closing.
        const isOpen = open?.kind === 'segment' && open.message.id === message.id && open.segmentIndex === segmentIndex;
        side.open(isOpen ? undefined : { kind: 'segment', message, segmentIndex });
      }}
      activeArtifactId={open?.kind === 'html_bi' ? open.artifact.id : null}
      onExpandArtifact={(message, chosen) => {
        // Read at the time of the click, because this component doesn't subscribe to the messages.
        const { messages } = manager.getSnapshot();
        const artifact = findArtifactToOpen({ message, artifact: chosen }, messages, artifacts);
        if (!artifact) return;
        // Compared after the lookup, since the artifact found may be another than the one clicked.
        const isOpen = open?.kind === 'html_bi' && open.artifact.id === artifact.id;
        side.open(isOpen ? undefined : { kind: 'html_bi', message, artifact });
      }}
      onEditHistory={(message, mode) => {
        // A fresh snapshot again: streaming may have begun since the last render.
        const { conversationId, isStreaming, messages } = manager.getSnapshot();
        // History isn't edited under a running answer; the user gets a notice instead.
        if (isStreaming) return void feedback?.message.info(t('aiAgent.editHistoryLater'));
        if (!conversationId) return;
        editHistory({
          conversationId,
          message,
          mode,
          messages,
          t,
          afterClose: onDialogClosed,
          // The side view may show something from a removed message, so it closes first. The
          // remembered conversation dates from before the edit and is dropped before
          // `onShortened`, which the panel answers with a reload.
          onDone() {
            side.close();
            recentConversations.forget(conversationId);
            onShortened();
          },
        });
      }}
    />
  );
}
