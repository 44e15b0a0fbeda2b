import { useCallback, useState } from 'react';

interface Size {
  width: number;
  height: number;
}

/** The inner size of an element, for parts that draw only what is in view: `<div ref={boxRef}>`. */
export function useElementSize<Box extends HTMLElement>(): [(element: Box | null) => (() => void) | undefined, Size] {
  const [size, setSize] = useState<Size>({ width: 0, height: 0 });
  const follow = useCallback((element: Box | null) => {
    if (!element) return undefined;
    const observer = new ResizeObserver(([entry]) => {
      const width = Math.floor(entry?.contentRect.width ?? 0);
      const height = Math.floor(entry?.contentRect.height ?? 0);
      // A new observer always reports, and whoever draws anew for that may bring the next one.
      setSize((known) => (known.width === width && known.height === height ? known : { width, height }));
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return [follow, size];
}
