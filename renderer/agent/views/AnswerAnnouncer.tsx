/*
 * Puts the last answer or notice into a status region when streaming changes from on to off. The
 * ref holds the previous state, so an answer already present at mounting isn't announced.
 */
import { type RefObject, useEffect, useRef, useState } from 'react';

const LONGEST = 4000;

/** Reads out an answer when it is complete: piece by piece nobody could follow it. */
export function AnswerAnnouncer({ list, isStreaming }: { list: RefObject<HTMLElement | null>; isStreaming: boolean }) {
  const [text, setText] = useState('');
  const wasStreaming = useRef(false);
  useEffect(() => {
    if (!isStreaming && wasStreaming.current) {
      const answers = list.current?.querySelectorAll('.chat-sdk-agent > :is(.chat-sdk-answer, .chat-sdk-notice)');
      // Without a match, item(-1) yields null and the text stays empty.
      setText((answers?.item(answers.length - 1)?.textContent ?? '').slice(0, LONGEST));
    } else {
      setText('');
    }
    wasStreaming.current = isStreaming;
  }, [isStreaming, list]);
  return (
    <div className="chat-sdk-hidden" role="status">
      {text}
    </div>
  );
}
