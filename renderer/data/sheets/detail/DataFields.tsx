/*
 * Shows a sheet's columns as an editable table, with a box for the sheet's own note above it.
 * Names and types are edited inside their cell, notes and aliases in one shared dialog, and these
 * four kinds of edit all go through edit from useColumnEdits, addressed by the column's place. The
 * note box keeps its own draft and saves through saveChanges instead. What the server has accepted
 * goes up through onSaved, and the owner is expected to pass the changed sheet back down.
 */
import { EditOutlined } from '@ant-design/icons';
import { Button, Input, Select } from 'antd';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DataAssetTable, DatasheetColumn } from '../../../contracts/data';
import { FieldType } from '../../../contracts/widget';
import { ofType } from '../../../kernel/sheetFields';
import { getColmunById, updateDataAssetTable } from '../../../services/datasheet';
import { failureText } from '../../../shell/core/failures';
import { fieldIcon } from '../../../shell/ui/data/icons';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { RenameInput } from '../../../shell/ui/resource/RenameInput';
import { useLostAnswer } from '../../../shell/ui/saving/lostAnswers';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import { findStrangers } from './strangers';
import { useColumnEdits } from './useColumnEdits';
import './detail.css';

/**
 * The change given to onSaved is partial, for example just { note }, so the owner has to merge it
 * into its sheet and not replace the sheet with it.
 */
export interface SheetPanelProps {
  sheet: DataAssetTable;
  /** False shows everything and changes nothing. */
  canEdit: boolean;
  /** What the server has accepted. */
  onSaved(change: Partial<DataAssetTable>): void;
}

/**
 * The place is the index in columns. It serves both as the row key and as the address that edit
 * gets, so rows must keep the order of columns.
 */
interface FieldRow {
  place: number;
  column: DatasheetColumn;
}

/**
 * The types a user can choose. A column of another type is still listed, with its raw type value
 * in place of a label.
 */
const TYPES = [FieldType.text, FieldType.number, FieldType.date];
/** How a column can come about. */
const PRODUCE_TYPES = [
  1, 2, 3, 10, 101, 102, 103, 104, 105, 201, 202, 203, 204, 301, 302, 303, 304, 305, 306, 401,
] as const;

/** The columns of a data sheet, whose names, types and notes are edited in their place, and the sheet's own note. */
export function DataFields({ sheet, canEdit, onSaved }: SheetPanelProps) {
  const { t } = useTranslation(['pages/dataAsset', 'common']);
  const { columns, edit } = useColumnEdits(sheet, onSaved);
  // One state for both kinds of cell, so at most one cell in the table is an open editor.
  const [editing, setEditing] = useState<{ place: number; cell: 'name' | 'type' }>();
  // Holds the column as it was when the dialog opened; title and initial text come from this copy,
  // not from the current columns.
  const [dialog, setDialog] = useState<{ place: number; kind: 'note' | 'aliases'; column: DatasheetColumn }>();
  const message = useMessage();
  /** Values that are no numbers or dates take no part in totals and orders: whoever declares a type hears of them. */
  async function declare(place: number, column: DatasheetColumn, type: FieldType): Promise<void> {
    // A type that was not saved brings no warning. After a save, findStrangers gets the column as
    // it was before the change, with the new type beside it.
    if (!(await edit(place, ofType(type)))) return;
    const found = await findStrangers(sheet, column, type);
    if (found) message.warning(t(type === FieldType.date ? 'noDates' : 'noNumbers', { ...found, name: column.name }));
  }
  // The column definitions below are memoized without edit and declare among their dependencies.
  // Their handlers go through this ref, which is renewed after each render, so a cell rendered
  // earlier still calls the newest functions.
  const latest = useRef({ edit, declare });
  useEffect(() => {
    latest.current = { edit, declare };
  });

  // The promise of edit is returned, so the dialog can wait for the outcome of the save.
  const textDialog = useBasicModal({
    onOk({ text }: { text?: string | string[] }) {
      if (!dialog) return;
      if (dialog.kind === 'note') return edit(dialog.place, { note: String(text ?? '') });
      // Brings the three possible forms to one list: undefined becomes [], a single text a list of
      // one, and a list stays flat. Blank entries then drop out, so ['x ', ' '] is saved as ['x'].
      const aliases = [text ?? []].flat().map((alias) => alias.trim());
      return edit(dialog.place, { ai_aliases: aliases.filter(Boolean) });
    },
  });
  const { show } = textDialog;
  const edited = dialog?.column;

  // editing has to be a dependency, since the name and type cells choose between text and editor
  // by it.
  const tableColumns = useMemo((): DynamicColumn<FieldRow>[] => {
    const cell = (text: ReactNode, label: string, open: () => void) => (
      <span className="yqt-field-cell">
        <span>{text}</span>
        {canEdit && <Button type="text" size="small" icon={<EditOutlined />} aria-label={label} onClick={open} />}
      </span>
    );
    // Takes the row and kind while rendering and returns the click handler, which notes the target
    // and opens the dialog.
    const openDialog =
      ({ place, column }: FieldRow, kind: 'note' | 'aliases') =>
      () => {
        setDialog({ place, kind, column });
        show();
      };
    return [
      {
        key: 'name',
        title: t('fields.name'),
        width: 170,
        render: (_value, { place, column }) =>
          editing?.place === place && editing.cell === 'name' ? (
            <RenameInput
              name={column.name}
              label={t('fields.name')}
              onRename={(name) => latest.current.edit(place, { name })}
              onEnd={() => setEditing(undefined)}
            />
          ) : (
            cell(column.name, t('edit.name', { name: column.name }), () => setEditing({ place, cell: 'name' }))
          ),
      },
      { key: 'source', title: t('fields.source'), width: 130, render: (_value, { column }) => column.o_name },
      {
        key: 'type',
        title: t('fields.type'),
        width: 130,
        render: (_value, { place, column }) =>
          editing?.place === place && editing.cell === 'type' ? (
            <Select
              size="small"
              autoFocus
              defaultOpen
              defaultValue={column.data_type}
              style={{ width: '100%' }}
              options={TYPES.map((value) => ({ value, label: t(`types.${value}`) }))}
              onChange={(data_type) => {
                // The save is not awaited: the picker closes at once, and a warning about unfit
                // values may follow later.
                void latest.current.declare(place, column, data_type);
                setEditing(undefined);
              }}
              onBlur={() => setEditing(undefined)}
            />
          ) : (
            cell(
              <>
                {fieldIcon(column.data_type)}{' '}
                {TYPES.includes(column.data_type) ? t(`types.${column.data_type}`) : column.data_type}
              </>,
              t('edit.type', { name: column.name }),
              () => setEditing({ place, cell: 'type' }),
            )
          ),
      },
      {
        key: 'produce',
        title: t('fields.produce'),
        width: 90,
        // A column without a produce_type counts as 1. A number outside PRODUCE_TYPES gives an
        // empty cell, and the lookup also narrows the value so that the translation key is a known
        // one.
        render(_value, { column: { produce_type = 1 } }) {
          const known = PRODUCE_TYPES.find((one) => one === produce_type);
          return known === undefined ? '' : t(`produce.${known}`);
        },
      },
      {
        key: 'note',
        title: t('fields.note'),
        width: 170,
        ellipsis: false,
        render: (_value, row) =>
          cell(row.column.note, t('edit.note', { name: row.column.name }), openDialog(row, 'note')),
      },
      {
        key: 'aliases',
        title: t('fields.aliases'),
        width: 150,
        ellipsis: false,
        render: (_value, row) =>
          cell(
            row.column.ai_aliases?.join(', '),
            t('edit.aliases', { name: row.column.name }),
            openDialog(row, 'aliases'),
          ),
      },
    ];
  }, [t, editing, canEdit]);

  // Before any dialog has been opened this is false, so the form starts as the aliases field with
  // an empty list and no title.
  const isNote = dialog?.kind === 'note';
  return (
    <div className="yqt-sheet-panel">
      <SheetNote sheet={sheet} canEdit={canEdit} onSaved={onSaved} />
      <DynamicTable<FieldRow>
        rowKey="place"
        density="auto"
        columns={tableColumns}
        dataSource={useMemo(() => columns.map((column, place) => ({ place, column })), [columns])}
      />
      <FormModal<{ text?: string | string[] }>
        title={edited && t(isNote ? 'edit.note' : 'edit.aliases', { name: edited.name })}
        fields={[
          isNote
            ? { name: 'text', label: t('fields.note'), type: 'textarea', extraProps: { rows: 5 } }
            : {
                name: 'text',
                label: t('fields.aliases'),
                tooltip: t('fields.aliasesNote'),
                type: 'select',
                extraProps: { mode: 'tags', open: false, suffix: null, tokenSeparators: [',', '，'] },
              },
        ]}
        formData={{ text: isNote ? (edited?.note ?? '') : [...(edited?.ai_aliases ?? [])] }}
        {...textDialog.modalProps}
      />
    </div>
  );
}

