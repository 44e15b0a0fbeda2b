import { useEffect, useRef } from 'react';
import { useChatContext, useChatStream } from '../core/ChatProvider';
import type { BaseAiPanelProps } from './BaseAiPanel';
import { RunResults } from './RunResults';

/** Hands the results of each run over to the host page, which also hears when a run has ended. */
export function useRunResults(host: BaseAiPanelProps): void {
  const { manager } = useChatContext();
  const { isStreaming } = useChatStream();
  const results = useRef(new RunResults());
  const wasStreaming = useRef(false);
  const latest = useRef(host);
  latest.current = host;

  useEffect(() => {
    const { messages } = manager.getSnapshot();
    if (isStreaming) {
      wasStreaming.current = true;
      results.current.begin(messages);
      return;
    }
    if (!wasStreaming.current) return;
    wasStreaming.current = false;
    latest.current.onStreamingChange?.(false);
    results.current.deliver(messages, latest.current.codeLanguage, latest.current);
  }, [isStreaming, manager]);

  useEffect(() => {
    if (!isStreaming || !host.liveResults) return;
    return manager.subscribe(() => {
      const { messages } = manager.getSnapshot();
      const question = messages.findLastIndex(({ role }) => role === 'user');
      results.current.deliverTools(messages.slice(question + 1), latest.current);
    });
  }, [isStreaming, manager, host.liveResults]);

  // The run goes on, but this panel hands over no more of it.
  useEffect(
    () => () => {
      if (wasStreaming.current) latest.current.onStreamingChange?.(false);
    },
    [],
  );
}
