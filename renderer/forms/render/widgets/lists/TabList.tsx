/*
 * Shows the rows of a list as tabs, with adding and removing built into the tab bar instead of the
 * shared frame. The open tab is kept as a position and turned into the key of the row there when
 * drawn.
 */
import { DeleteOutlined } from '@ant-design/icons';
import { Popconfirm, Tabs, type TabsProps } from 'antd';
import { useState } from 'react';
import { useFormText } from '../../context';
import { RowFields } from '../../field/RowFields';
import { useShown } from '../../field/useShown';
import { registerWidget } from '../../registry';
import type { ListSettings } from './ListFrame';

interface TabListProps extends ListSettings {
  /** Of all tabs, or one name for each. */
  tabName?: string | string[];
  /**
   * May replace forceRender and the class name, but not the key, label, closing or content, which
   * are set after it.
   */
  tabItemProps?: Partial<NonNullable<TabsProps['items']>[number]>;
  /**
   * A position written as text, not the key of a row: "2" opens the third tab, and text that is no
   * number opens the first.
   */
  activeKey?: string;
}

/** A row in each tab. The open tab is known by its position, as rows come and go. */
function TabList({ tabName, tabItemProps, activeKey = '0', ...list }: TabListProps) {
  const t = useFormText();
  const { fields, canAdd, hideAdd, hideDelete, readOnly, addItem, removeItem } = list;
  const [active, setActive] = useState({ place: Number(activeKey) || 0, from: activeKey });
  // The state remembers which activeKey it came from. A new one from outside moves the tab;
  // otherwise the user's choice stays.
  if (active.from !== activeKey) setActive({ place: Number(activeKey) || 0, from: activeKey });
  const open = (place: number) => setActive({ place, from: activeKey });
  useShown(list.addons, ([row]) => typeof row === 'number' && open(row));
  // With the names ["A", "B"], the third tab is called 3; with the single name "Step" it is "Step
  // 3".
  const titleOf = (place: number) =>
    Array.isArray(tabName) ? (tabName[place] ?? place + 1) : `${tabName || t('item')} ${place + 1}`;
  // Opens the tab before the removed one: after position 2 comes 1, and after 0 again 0.
  const remove = (place: number) => {
    removeItem(place);
    open(Math.max(place - 1, 0));
  };
  // If no row stands at the open position, the last tab is shown; an empty list has an empty key.
  return (
    <Tabs
      className="fr-tab-list"
      type="editable-card"
      size="small"
      hideAdd={readOnly || hideAdd}
      activeKey={String(fields[active.place]?.key ?? fields.at(-1)?.key ?? '')}
      onChange={(key) => open(fields.findIndex((row) => String(row.key) === key))}
      onEdit={(_target, action) => {
        // Removal is ignored here, because it runs through the question on the close icon. The
        // length before adding is the position of the new row.
        if (action !== 'add' || !canAdd) return;
        addItem();
        open(fields.length);
      }}
      items={fields.map(({ key, name }) => ({
        forceRender: true,
        className: 'fr-list-item',
        ...tabItemProps,
        key: String(key),
        label: titleOf(name),
        closable: !readOnly && !hideDelete,
        closeIcon: (
          <Popconfirm
            title={t('delete_row')}
            {...list.delConfirmProps}
            disabled={!list.canRemove}
            onConfirm={() => remove(name)}
          >
            <DeleteOutlined title={t('delete')} />
          </Popconfirm>
        ),
        children: <RowFields {...list} position={name} />,
      }))}
    />
  );
}

registerWidget({ widget: 'tabList', component: TabList });
