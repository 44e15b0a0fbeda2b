import { useEffect, useState } from 'react';

/** Seconds until something may be done again; 0 when it may. Starting it while it runs changes nothing. */
export function useCountdown(duration: number) {
  const [countdown, setCountdown] = useState(0);
  const running = countdown > 0;
  useEffect(() => {
    if (!running) return;
    const timer = setInterval(() => setCountdown((seconds) => Math.max(0, seconds - 1)), 1000);
    return () => clearInterval(timer);
  }, [running]);
  return { countdown, setupCountdown: () => setCountdown((seconds) => seconds || duration) };
}
