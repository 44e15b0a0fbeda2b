/*
 * Supplies the words with which `createFilterDescribe` puts conditions into the reader's language.
 * The dictionary is kept between renders until the language texts or `withKinds` change, and
 * `useRuleText` builds on it.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { groupsOf } from '../../../kernel/rowRules';
import { operatorsOf } from '../../../widgets/conditions/operators';
import { createFilterDescribe, type Dictionary } from './describe';

/** The words for conditions in the reader's language. */
export function useDictionary(withKinds: boolean): Dictionary {
  const { t } = useTranslation('components/conditions');
  const { t: nameOf } = useTranslation('chartshow');
  return useMemo(
    () => ({
      field: (name) => t('field', { name }),
      connector: (code) => t(`connectors.${code === 2 ? 2 : 1}`),
      // An operator unknown for the data type gives empty text.
      operator: ({ data_type, type }) => operatorsOf(data_type, nameOf).find(({ value }) => value === type)?.name ?? '',
      ...(withKinds && { kind: (code: number) => t(`kinds.${code === 2 ? 2 : 1}`) }),
    }),
    [t, nameOf, withKinds],
  );
}

/** Says a stored row rule in words; nothing for none. */
export function useRuleText(): (rule: unknown) => string {
  const dictionary = useDictionary(true);
  // No column names are passed, so each column appears under its stored `cname` or its key.
  return useMemo(() => (rule: unknown) => createFilterDescribe(groupsOf(rule), {}, dictionary), [dictionary]);
}
