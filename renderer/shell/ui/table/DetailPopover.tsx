/*
 * Shows a titled list of labels and values in an antd `Popover` around its children. Whether it is
 * open comes in through `open`, and wishes to change that go out through `onOpenChange`. Wishes of
 * the popover itself pass a filter first, while the close button reports directly.
 */
import { CloseOutlined } from '@ant-design/icons';
import { Popover, type PopoverProps } from 'antd';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import '../plainButtons.css';
import './table.css';

export interface DetailItem {
  key: string;
  label: ReactNode;
  value?: ReactNode;
  /** The tooltip of the value. */
  title?: string;
}

export interface DetailPopoverProps {
  title?: ReactNode;
  items?: DetailItem[];
  open?: boolean;
  onOpenChange?(open: boolean): void;
  onClose?(): void;
  showClose?: boolean;
  /** Stands for a missing value. */
  emptyText?: ReactNode;
  width?: number;
  placement?: PopoverProps['placement'];
  trigger?: PopoverProps['trigger'];
  arrow?: boolean;
  wrapValue?: boolean;
  /**
   * While this is false, a wish of the popover to close is dropped and only one to open is passed
   * on, so a click elsewhere changes nothing for the owner.
   */
  allowCloseOnOutside?: boolean;
  children?: ReactNode;
}

/** A small list of names and values beside the element that opens it. Its owner keeps whether it is open. */
export function DetailPopover({
  title,
  items = [],
  open,
  onOpenChange,
  onClose,
  showClose = true,
  emptyText,
  width = 320,
  placement = 'bottomRight',
  trigger = 'click',
  arrow = false,
  wrapValue = false,
  allowCloseOnOutside = false,
  children,
}: DetailPopoverProps) {
  const { t } = useTranslation('common');
  // `onClose` runs before `onOpenChange(false)`, and only for the button: a close from outside is
  // reported through `onOpenChange` alone.
  const close = () => {
    onClose?.();
    onOpenChange?.(false);
  };
  const content = (
    <div className="yqt-detail yqt-plain-buttons" style={{ width }}>
      <header>
        <strong>{title}</strong>
        {showClose && (
          <button type="button" aria-label={t('guanbi')} onClick={close}>
            <CloseOutlined />
          </button>
        )}
      </header>
      <dl className={wrapValue ? 'yqt-detail-wrap' : undefined}>
        {items.map(({ key, label, value, title: hint }) => {
          // Only null and undefined give way to `emptyText`; a value of 0 or an empty string is
          // shown as it is.
          const shown = value ?? emptyText;
          // Only plain text can become a tooltip by itself; an element would read "[object
          // Object]", so it needs its own `title`.
          const isText = typeof shown === 'string' || typeof shown === 'number';
          return (
            <div key={key}>
              <dt>{label}</dt>
              <dd title={hint ?? (isText ? String(shown) : undefined)}>{shown}</dd>
            </div>
          );
        })}
      </dl>
    </div>
  );
  return (
    <Popover
      content={content}
      open={open}
      onOpenChange={(next) => (next || allowCloseOnOutside) && onOpenChange?.(next)}
      placement={placement}
      trigger={trigger}
      arrow={arrow}
    >
      {children}
    </Popover>
  );
}
