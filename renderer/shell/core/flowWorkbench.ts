/** What the pages of the flow designer keep between them. */
import { onLogout } from './session';
import { type AppState, addSlice } from './store';

export interface FlowWorkbench {
  /** Width in px of the designer's right-hand panel. */
  rightWitdh: number;
  id?: string | number;
  /** Fields show their translated labels. */
  is_translation: boolean;
  unbindFlowId: number[];
}

declare module './store' {
  interface AppState {
    workBenchSlice: FlowWorkbench;
  }
}

const workbench = addSlice('workBenchSlice', { rightWitdh: 400, is_translation: false, unbindFlowId: [] });
onLogout(workbench.reset);

export const selectWorkBenchSlice = (state: AppState) => state.workBenchSlice;
export const selectTranslation = (state: AppState) => state.workBenchSlice;

/** @public */
export const setRightWitdh = (rightWitdh: number) => workbench.set({ rightWitdh });
/** @public */
export const changeId = (id: string | number) => workbench.set({ id });
export const setIsTranslation = () => workbench.set((state) => ({ is_translation: !state.is_translation }));
export const pushUnbindFlowId = (id: number) =>
  workbench.set((state) => ({ unbindFlowId: [...state.unbindFlowId, id] }));
