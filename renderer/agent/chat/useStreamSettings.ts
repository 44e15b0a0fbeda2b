/*
 * Builds the stream settings for the present token and base address, and gives them out only while
 * they match both. The builder is asynchronous, so each result is stored with the inputs it was
 * made from.
 */
import { useEffect, useState } from 'react';
import { selectToken } from '../../shell/core/auth';
import { AGENT_BASE, service } from '../../shell/core/service';
import { useAppStore } from '../../shell/core/store';
import { buildAgentSseConfig } from '../core/transport';
import type { ChatConfig } from '../core/types';

/** How streams reach the agent service with the present login. Until they are known, every address has its default. */
export function useStreamSettings(): { token?: string; settings?: ChatConfig } {
  const token = useAppStore(selectToken);
  const base = service.defaults.baseURL;
  const [built, setBuilt] = useState<{ token?: string; base: string; settings: ChatConfig }>();

  useEffect(() => {
    // Cleared when an input changes or the component goes, so a slow, older build can't overwrite
    // a newer one.
    let isCurrent = true;
    void buildAgentSseConfig(base, AGENT_BASE, token).then(
      (settings) => isCurrent && setBuilt({ token, base, settings }),
    );
    return () => {
      isCurrent = false;
    };
  }, [base, token]);
  // After a change from token A to B, the first render still holds A's settings; this yields
  // undefined until B's are built.
  return { token, settings: built?.token === token && built?.base === base ? built.settings : undefined };
}
