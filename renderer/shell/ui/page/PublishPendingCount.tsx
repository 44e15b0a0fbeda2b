/*
 * Reads the count when the provider mounts and shares it through a context, together with a way to
 * read it again.
 */
import { createContext, type PropsWithChildren, useCallback, useContext, useEffect, useMemo, useState } from 'react';
import { publishRequest } from '../../../services/frame';

interface PendingCount {
  count: number;
  loading: boolean;
  refresh(): Promise<void>;
}

/**
 * Outside a provider readers get 0, and `refresh` does nothing.
 */
const PendingCountContext = createContext<PendingCount>({ count: 0, loading: false, refresh: async () => {} });

/** The number of publish applications that wait for approval. */
export const usePublishPendingCount = () => useContext(PendingCountContext);

export function PublishPendingCountProvider({ children }: PropsWithChildren) {
  const [count, setCount] = useState(0);
  const [loading, setLoading] = useState(false);
  const refresh = useCallback(async () => {
    setLoading(true);
    try {
      const { total, results } = await publishRequest({ p: 1, count: 1000 });
      // The length of the list counts only when `total` is missing; a total of 0 stays 0.
      setCount(total ?? results?.length ?? 0);
    } catch (error) {
      console.error('获取待处理发布计数失败:', error);
      // A failure ends here as 0, so callers of `refresh` needn't catch it.
      setCount(0);
    } finally {
      setLoading(false);
    }
  }, []);
  useEffect(() => void refresh(), [refresh]);
  const value = useMemo(() => ({ count, loading, refresh }), [count, loading, refresh]);
  return <PendingCountContext value={value}>{children}</PendingCountContext>;
}
