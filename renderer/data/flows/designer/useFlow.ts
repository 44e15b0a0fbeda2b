import { createContext, use, useEffect, useMemo } from 'react';
import { useStore } from 'zustand';
import { onBackOnline } from '../../../shell/core/networkStatus';
import { FlowSession, type FlowView } from './FlowSession';

export const FlowContext = createContext<FlowSession | undefined>(undefined);

/** Opens a flow; hand it down in a `FlowContext`. */
export function useFlow(id: number): FlowSession {
  const session = useMemo(() => new FlowSession(id), [id]);
  useEffect(() => {
    void session.load();
    return onBackOnline(() => !session.store.getState().flow && void session.load());
  }, [session]);
  return session;
}

export function useFlowSession(): FlowSession {
  const session = use(FlowContext);
  if (!session) throw new Error('This part of the page needs a flow around it');
  return session;
}

/** A part of what the page knows about the flow: `useFlowView(({ selected }) => selected === id)`. */
export const useFlowView = <Part>(select: (view: FlowView) => Part): Part => useStore(useFlowSession().store, select);
