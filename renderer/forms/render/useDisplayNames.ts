import { useCallback, useMemo } from 'react';
import type { FormField } from '../../contracts/form';
import { failureStatus } from '../../shell/core/failures';
import { getShareUID } from '../../shell/core/shareIdentity';
import {
  useCompleteNames,
  useSharedDeptNameMap,
  useSharedUserMap,
} from '../../shell/ui/organisation/SharedDataProvider';
import { useRenderContext } from './context';
import type { DisplayNames } from './registry';
import { flatSchemaOf } from './schema/flat';

/** What `displayValue` needs inside a form. */
export function useDisplayNames(): DisplayNames {
  const { locale } = useRenderContext();
  const userMap = useSharedUserMap();
  const deptNameMap = useSharedDeptNameMap();
  return useMemo(() => ({ locale, userMap, deptNameMap }), [locale, userMap, deptNameMap]);
}

/** Whether it shows names of people or departments. A record of another form may be known by such a name. */
export const holdsPeople = (form: FormField): boolean =>
  Object.values(flatSchemaOf(form)).some(({ schema }) =>
    /^(employee|department|linkedForm)Picker$/i.test(String(schema.widget)),
  );

/**
 * The names for what leaves the page: a file or a print of this form would keep the ids that a page shows for a while. Fails
 * when the form holds people or departments, and their names could not be read. Whoever may not read them has the ids.
 */
export function useNamesToKeep(names: DisplayNames): (form: FormField) => Promise<DisplayNames> {
  const complete = useCompleteNames();
  return useCallback(
    async (form) => {
      if (!holdsPeople(form)) return names;
      try {
        return { ...names, ...(await complete()) };
      } catch (failure) {
        // Behind a public link nobody is logged in.
        const refusals = getShareUID() === '' ? [403] : [401, 403];
        if (refusals.includes(failureStatus(failure)!)) return names;
        throw failure;
      }
    },
    [names, complete],
  );
}
