/*
 * Asks the service to export the given sheets, downloads the file from the address in its answer
 * and shows one message for the outcome; failures are logged and not thrown on, so callers can't
 * tell them from a success.
 */
import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { exportDataAssetTable } from '../../../services/datasheet';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { downloadFile } from '../../../shell/ui/files/downloadFile';

/** Saves data sheets as a file, and tells the user how that went. */
export function useSheetExport(): (ids: Id[]) => Promise<void> {
  const { t } = useTranslation('pages/dataApplication');
  const message = useMessage();
  return useCallback(
    async (ids) => {
      try {
        const answer = await exportDataAssetTable({ ids }, { skipErrorMessage: true });
        // `||` lets an empty `download_url` fall back to `url` too.
        const address = answer?.download_url || answer?.url;
        if (!address) throw new Error('No file');
        await downloadFile(address);
        message.success(t('daochuchenggong'));
      } catch (failure) {
        console.error(failure);
        message.error(t('daochushibai'));
      }
    },
    [t, message],
  );
}
