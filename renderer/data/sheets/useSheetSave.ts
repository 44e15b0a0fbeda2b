import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import { addDataAssetTable, batchCreateExcelDataAssetTable, updateDataAssetTable } from '../../services/datasheet';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { forgetAnswers } from './preview/previewCache';

/** Keeps what the editor of data sheets hands over, and tells the user. Gives the id of a single sheet. */
export function useSheetSave() {
  const { t } = useTranslation('pages/dataAsset');
  const message = useMessage();
  return async (record: object, edited?: Id): Promise<Id | undefined> => {
    const isEdit = edited !== undefined;
    const isBatch = 'sheets' in record;
    let saved = edited;
    try {
      if (isEdit) await updateDataAssetTable({ id: edited, params: record });
      else if (isBatch) await batchCreateExcelDataAssetTable(record as never);
      else saved = (await addDataAssetTable(record))?.id;
    } catch (failure) {
      message.error(t(isEdit ? 'bianjishujubiaoshibai' : 'tianjiashujubiaoshibai'));
      throw failure;
    }
    const added = isBatch ? 'piliangtianjiashujubiaochenggong' : 'tianjiashujubiaochenggong';
    message.success(t(isEdit ? 'bianjishujubiaochenggong' : added));
    if (isEdit) forgetAnswers(edited);
    return saved;
  };
}
