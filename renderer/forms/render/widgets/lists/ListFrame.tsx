/*
 * Holds what the lists share: the button that adds a row, the one that removes a row after a
 * question, and a frame that puts the first below the rows.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Popconfirm, type PopconfirmProps } from 'antd';
import type { ReactNode } from 'react';
import { useFormText } from '../../context';
import type { ListWidgetProps } from '../../registry';

/** Settings that all lists have. */
export interface ListSettings extends ListWidgetProps {
  /**
   * May change the question's texts, but not when it is disabled or what confirming does, which
   * are set after it.
   */
  delConfirmProps?: PopconfirmProps;
}

/** The one way to add a row. */
export function AddButton({ canAdd, hideAdd, readOnly, addItem }: ListWidgetProps) {
  const t = useFormText();
  // A list that can't be changed has no button at all; one that is merely full keeps it, disabled.
  // The click calls addItem without arguments, or else the event would arrive as the new row.
  if (hideAdd || readOnly) return null;
  return (
    <Button type="dashed" size="small" icon={<PlusOutlined />} disabled={!canAdd} onClick={() => addItem()}>
      {t('add')}
    </Button>
  );
}

/** The one way to take a row away. */
export function RemoveButton({ list, position }: { list: ListSettings; position: number }) {
  const t = useFormText();
  if (list.hideDelete || list.readOnly) return null;
  return (
    <Popconfirm
      title={t('delete_row')}
      {...list.delConfirmProps}
      disabled={!list.canRemove}
      onConfirm={() => list.removeItem(position)}
    >
      <Button
        type="text"
        size="small"
        danger
        icon={<DeleteOutlined />}
        aria-label={t('delete')}
        title={t('delete')}
        disabled={!list.canRemove}
      />
    </Popconfirm>
  );
}

/**
 * The button takes addItem from the list given here, so a widget can pass its own version, as
 * DrawerList does.
 */
export function ListFrame({ list, children }: { list: ListSettings; children: ReactNode }) {
  return (
    <div className="fr-list">
      {children}
      <AddButton {...list} />
    </div>
  );
}
