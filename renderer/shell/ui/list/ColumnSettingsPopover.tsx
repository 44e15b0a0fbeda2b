/*
 * Offers a button that opens a panel of checkboxes, one per column, with a reset link above them.
 * It keeps no state of its own: the checked keys come in as props, and each change or reset goes
 * back to the owner, who must hand in a new `value` before a tick shows.
 */
import { LayoutOutlined } from '@ant-design/icons';
import { Button, type ButtonProps, Checkbox, type PopoverProps } from 'antd';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { ChoicePanel } from '../menu/ChoicePanel';
import './list.css';

interface ColumnOption {
  value: string;
  label: ReactNode;
  disabled?: boolean;
}

interface ColumnSettingsPopoverProps {
  /** Keys of the checked columns. */
  value?: string[];
  options?: ColumnOption[];
  onChange?(keys: string[]): void;
  onReset?(): void;
  title?: ReactNode;
  resetText?: ReactNode;
  buttonText?: ReactNode;
  placement?: PopoverProps['placement'];
  buttonProps?: ButtonProps;
}

export function ColumnSettingsPopover(props: ColumnSettingsPopoverProps) {
  const { value = [], options = [], onChange, onReset, placement = 'bottomRight' } = props;
  const { t } = useTranslation('common');
  // Read apart from the props above, because these defaults need `t`. `title` has to come before
  // `buttonText`, which falls back to it: a given title thus names the button too.
  const { title = t('table.columnSettings'), resetText = t('searchPanel.chongzhi'), buttonText = title } = props;
  const panel = (
    <div className="yqt-column-settings">
      <header>
        <strong>{title}</strong>
        <Button type="link" size="small" onClick={onReset}>
          {resetText}
        </Button>
      </header>
      <Checkbox.Group value={value} options={options} onChange={onChange} />
    </div>
  );
  // `buttonProps` come last on the button, so they can replace its type and icon.
  return (
    <ChoicePanel content={() => panel} placement={placement}>
      <Button type="text" icon={<LayoutOutlined />} {...props.buttonProps}>
        {buttonText}
      </Button>
    </ChoicePanel>
  );
}
