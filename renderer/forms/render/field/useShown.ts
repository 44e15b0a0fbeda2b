import { useEffectEvent, useLayoutEffect } from 'react';
import { useStore } from 'zustand';
import { useRenderContext } from '../context';
import type { FieldPathInfo } from '../registry';
import { type DataPath, parsePath } from '../schema/paths';

/** Calls back when the user has to see a field inside this one; `rest` leads to it. */
export function useShown({ dataPath }: Pick<FieldPathInfo, 'dataPath'>, show: (rest: DataPath) => void): void {
  const { engine } = useRenderContext();
  const shown = useStore(engine.store, (state) => state.shown);
  const showInside = useEffectEvent(() => {
    const path = parsePath(dataPath);
    if (shown && path.every((step, place) => step === shown[place])) show(shown.slice(path.length));
  });
  // At once: in the next frame the field gets the focus, however busy the machine is.
  useLayoutEffect(showInside, [shown]);
}
