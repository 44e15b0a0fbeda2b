import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import type { Diagnostic } from '../../contracts/data';

/** What a diagnostic says, in the reader's language where the page knows it. */
export function useDiagnosticText(): (diagnostic: Diagnostic) => string {
  const { t } = useTranslation('pages/visualTable');
  return useCallback(
    ({ code, message, ...details }) => t(`problems.${code}`, { ...details, defaultValue: message }),
    [t],
  );
}
