import { useMemo, useState } from 'react';

/** A busy flag. Its operations stay the same objects, so that effects can name them. */
export function useLoading() {
  const [loading, setLoading] = useState(false);
  const operations = useMemo(() => {
    const end = () => setLoading(false);
    return { start: () => setLoading(true), end, reset: end };
  }, []);
  return { loading, ...operations };
}
