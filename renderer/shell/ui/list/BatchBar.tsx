import { Button } from 'antd';
import type { Key, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useSingleRun } from '../hooks/useSingleRun';
import { FloatingBatchBar } from './FloatingBatchBar';

/** What a batch action gets. After it has worked, it calls `clearSelection` and `refresh`. */
export interface BatchActionContext<Row extends object> {
  selectedRowKeys: Key[];
  selectedRows: Row[];
  clearSelection(): void;
  refresh(): Promise<void>;
}

export interface BatchAction<Row extends object> {
  key: string;
  label: ReactNode;
  icon?: ReactNode;
  danger?: boolean;
  /** A feature code: without it the user doesn't see the action. */
  permission?: string;
  hidden?(selectedRows: Row[]): boolean;
  disabled?: boolean | ((selectedRows: Row[]) => boolean);
  /** The button is busy until what it returns has settled; whoever fails tells the user why. */
  onClick(context: BatchActionContext<Row>): unknown;
}

interface BatchBarProps<Row extends object> {
  actions: BatchAction<Row>[];
  context: BatchActionContext<Row>;
}

/** What can be done with the selected rows, while there are any. */
export function BatchBar<Row extends object>({ actions, context }: BatchBarProps<Row>) {
  const { t } = useTranslation('common');
  const { selectedRows, clearSelection } = context;
  return (
    <FloatingBatchBar visible={selectedRows.length > 0}>
      <span>{t('yixuanzetiao', { total: selectedRows.length })}</span>
      {actions
        .filter((action) => !action.hidden?.(selectedRows))
        .map((action) => (
          <BatchButton key={action.key} action={action} context={context} />
        ))}
      <Button type="text" onClick={clearSelection}>
        {t('quxiaoxuanze')}
      </Button>
    </FloatingBatchBar>
  );
}
BatchBar.isFloatingBatchBar = true;

interface BatchButtonProps<Row extends object> {
  action: BatchAction<Row>;
  context: BatchActionContext<Row>;
}

function BatchButton<Row extends object>({ action, context }: BatchButtonProps<Row>) {
  const { label, icon, danger, disabled, onClick } = action;
  const [busy, run] = useSingleRun(async () => {
    try {
      await onClick(context);
    } catch {
      // the selection stays, so that the user can try again
    }
  });
  return (
    <Button
      type="text"
      icon={icon}
      danger={danger}
      loading={busy}
      disabled={typeof disabled === 'function' ? disabled(context.selectedRows) : disabled}
      onClick={() => void run()}
    >
      {label}
    </Button>
  );
}
