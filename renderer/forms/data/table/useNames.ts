import { useMemo } from 'react';
import { useCurrentLanguage } from '../../../shell/core/translations';
import { useSharedDeptNameMap, useSharedUserMap } from '../../../shell/ui/organisation/SharedDataProvider';
import type { DisplayNames } from '../../render/registry';

/** What records hold as ids, and the language in which lists of names are joined. */
export function useNames(): DisplayNames {
  const locale = useCurrentLanguage().schemaLocale === 'en-US' ? 'en-US' : 'zh-CN';
  const userMap = useSharedUserMap();
  const deptNameMap = useSharedDeptNameMap();
  return useMemo(() => ({ locale, userMap, deptNameMap }), [locale, userMap, deptNameMap]);
}
