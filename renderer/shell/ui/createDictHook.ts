import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { NamedText } from '../../locales/texts';

/**
 * Makes the hook that gives a dictionary in the user's language:
 *
 *   const useTaskStates = createDictHook({ 0: 'components/task:kongxian', 1: 'components/task:yunxingzhong' });
 */
export function createDictHook<Code extends string | number>(
  dictionary: Record<Code, NamedText<'common' | 'components/task'>>,
) {
  return function useDict(): Record<Code, string> {
    const { t } = useTranslation(['common', 'components/task']);
    return useMemo(() => {
      const entries = Object.entries<NamedText<'common' | 'components/task'>>(dictionary).map(([code, key]) => [
        code,
        t(key),
      ]);
      return Object.fromEntries(entries) as Record<Code, string>;
    }, [t]);
  };
}
