import { type ReactNode, Suspense } from 'react';
import { useTranslation } from 'react-i18next';

/** The texts of a chat with everything that opens from it. */
export const CHAT_TEXTS = [
  'pages/dataApplication',
  'pages/knowledgeBase',
  'components/agentChat',
  'components/agentArtifacts',
  'components/dataTransfer',
  'components/resource',
];

interface ChatTextsProps {
  children: ReactNode;
  /** Shows until they are there. */
  fallback?: ReactNode;
}

/** Brings the texts before the chat shows. Those that a part asked for later would hide the page around it for a moment. */
export function ChatTexts({ children, fallback }: ChatTextsProps) {
  return (
    <Suspense fallback={fallback}>
      <WithTexts>{children}</WithTexts>
    </Suspense>
  );
}

function WithTexts({ children }: { children: ReactNode }) {
  useTranslation(CHAT_TEXTS);
  return children;
}