/**
 * Edits the sheet's note as a draft laid over the stored one. As long as there is no draft, a note
 * changed from outside shows up by itself.
 */
function SheetNote({ sheet, canEdit, onSaved }: SheetPanelProps) {
  const { t } = useTranslation(['pages/dataAsset', 'common']);
  const message = useMessage();
  const { id, type, note = '' } = sheet;
  /** Absent while the stored note shows. */
  const [draft, setDraft] = useState<string>();
  // Only an absent draft falls back to the stored note. An emptied box is the draft '', so a note
  // can be cleared.
  const text = draft ?? note;
  // The same key goes to useLostAnswer and saveChanges, which ties the unsure state of the button
  // to the saves made here.
  const record = `note of sheet ${id}`;
  const isUnsure = useLostAnswer(record);
  const [busy, save] = useSingleRun(async () => {
    try {
      // known, value and partsOf use the same part name and the same '' for a missing note;
      // otherwise an absent note would look different from an empty one.
      const saved = await saveChanges({
        record,
        known: { note },
        value: { note: text },
        // Reading and writing both turn off the client's own error message, because the catch
        // below shows one.
        read: () => getColmunById(id, { skipErrorMessage: true }),
        partsOf: (latest) => ({ note: latest.note ?? '' }),
        write: (change) => updateDataAssetTable({ id, params: { type, ...change } }, { skipErrorMessage: true }),
        nameOf: { note: t('sheetNote') },
      });
      // Without a save the draft stays in the box and no success is announced.
      if (!saved) return;
      // The owner gets the new note before the draft is dropped, since from then on the box shows
      // what sheet holds.
      onSaved({ note: text });
      setDraft(undefined);
      message.success(t('common:baocunchenggong'));
    } catch (failure) {
      message.error(await failureText(failure, t('baocunshibai')));
    }
  });
  // The button also stays usable with unchanged text while an earlier save is unsure, so that the
  // save can be repeated.
  return (
    <div className="yqt-sheet-note">
      <Input.TextArea
        value={text}
        readOnly={!canEdit}
        placeholder={t('sheetNote')}
        aria-label={t('sheetNote')}
        autoSize={{ minRows: 1, maxRows: 5 }}
        onChange={({ target }) => setDraft(target.value)}
      />
      {canEdit && (
        <Button loading={busy} disabled={text === note && !isUnsure} onClick={() => void save()}>
          {t('common:baocun')}
        </Button>
      )}
    </div>
  );
}
