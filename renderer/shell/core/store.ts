/**
 * The application store: one per page. An area adds its own slice and reads any slice by a selector:
 *
 *   declare module '../shell/core/store' {
 *     interface AppState { workbench: WorkbenchState }
 *   }
 *   export const workbench = addSlice('workbench', { rightWitdh: 320 });
 *
 *   workbench.set({ rightWitdh: 400 });                                   // anywhere
 *   const width = useAppStore((state) => state.workbench.rightWitdh);     // in a component
 */
import { create } from 'zustand';

// biome-ignore lint/suspicious/noEmptyInterface: filled by the modules that add slices
export interface AppState {}

export const useAppStore = create<AppState>()(() => ({}) as AppState);

export interface Slice<State> {
  get(): State;
  /** Merges the given fields into the slice. */
  set(change: Partial<State> | ((state: State) => Partial<State>)): void;
  /** Back to the initial state, for example `onLogout(workbench.reset)`. */
  reset(): void;
}

export function addSlice<Key extends keyof AppState>(key: Key, initial: AppState[Key]): Slice<AppState[Key]> {
  type State = AppState[Key];
  const get = () => useAppStore.getState()[key];
  const replace = (state: State) => useAppStore.setState({ [key]: state } as Partial<AppState>);
  replace(initial);
  return {
    get,
    set: (change) =>
      replace({ ...(get() as object), ...(typeof change === 'function' ? change(get()) : change) } as State),
    reset: () => replace(initial),
  };
}
