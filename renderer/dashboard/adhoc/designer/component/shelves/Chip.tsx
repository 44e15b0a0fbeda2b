/*
 * Shows a field as a button with a menu and a second button that removes it. The chip holds no
 * state: its text, its menu and the place where a drop would land come from the shelf or channel
 * around it, and drag events go back there through the handlers it is given.
 */
import { CloseOutlined, DownOutlined } from '@ant-design/icons';
import type { MenuProps } from 'antd';
import type { DragEventHandler } from 'react';
import { useTranslation } from 'react-i18next';
import type { ShelfField } from '../../../../../contracts/workspace';
import { classes } from '../../../../../shell/ui/classes';
import { ChoiceMenu } from '../../../../../shell/ui/menu/ChoiceMenu';
import { isAggregated } from '../../../query/fields';
import { FieldTypeIcon } from '../FieldTypeIcon';
import type { DropTarget } from './useChipDrag';

/**
 * The close button and the keys Delete and Backspace both end in onRemove.
 */
export interface ChipMenu {
  items: NonNullable<MenuProps['items']>;
  onRemove(): void;
}

interface ChipProps {
  field: ShelfField;
  text: string;
  menu: ChipMenu;
  /** Where something would land here. */
  aimed?: DropTarget['placement'];
  /**
   * Without this handler the chip can't be dragged. All four handlers go to the outer span as they
   * are.
   */
  onDragStart?: DragEventHandler;
  onDragEnd?: DragEventHandler;
  onDragOver?: DragEventHandler;
  onDrop?: DragEventHandler;
}

/** A field on a shelf or channel. A click opens its menu, Delete takes it away. */
export function Chip({ field, text, menu, aimed, ...drag }: ChipProps) {
  const { t } = useTranslation(['pages/adHocDesigner', 'common']);
  return (
    <span
      draggable={drag.onDragStart !== undefined}
      className={classes('yqt-adhoc-chip', isAggregated(field) && 'is-measure', aimed && `is-${aimed}`)}
      {...drag}
    >
      <ChoiceMenu menu={{ items: menu.items }}>
        <button
          type="button"
          title={text}
          aria-label={t('fieldSettings', { name: text })}
          onContextMenu={(event) => {
            // The browser's own menu is held back, and a click in its place opens the same menu as
            // the left button does.
            event.preventDefault();
            event.currentTarget.click();
          }}
          onKeyDown={({ key }) => {
            if (key === 'Delete' || key === 'Backspace') menu.onRemove();
          }}
        >
          <FieldTypeIcon field={field} />
          <span>{text}</span>
          <DownOutlined />
        </button>
      </ChoiceMenu>
      <button type="button" aria-label={t('removeField', { name: text })} onClick={menu.onRemove}>
        <CloseOutlined />
      </button>
    </span>
  );
}
