/*
 * Shows the agent page in a side column whose width can be dragged. The page is mounted while the
 * column is visible, and its scope comes from `AIAssistantContext`.
 */
import { Spin } from 'antd';
import { type CSSProperties, lazy, Suspense, useContext, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AIAssistantContext } from '../../shell/ui/AIAssistantContext';
import { useDragWidth } from '../chat/useDragWidth';
import './panels.css';

/**
 * `lazy` expects a default export, so the named one is wrapped. The code is fetched when the page
 * first renders.
 */
const AIAgent = lazy(async () => ({ default: (await import('../page/AIAgent')).AIAgent }));

/** The agent page at the right of another page's content. */
export function RightContent({ visible }: { visible: boolean }) {
  const { t } = useTranslation('pages/dataApplication');
  const { scope } = useContext(AIAssistantContext);
  // Starts at 800 pixels with 600 as the least; the stylesheet receives the current width as a
  // custom property.
  const { width, handle } = useDragWidth({ start: 800, least: 600, label: t('aiAgent.sideWidth') });
  const [isKnown, setKnown] = useState(visible);
  if (visible && !isKnown) setKnown(true);
  return (
    <aside className="chat-sdk-right" hidden={!visible} style={{ '--chat-sdk-right': `${width}px` } as CSSProperties}>
      <div {...handle} className="chat-sdk-side-handle" />
      {isKnown && visible && (
        <Suspense fallback={<Spin className="chat-sdk-right-loading" />}>
          <AIAgent defaultCollapsed scope={scope} />
        </Suspense>
      )}
    </aside>
  );
}
