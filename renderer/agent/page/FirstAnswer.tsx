import { startTransition, useEffect, useState } from 'react';
import { MarkdownRenderer } from '../views/answer/MarkdownRenderer';

const TEXT = `### 第 1 节

华东 **120 万**，环比 8.2% \`a\`

| 大区 | 1 |
|---|---:|
| 华东 | 2 |

1. 三
`;

/**
 * Draws an answer that nobody sees while the page has nothing else to do. Otherwise the first real one would hold up the
 * page until the browser has found its fonts.
 */
export function FirstAnswer() {
  const [isDrawn, setDrawn] = useState<boolean>();
  useEffect(() => {
    if (isDrawn === false) return;
    const idle = requestIdleCallback(() => startTransition(() => setDrawn(!isDrawn)));
    return () => cancelIdleCallback(idle);
  }, [isDrawn]);
  return isDrawn ? (
    <div className="chat-sdk-message chat-sdk-hidden" aria-hidden="true">
      <MarkdownRenderer text={TEXT} />
    </div>
  ) : null;
}
