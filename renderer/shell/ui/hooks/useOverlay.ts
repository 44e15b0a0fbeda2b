import { useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';

/**
 * What lies over a phone's page, by a name: a step of the history, so that the way back closes it. Whoever goes to another
 * address closes it too.
 */
export function useOverlay(): [string | undefined, (name: string | undefined) => void] {
  const { pathname, search, state, key } = useLocation();
  const navigate = useNavigate();
  const left = useRef<string>(undefined);
  const shown: string | undefined = (state as { overlay?: string } | null)?.overlay;
  function show(overlay: string | undefined) {
    if (overlay === shown || left.current === key) return; // the second of two quick touches
    if (overlay) void navigate(pathname + search, { state: { ...state, overlay }, replace: shown !== undefined });
    else {
      left.current = key;
      void navigate(-1);
    }
  }
  return [shown, show];
}
