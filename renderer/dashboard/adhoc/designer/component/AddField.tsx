import { PlusOutlined } from '@ant-design/icons';
import { Button, Input, type MenuProps } from 'antd';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AdHocDataSet } from '../../../../contracts/workspace';
import { ChoiceMenu } from '../../../../shell/ui/menu/ChoiceMenu';
import { type AnyField, nameOf } from '../../query/fields';
import { listFields } from './data/selection';

type Items = NonNullable<MenuProps['items']>;

/** A menu of all fields scrolls. */
export const LONG_MENU = 'yqt-adhoc-long-menu';

/** The fields of the analysis as entries of a menu, below the names of their data sets where there are several. */
export function fieldItems(
  dataSets: readonly AdHocDataSet[],
  onChoose: (field: AnyField) => void,
  accepts: (field: AnyField) => boolean = () => true,
): Items {
  const groups = dataSets.map((dataSet) => ({
    key: String(dataSet.id),
    type: 'group' as const,
    label: dataSet.name,
    children: listFields([dataSet])
      .filter(({ field }) => accepts(field))
      .map(({ key, field }) => ({ key: `field:${key}`, label: nameOf(field), onClick: () => onChoose(field) })),
  }));
  const filled = groups.filter(({ children }) => children.length > 0);
  return filled.length === 1 ? filled[0]!.children : filled;
}

/** A longer menu has a search, and shows no more at once: a thousand entries take their time. */
const MOST = 50;

const countOf = (items: Items): number =>
  items.reduce((count, item) => count + (item && 'children' in item ? countOf(item.children ?? []) : 1), 0);

/** The first entries with this word in their names. */
function matching(items: Items, word: string, room = { left: MOST }): Items {
  return items.flatMap((item): Items => {
    if (item && 'children' in item) {
      const children = matching(item.children ?? [], word, room);
      return children.length > 0 ? [{ ...item, children } as (typeof items)[number]] : [];
    }
    const name = item && 'label' in item ? String(item.label) : '';
    if (room.left === 0 || !name.toLowerCase().includes(word)) return [];
    room.left--;
    return [item];
  });
}

interface AddFieldProps {
  /** The name of the place that gets the field. */
  name: string;
  items: Items;
}

/** Puts a field where dragging it would. */
export function AddField({ name, items }: AddFieldProps) {
  const { t } = useTranslation('pages/adHocDesigner');
  const [search, setSearch] = useState('');
  const label = t('addFieldTo', { name });
  const isLong = countOf(items) > MOST;
  const found = isLong ? matching(items, search.trim().toLowerCase()) : items;
  const nothing = [{ key: 'nothing', disabled: true, label: t('noMatch') }];
  const searched = (menu: ReactNode) => (
    <div className="yqt-adhoc-searched-menu">
      <Input
        autoFocus
        allowClear
        size="small"
        placeholder={t('searchFields')}
        aria-label={t('searchFields')}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
        onKeyDown={(event) => {
          if (event.key !== 'ArrowDown') return;
          event.preventDefault();
          const list = event.currentTarget.closest('.yqt-adhoc-searched-menu');
          list?.querySelector<HTMLElement>('[role="menuitem"]')?.focus();
        }}
      />
      {menu}
    </div>
  );
  return (
    <ChoiceMenu
      menu={{ items: found.length > 0 ? found : nothing, className: LONG_MENU }}
      popupRender={isLong ? searched : undefined}
      onOpenChange={() => setSearch('')}
    >
      <Button
        type="text"
        size="small"
        icon={<PlusOutlined />}
        title={label}
        aria-label={label}
        disabled={items.length === 0}
      />
    </ChoiceMenu>
  );
}
