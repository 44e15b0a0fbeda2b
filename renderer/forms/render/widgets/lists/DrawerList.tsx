/*
 * Shows a list as a table of plain texts and lets one row at a time be edited in a drawer beside
 * it. Opening a row keeps a copy of its value from the form, and the drawer's fields then work on
 * the form itself. So confirming has nothing to write: it closes the drawer once the row is found
 * valid. Leaving has to undo, either by putting the kept value back or by removing a row that was
 * just added.
 */
import { EditOutlined, WarningOutlined } from '@ant-design/icons';
import { Button, Drawer, type DrawerProps, Space, Tooltip } from 'antd';
import isEqual from 'lodash/isEqual';
import { type ReactNode, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import type { FormField } from '../../../../contracts/form';
import type { Json } from '../../../../contracts/widget';
import { useSingleRun } from '../../../../shell/ui/hooks/useSingleRun';
import { useUnsavedChanges } from '../../../../shell/ui/hooks/useUnsavedChanges';
import { useRenderContext } from '../../context';
import { displayValue } from '../../displayValue';
import { createFieldReader } from '../../field/fieldReader';
import { HiddenRows } from '../../field/HiddenRows';
import { RowFields } from '../../field/RowFields';
import { useRowsInView } from '../../field/useRowsInView';
import { useShown } from '../../field/useShown';
import { registerWidget } from '../../registry';
import { type DataPath, flatKeyOf, parsePath, readPath, rowPathText } from '../../schema/paths';
import { mergeField } from '../../store';
import { useDisplayNames } from '../../useDisplayNames';
import { optionsKey, useRemoteOptions } from '../../values/remoteOptions';
import { ListFrame, type ListSettings, RemoveButton } from './ListFrame';
import { RowTable, useColumns } from './TableList';

/**
 * Other drawer settings pass through and may replace the title, the size or the mask. The close
 * handler and the buttons are set after them and can't be replaced.
 */
interface RowDrawerProps extends Omit<DrawerProps, 'onClose'> {
  isConfirming: boolean;
  /** Then Escape and the cross ask first; "cancel" says it plainly enough. */
  isChanged: boolean;
  onConfirm(): void;
  onClose(): void;
  children: ReactNode;
}

/** The fields of one row, beside the form. */
export function RowDrawer({ isConfirming, isChanged, onConfirm, onClose, children, ...drawer }: RowDrawerProps) {
  const { t } = useRenderContext();
  // Escape and the cross go through leave, which gets onClose to call. The cancel button calls
  // onClose directly, and so skips the question.
  const { leave } = useUnsavedChanges(isChanged);
  return (
    <Drawer
      open
      title={t('operate')}
      size={600}
      mask={{ closable: false }}
      {...drawer}
      onClose={() => void leave(onClose)}
      extra={
        <Space>
          <Button onClick={onClose}>{t('cancel')}</Button>
          <Button type="primary" loading={isConfirming} onClick={onConfirm}>
            {t('confirm')}
          </Button>
        </Space>
      }
    >
      {children}
    </Drawer>
  );
}

/** A value as text, with the name of its option also where that comes from elsewhere. */
function ShownValue({ column, path, value }: { column: FormField; path: DataPath; value: unknown }) {
  const { engine, globalProps } = useRenderContext();
  // The path is a new array at each render, but its text stays equal. Depending on the text keeps
  // the reader, and with it the store's subscription, until the cell really has another place.
  const place = rowPathText(path);
  const read = useMemo(() => createFieldReader(column, flatKeyOf(place), parsePath(place)), [column, place]);
  const { field } = useStore(engine.store, read);
  const names = useDisplayNames();
  // Without a source, the field's own options are used. With one, the options that were fetched
  // are laid over the field before its text is made.
  const source = optionsKey(field, globalProps);
  const { options } = useRemoteOptions(source, engine.options);
  // Stands below the hooks, as React needs the same hooks to run in each render, also when a field
  // becomes hidden.
  if (field.hidden) return null;
  const { text } = displayValue(source ? mergeField(field, { props: { options } }) : field, value, names);
  return <span title={text}>{text || '-'}</span>;
}

/**
 * The row is known by its position, not by its key.
 */
interface OpenRow {
  position: number;
  /** What it was when it was opened. */
  before: unknown;
  /** Then it goes again when it isn't wanted. */
  isNew: boolean;
}

/** A table that only shows its rows; one is changed in a drawer, and stays as it was when that is left. */
function DrawerList(list: ListSettings) {
  const { engine, t } = useRenderContext();
  const columns = useColumns(list);
  const rows = useRowsInView(list.fields, 41);
  const values = useStore(engine.store, (state) => readPath(state.values, list.rootPath)) as Json[] | undefined;
  const wrong = useStore(engine.store, (state) => state.errors);
  const [open, setOpen] = useState<OpenRow>();
  // A row without a value counts as an empty object, here and in the comparison that sets
  // isChanged. So opening such a row and leaving it alone is no change.
  const edit = (position: number, isNew = false) =>
    setOpen({ position, isNew, before: engine.form.getValueByPath([...list.rootPath, position]) ?? {} });
  // A request to show something inside this list opens the drawer of its row.
  useShown(list.addons, ([row]) => typeof row === 'number' && edit(row));

  // Finds the first error whose path begins with the path of the row. Steps are compared whole and
  // with their type: for position 1 of "items", the path ["items", 1, "name"] matches and
  // ["items", 10, "name"] doesn't.
  const errorOf = (position: number) =>
    wrong.find(({ name }) => [...list.rootPath, position].every((step, place) => step === name[place]))?.errors[0];
  // Waits for the engine's pending work before the row is checked. If that work isn't done or the
  // row isn't valid, the drawer stays open with what was entered.
  const [isConfirming, confirm] = useSingleRun(async () => {
    const isRight = async (row: number) => (await engine.isWorkDone()) && engine.isRowValid([...list.rootPath, row]);
    if (open && (await isRight(open.position))) setOpen(undefined);
  });
  // Must tell the two cases apart: putting an empty value back for a new row would leave that row
  // in the list.
  const cancel = () => {
    if (!open) return;
    if (open.isNew) list.removeItem(open.position);
    else engine.replace([...list.rootPath, open.position], open.before);
    setOpen(undefined);
  };
  // The fields are those of the current render, still without the new row, so their length is its
  // position: with three rows at 0 to 2, the new one opens at 3. The row is added first, as edit
  // reads its value from the form.
  const addItem: ListSettings['addItem'] = (row) => {
    list.addItem(row);
    edit(list.fields.length, true);
  };

  // The frame gets the addItem from above, so that its button also opens the drawer. HiddenRows is
  // told of the open row alone as drawn, because the table's cells are texts and hold no fields.
  return (
    <ListFrame list={{ ...list, addItem }}>
      <RowTable
        {...{ list, columns, rows }}
        actionsWidth={96}
        actions={
          list.readOnly
            ? undefined
            : ({ name }) => (
                <span className="fr-row-actions">
                  {errorOf(name) && (
                    <Tooltip title={errorOf(name)}>
                      <WarningOutlined className="fr-popover-error" aria-label={errorOf(name)} />
                    </Tooltip>
                  )}
                  <Button
                    type="text"
                    size="small"
                    icon={<EditOutlined />}
                    aria-label={t('edit')}
                    title={t('edit')}
                    onClick={() => edit(name)}
                  />
                  <RemoveButton list={list} position={name} />
                </span>
              )
        }
      >
        {({ name }) =>
          columns.map(([key]) => (
            <td key={key} className="fr-shown-cell">
              <ShownValue
                column={list.schema.items!.properties![key]!}
                path={[...list.rootPath, name, key]}
                value={values?.[name]?.[key]}
              />
            </td>
          ))
        }
      </RowTable>
      {open && (
        <RowDrawer
          isChanged={!isEqual(values?.[open.position] ?? {}, open.before)}
          isConfirming={isConfirming}
          onConfirm={() => void confirm()}
          onClose={cancel}
        >
          <RowFields {...list} position={open.position} />
        </RowDrawer>
      )}
      <HiddenRows list={list} drawn={open ? list.fields.filter(({ name }) => name === open.position) : []} />
    </ListFrame>
  );
}

registerWidget({ widget: 'drawerList', component: DrawerList });
