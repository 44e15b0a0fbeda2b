/*
 * Creates or changes an indicator through one form. The item being edited is turned into form
 * values by formOf, and the submitted values back into a record by caliberRecord. A new record is
 * posted whole; an existing one goes through saveChanges, which gets the record as it was opened,
 * the new values and a way to read the present state. Whether the item has an id decides between
 * the two ways, the titles and the folder field.
 */
import { Select } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import { joinLists, joinValues } from '../../kernel/join';
import {
  type CaliberItem,
  type CaliberRecord,
  createCaliberItem,
  getCaliberItems,
  type TargetTable,
  updateCaliberItem,
} from '../../services/caliber';
import { getSimplelist, type SheetSummary } from '../../services/datasheet';
import { failureText, isCalledOff } from '../../shell/core/failures';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import type { SettingsField } from '../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../shell/ui/form/FormModal';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { FolderSelect } from '../../shell/ui/resource/FolderSelect';
import type { ResourceNode } from '../../shell/ui/resource/resourceNode';
import { saveChanges } from '../../shell/ui/saving/saveChanges';
import { DefinitionEditor } from './DefinitionEditor';
import { type CaliberForm, caliberRecord, formOf } from './record';

/**
 * While the dialog has none of these it is closed.
 */
export interface Editing {
  /** Without an id it is what a new one begins with. */
  item: Partial<CaliberItem>;
  folder?: Id;
}

interface EditDialogProps {
  editing?: Editing;
  tree: readonly ResourceNode[];
  onSaved(): unknown;
  onClose(): void;
}

/**
 * One shared array, so the options aren't recomputed on each render while the sheets are loading.
 */
const NO_SHEETS: SheetSummary[] = [];

/**
 * Page size for reading the indicators in one go; one beyond this count would not be found.
 */
const ALL = 100_000;

/** Makes an indicator, or changes one. */
export function EditDialog({ editing, tree, onSaved, onClose }: EditDialogProps) {
  const { t } = useTranslation('caliber');
  const message = useMessage();
  // Without a key nothing is loaded, so the sheets are asked for once the dialog is in use.
  const sheets = useLoaded(editing ? 'sheets' : undefined, () => getSimplelist()).value ?? NO_SHEETS;
  const item = editing?.item;
  // Also true while the dialog is closed, as there is no item then.
  const isNew = item?.id === undefined;
  const options = useMemo(() => {
    // Ids are compared as text, since a sheet's 5 and a record's "5" mean the same table. With
    // sheets 1 and 2 and a record naming 2 and 9, the options are 1, 2 and 9.
    const known = new Set(sheets.map(({ id }) => String(id)));
    // Sheets that this user doesn't see stay, with the names that the record has.
    const others = (item?.target_tables ?? []).filter(({ table_id }) => !known.has(String(table_id)));
    return [
      ...sheets.map(({ id, name }) => ({ value: String(id), label: name })),
      ...others.map(({ table_id, table_name }) => ({ value: String(table_id), label: table_name || String(table_id) })),
    ];
  }, [sheets, item]);
  const fields = useMemo((): SettingsField<CaliberForm>[] => {
    // The whitespace rule makes a text of blanks count as missing.
    const required = (text: string) => [{ required: true, whitespace: true, message: text }];
    return [
      { name: 'indicator_name', label: t('name'), rules: required(t('nameRequired')), extraProps: { maxLength: 100 } },
      {
        name: 'definition',
        label: t('definition'),
        type: 'custom',
        rules: required(t('definitionRequired')),
        // Passed as text because the names on offer are keyed by text; a number would never match,
        // and the indicator could name itself.
        customRender: () => <DefinitionEditor own={item?.id === undefined ? undefined : String(item.id)} />,
      },
      { name: 'description', label: t('zhibishuoming'), type: 'textarea', extraProps: { rows: 2 } },
      {
        name: 'tables',
        label: t('tables'),
        type: 'custom',
        // Searches the sheet names; the values are ids, which the user doesn't see.
        customRender: () => <Select mode="multiple" showSearch={{ optionFilterProp: 'label' }} options={options} />,
      },
      { name: 'aliases', label: t('aliases'), placeholder: t('aliasesHint') },
      ...(isNew
        ? [
            {
              name: 'folder' as const,
              label: t('folder'),
              type: 'custom' as const,
              // Offered for new indicators only: the way that changes one doesn't send a folder.
              customRender: () => <FolderSelect tree={tree} />,
            },
          ]
        : []),
    ];
  }, [t, item, isNew, options, tree]);
  // Kept stable between renders, so the form isn't handed new starting values while someone is
  // typing.
  const formData = useMemo(
    () => editing && { ...formOf(editing.item), ...(isNew && { folder: editing.folder }) },
    [editing, isNew],
  );

  async function change(own: Id, record: CaliberRecord): Promise<boolean> {
    // The opened item and the one read again both pass through here, so they have the same shape
    // as the submitted record and can be compared field by field.
    const partsOf = (one: Partial<CaliberItem>) => caliberRecord(formOf(one), sheets, one);
    const saved = await saveChanges<CaliberRecord, CaliberItem>({
      record: `indicator ${own}`,
      known: partsOf(item!),
      value: record,
      // Looks the record up in the full list by its id as text. It gives undefined if the
      // indicator is no longer there.
      async read() {
        const { results } = await getCaliberItems({ p: 1, count: ALL });
        return results.find(({ id }) => String(id) === String(own));
      },
      partsOf,
      join: {
        target_tables: joinLists<TargetTable>({ keyOf: ({ table_id }) => table_id }),
        aliases: joinValues,
      },
      // Takes the changes that saveChanges hands over, not the whole record.
      write: (changes) => updateCaliberItem(own, changes),
      nameOf: {
        indicator_name: t('name'),
        definition: t('definition'),
        description: t('zhibishuoming'),
        target_tables: t('tables'),
        aliases: t('aliases'),
      },
    });
    // No saved record means no success: save then returns false, leaves the dialog open and shows
    // no message of its own.
    return saved !== undefined;
  }

  // The folder is split off because it isn't part of the record. It is added for a new indicator,
  // and left out of the request when none was chosen.
  async function save({ folder, ...values }: CaliberForm): Promise<boolean> {
    const record = caliberRecord(values, sheets, item);
    try {
      if (item?.id === undefined) await createCaliberItem({ ...record, ...(folder !== undefined && { folder }) });
      else if (!(await change(item.id, record))) return false;
    } catch (error) {
      // A called-off save shows no message, but it still returns false and leaves the dialog open.
      if (!isCalledOff(error)) message.error(await failureText(error, t('baocunshibai')));
      return false;
    }
    message.success(t(isNew ? 'xinzengchenggong' : 'baocunchenggong'));
    onClose();
    // Comes after closing and outside the try, so a failing reload isn't reported as a failed
    // save.
    await onSaved();
    return true;
  }

  return (
    <FormModal<CaliberForm>
      open={Boolean(editing)}
      title={t(isNew ? 'newItem' : 'editItem')}
      width={640}
      fields={fields}
      formData={formData}
      onOk={save}
      onCancel={onClose}
    />
  );
}
