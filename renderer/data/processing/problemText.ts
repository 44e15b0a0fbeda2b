import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import type { Diagnostic } from '../../contracts/data';
import { listText } from '../../shell/core/translations';

/** What stops a chain of steps, or is left out by it, in the reader's language. */
export function useProblemText(): (problem: Diagnostic) => string {
  const { t } = useTranslation('pages/dataApplication');
  return useCallback(
    ({ code, message, fields, ...details }) => {
      // A hierarchy by codes has no row for each node.
      const key = code === 'empty_node_id' && details.rowIndex === undefined ? 'empty_code' : code;
      return t(`processingProblems.${key}`, { ...details, names: listText(fields), defaultValue: message });
    },
    [t],
  );
}
