import { createContext, use } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import type { FlowStep } from '../../../contracts/flow';
import type { CanvasNode } from './layout';

/** What the user is doing on the canvas at the moment. */
export interface CanvasState {
  /** Without the right to change flows there are no menus and no insertion points. */
  isEditable: boolean;
  /** As they are laid out now, also those out of view. */
  nodes: readonly CanvasNode[];
  /** The step that is being moved, and the insertion points that take it. */
  carried?: { step: FlowStep; accepts: ReadonlySet<string> };
  /** The one over which it is held. */
  over?: string;
  /** The step whose branches show how to delete them. */
  deletingOf?: number;
  renaming?: number;
  /** The step whose remark is being written. */
  describing?: FlowStep;
}

export const createCanvasState = (isEditable: boolean) => createStore<CanvasState>(() => ({ isEditable, nodes: [] }));

export const CanvasContext = createContext<StoreApi<CanvasState> | undefined>(undefined);

export function useCanvasStore(): StoreApi<CanvasState> {
  const store = use(CanvasContext);
  if (!store) throw new Error('This node belongs on a canvas');
  return store;
}

export const useCanvas = <Part>(select: (state: CanvasState) => Part): Part => useStore(useCanvasStore(), select);
