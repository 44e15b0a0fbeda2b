import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import { listText } from '../../shell/core/translations';
import { showConfirm } from '../../shell/ui/dialog/showConfirm';

/** Asks before limits on rows and columns go with the grants that hold them, and names the sheets. */
export function useQuestionAboutLimits(): (sheets: readonly string[], who: string) => Promise<boolean> {
  const { t } = useTranslation('pages/permissions');
  return useCallback(
    (sheets, who) =>
      new Promise((resolve) => {
        if (sheets.length === 0) return resolve(true);
        showConfirm({
          title: t('confirm.limitsTitle', { who }),
          content: t('confirm.limitsContent', { names: listText(sheets) }),
          onOk: () => resolve(true),
          onCancel: () => resolve(false),
        });
      }),
    [t],
  );
}
