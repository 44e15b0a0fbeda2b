import { useEffect, useRef, useState } from 'react';

/** Whole seconds until a time; undefined without one. `onEnd` is called once when it has come. */
export function useTimeLeft(time: string | undefined, onEnd?: () => void): number | undefined {
  const end = Date.parse(time ?? '');
  const [now, setNow] = useState(Date.now);
  const ended = useRef(onEnd);
  ended.current = onEnd;

  useEffect(() => {
    if (Number.isNaN(end)) return;
    const timer = setInterval(() => {
      setNow(Date.now());
      if (Date.now() < end) return;
      clearInterval(timer);
      ended.current?.();
    }, 1000);
    return () => clearInterval(timer);
  }, [end]);

  return Number.isNaN(end) ? undefined : Math.max(0, Math.ceil((end - now) / 1000));
}
