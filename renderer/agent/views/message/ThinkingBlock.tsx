/*
 * Shows reasoning under a toggle. isThinking sets the first state and folds the block when it
 * turns false; in between, the open box follows the growing text to its end.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDuration } from '../../core/tools';

interface ThinkingBlockProps {
  content: string;
  isThinking: boolean;
  /** Seconds. */
  duration?: number;
}

/** An agent's reasoning: open while it thinks, folded afterwards. */
export function ThinkingBlock({ content, isThinking, duration = 0 }: ThinkingBlockProps) {
  const { t } = useTranslation('components/agentChat');
  const [isOpen, setOpen] = useState(isThinking);
  const text = useRef<HTMLDivElement>(null);

  // Runs when isThinking changes, not on each render, so a block the user opens again afterwards
  // stays open.
  useEffect(() => {
    if (!isThinking) setOpen(false);
  }, [isThinking]);

  // A layout effect scrolls before the browser paints, so new text does not flash at the old
  // position. The content is a dependency because it makes the box taller.
  useLayoutEffect(() => {
    if (isThinking && isOpen && text.current) text.current.scrollTop = text.current.scrollHeight;
  }, [content, isThinking, isOpen]);

  if (!content) return null;
  const done = duration > 0 ? t('yishendusikaoshichang', { duration: formatDuration(duration) }) : t('yishendusikao');
  return (
    <div className={`chat-sdk-thinking ${isThinking ? 'thinking' : 'done'}`}>
      <button type="button" className="chat-sdk-quiet-toggle" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        {isThinking ? t('sikaozhong') : done}
        <span aria-hidden>{isOpen ? '▾' : '▸'}</span>
      </button>
      {isOpen && (
        <div ref={text} className="chat-sdk-thinking-text">
          {content}
        </div>
      )}
    </div>
  );
}
