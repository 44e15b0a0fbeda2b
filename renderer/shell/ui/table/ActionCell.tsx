import { EllipsisOutlined } from '@ant-design/icons';
import { Button, Dropdown } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { DetailPopover } from './DetailPopover';
import { partitionActions, type TableAction } from './TableAction';

interface ActionCellProps<Row extends object> {
  actions: TableAction<Row>[];
  record: Row;
  index: number;
}

/** The actions of one row: the first as buttons, the rest in a menu. Those hidden for the row take no place. */
export function ActionCell<Row extends object>({ actions, record, index }: ActionCellProps<Row>) {
  const { t } = useTranslation('common');
  const shown = actions.filter((action) => !action.hidden?.(record));
  const { directActions, overflowActions } = partitionActions(shown);
  const isDisabled = ({ disabled }: TableAction<Row>) =>
    typeof disabled === 'function' ? disabled(record) : Boolean(disabled);
  return (
    <div className="yqt-actions">
      {directActions.map((action) =>
        action.render ? (
          <span key={action.key}>{action.render(record, index)}</span>
        ) : (
          <DirectAction key={action.key} action={action} record={record} disabled={isDisabled(action)} />
        ),
      )}
      {overflowActions.length > 0 && (
        <Dropdown
          trigger={['click']}
          placement="bottomRight"
          menu={{
            items: overflowActions.map((action) => ({
              key: action.key,
              label: action.label,
              icon: action.icon,
              danger: action.danger,
              disabled: isDisabled(action),
              onClick: () => action.onClick?.(record),
            })),
          }}
        >
          <Button type="text" size="small" icon={<EllipsisOutlined />} aria-label={t('gengduo')} />
        </Dropdown>
      )}
    </div>
  );
}

interface DirectActionProps<Row extends object> {
  action: TableAction<Row>;
  record: Row;
  disabled: boolean;
}

function DirectAction<Row extends object>({ action, record, disabled }: DirectActionProps<Row>) {
  const [open, setOpen] = useState(false);
  const { label, icon, danger, type = 'link', detailPopover, onClick } = action;
  const button = (
    <Button type={type} size="small" {...{ icon, danger, disabled }} onClick={() => onClick?.(record)}>
      {label}
    </Button>
  );
  if (!detailPopover) return button;
  const content = typeof detailPopover === 'function' ? detailPopover(record) : detailPopover;
  return (
    <DetailPopover {...content} open={open} onOpenChange={setOpen}>
      {button}
    </DetailPopover>
  );
}
