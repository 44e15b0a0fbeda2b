import { useMemo } from 'react';
import { useSharedDeptNameMap, useSharedUserMap } from '../../shell/ui/organisation/SharedDataProvider';
import { useRenderContext } from './context';
import type { DisplayNames } from './registry';

/** What `displayValue` needs inside a form. */
export function useDisplayNames(): DisplayNames {
  const { locale } = useRenderContext();
  const userMap = useSharedUserMap();
  const deptNameMap = useSharedDeptNameMap();
  return useMemo(() => ({ locale, userMap, deptNameMap }), [locale, userMap, deptNameMap]);
}
