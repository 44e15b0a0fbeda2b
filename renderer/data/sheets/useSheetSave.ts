import isEqual from 'lodash/isEqual';
import omit from 'lodash/omit';
import pick from 'lodash/pick';
import { useTranslation } from 'react-i18next';
import type { DataAssetTable, SheetParam, SheetSource } from '../../contracts/data';
import type { Id, Json } from '../../contracts/widget';
import { type Join, joinLists, joinRecords } from '../../kernel/join';
import {
  addDataAssetTable,
  batchCreateExcelDataAssetTable,
  getColmunById,
  updateDataAssetTable,
} from '../../services/datasheet';
import { isCalledOff } from '../../shell/core/failures';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { saveChanges } from '../../shell/ui/saving/saveChanges';
import { forgetAnswers } from './preview/previewCache';

type Described = Pick<DataAssetTable, 'name' | 'note' | 'ai_conversation_id'>;
interface SheetParts extends Described {
  /** The source with the columns that it gives. */
  source: Partial<DataAssetTable>;
}

/**
 * Keeps what the editor of data sheets hands over, and tells the user. Gives the id of a single sheet, and false when a
 * colleague's work in the edited one shall stay, or the one that has arrived after all.
 */
export function useSheetSave() {
  const { t } = useTranslation(['pages/dataAsset', 'pages/sheetEditor']);
  const message = useMessage();

  async function saveParts(record: Partial<DataAssetTable>, edited: DataAssetTable): Promise<boolean> {
    const { name, note, ai_conversation_id, type = edited.type, ...source } = record;
    const partsOf = (sheet: Partial<DataAssetTable>): SheetParts => ({
      name: sheet.name ?? '',
      note: sheet.note ?? '',
      ...(ai_conversation_id !== undefined && { ai_conversation_id: sheet.ai_conversation_id }),
      source: pick(sheet, Object.keys(source)) as Partial<DataAssetTable>,
    });
    const saved = await saveChanges<SheetParts, DataAssetTable>({
      record: `sheet ${edited.id}`,
      known: partsOf(edited),
      value: partsOf(record),
      read: () => getColmunById(edited.id),
      partsOf,
      write: ({ source: changed, ...described }) =>
        updateDataAssetTable({ id: edited.id, params: { type, ...described, ...changed } }),
      nameOf: {
        name: t('pages/sheetEditor:name'),
        note: t('pages/sheetEditor:sheetNote'),
        source: t('details.source'),
      },
      join: { source: joinSources },
      // Names and notes that others have given to columns are in the record already.
      isSame: (one, other, member) =>
        member === 'source' ? isSameSource(one as SheetParts['source'], other as SheetParts['source']) : one === other,
    });
    return saved !== undefined;
  }

  return async (record: object, edited?: DataAssetTable): Promise<Id | undefined | false> => {
    const isBatch = 'sheets' in record;
    let saved = edited?.id;
    try {
      if (edited) {
        if (!(await saveParts(record, edited))) return false;
      } else if (isBatch) await batchCreateExcelDataAssetTable(record as never);
      else saved = (await addDataAssetTable(record))?.id;
    } catch (failure) {
      if (isCalledOff(failure)) return false; // the user wants no second one
      message.error(t(edited ? 'bianjishujubiaoshibai' : 'tianjiashujubiaoshibai'));
      throw failure;
    }
    const added = isBatch ? 'piliangtianjiashujubiaochenggong' : 'tianjiashujubiaochenggong';
    message.success(t(edited ? 'bianjishujubiaochenggong' : added));
    if (edited) forgetAnswers(edited.id);
    return saved;
  };
}

const joinParams = joinLists<SheetParam>({ keyOf: ({ key }) => key, nameOf: ({ name }) => name, join: joinRecords() });
const joinSettings = joinRecords<SheetParts['source']>({
  members: {
    params: joinParams,
    source_config: joinRecords<Json>({ members: { params: joinParams as Join<unknown> } }) as Join<unknown> as Join<
      SheetSource | undefined
    >,
    columns: (_before, own) => ({ value: own, clashes: [] }),
  },
});

/** Two may set different parameters of one query; all else that a source says is one decision. */
const joinSources: Join<SheetParts['source']> = (before, own, theirs) => {
  const [known, ...changed] = [before, own, theirs].map(({ source_config, ...source }) => ({
    ...omit(source, 'columns', 'params'),
    source_config: omit(source_config, 'params'),
  }));
  return changed.every((one) => isEqual(one, known))
    ? joinSettings(before, own, theirs)
    : { value: own, clashes: [''] };
};

const isSameSource = (one: SheetParts['source'], other: SheetParts['source']): boolean =>
  isEqual(omit(one, 'columns'), omit(other, 'columns'));
