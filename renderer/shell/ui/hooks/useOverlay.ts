import { useEffect, useRef } from 'react';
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
    const isAbove = shown === undefined || overlay?.startsWith(`${shown} `);
    // At once, or a quick way back would come before the page knows of it.
    const options = { state: { ...state, overlay }, replace: !isAbove, flushSync: true };
    if (overlay) void navigate(pathname + search, options);
    else {
      left.current = key;
      void navigate(-1);
    }
  }
  return [shown, show];
}

/** What several have entered at once, before the page knows of it. */
let entered: string | undefined;

/**
 * For what has a state of its own, such as the details of a record: the way back closes what has opened last. `close` may
 * answer false when it stays open. By its name it is known again after a reload, and when a phone is turned.
 */
export function useWayBack(isOpen: boolean, close: () => unknown, name: string): void {
  const [overlay = '', show] = useOverlay();
  const isThere = overlay.split(' ').includes(name);
  const wasThere = useRef(false);
  const enter = () => {
    entered = `${entered ?? overlay} ${name}`.trim();
    show(entered);
    queueMicrotask(() => {
      entered = undefined;
    });
  };
  useEffect(() => {
    if (isOpen && !isThere) enter();
    else if (!isOpen && isThere) show(undefined);
  }, [isOpen]);
  useEffect(() => {
    const isLeft = wasThere.current && !isThere; // and not only about to enter, as where a phone is turned
    wasThere.current = isThere;
    if (isOpen && isLeft) void Promise.resolve(close()).then((isClosed) => isClosed === false && enter());
  }, [isThere]);
}
