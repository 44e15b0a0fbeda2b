/*
 * Draws the actions of a table row, some as buttons and the others in a menu. Hidden ones are
 * dropped first, then `partitionActions` splits the rest. Buttons and menu entries start their
 * work through the same `start` and look at the same set of running keys, so a run shows wherever
 * its action stands. Actions with details get a popover around their button.
 */
import { EllipsisOutlined, LoadingOutlined } from '@ant-design/icons';
import type { MenuProps } from 'antd';
import { memo, type ReactElement, useState } from 'react';
import { useSingleRuns } from '../hooks/useSingleRun';
import { MoreMenu } from '../menu/MoreMenu';
import { DetailPopover } from './DetailPopover';
import { partitionActions, type TableAction } from './TableAction';

interface ActionCellProps<Row extends object> {
  actions: TableAction<Row>[];
  record: Row;
  /**
   * Only passed on to an action's own `render`.
   */
  index: number;
  /** Names the button of the menu. */
  moreLabel: string;
}

/**
 * The actions of one row: the first as buttons, the rest in a menu. Those hidden for the row take no place. Plain buttons,
 * because a list draws many of them while it scrolls.
 */
export const ActionCell = memo(function ActionCell<Row extends object>(props: ActionCellProps<Row>) {
  // `memo` compares the props shallowly, so a list of actions built anew on each render of the
  // table redraws every cell. In turn, `hidden` and `disabled` are asked again only when the cell
  // is drawn.
  const { actions, record, index, moreLabel } = props;
  // Filtering comes before the split; otherwise a hidden action could use up the place of a
  // visible button.
  const { directActions, overflowActions } = partitionActions(actions.filter((action) => !action.hidden?.(record)));
  const [running, run] = useSingleRuns();
  // Runs are told apart by `action.key`, so keys must be unique within a row. Nobody awaits a
  // click, so a failure is caught here and goes to the console instead of becoming an unhandled
  // rejection.
  const start = (action: TableAction<Row>) => {
    run(action.key, () => action.onClick?.(record)).catch(console.error);
  };
  return (
    <div className="yqt-actions">
      {directActions.map((action) =>
        action.render ? (
          <span key={action.key}>{action.render(record, index)}</span>
        ) : (
          <DirectAction
            key={action.key}
            action={action}
            record={record}
            isBusy={running.has(action.key)}
            onClick={() => start(action)}
          />
        ),
      )}
      {overflowActions.length > 0 && (
        <MoreMenu
          label={moreLabel}
          icon={overflowActions.some(({ key }) => running.has(key)) ? <LoadingOutlined /> : <EllipsisOutlined />}
          className="yqt-action yqt-action-more"
          items={() => menuOf(overflowActions, record, running, start)}
        />
      )}
    </div>
  );
}) as <Row extends object>(props: ActionCellProps<Row>) => ReactElement;

function isDisabled<Row extends object>({ disabled }: TableAction<Row>, record: Row): boolean {
  // A function is asked about this record; a missing value means enabled.
  return typeof disabled === 'function' ? disabled(record) : Boolean(disabled);
}

interface DirectActionProps<Row extends object> {
  action: TableAction<Row>;
  record: Row;
  isBusy: boolean;
  onClick(): void;
}

function DirectAction<Row extends object>({ action, record, isBusy, onClick }: DirectActionProps<Row>) {
  // `danger` wins over `type` in the styling, and without either the button looks like a link.
  // While the action runs, a spinner takes the place of its icon.
  const { label, icon, danger, type = 'link', detailPopover } = action;
  const button = (
    <button
      type="button"
      className="yqt-action"
      data-type={danger ? 'danger' : type}
      disabled={isDisabled(action, record)}
      aria-busy={isBusy || undefined}
      onClick={onClick}
    >
      {isBusy ? <LoadingOutlined /> : icon}
      {label}
    </button>
  );
  if (!detailPopover) return button;
  // Details given as a function are made for this record whenever the button is drawn, not first
  // when the popover opens.
  const content = typeof detailPopover === 'function' ? detailPopover(record) : detailPopover;
  return <DetailAction content={content}>{button}</DetailAction>;
}

interface DetailActionProps {
  content: object;
  children: ReactElement;
}

/**
 * A component of its own, so that only actions with details carry the open state. `open` and
 * `onOpenChange` come after the spread and win over members of the same name in `content`.
 */
function DetailAction({ content, children }: DetailActionProps) {
  const [open, setOpen] = useState(false);
  return (
    <DetailPopover {...content} open={open} onOpenChange={setOpen}>
      {children}
    </DetailPopover>
  );
}

/** Those that the row has no room for. */
function menuOf<Row extends object>(
  actions: TableAction<Row>[],
  record: Row,
  running: ReadonlySet<string>,
  start: (action: TableAction<Row>) => void,
): MenuProps['items'] {
  // Called through a function that `MoreMenu` gets, so the entries are made when it asks for them.
  // An entry is also disabled while its action runs.
  return actions.map((action) => ({
    key: action.key,
    label: action.label,
    icon: action.icon,
    danger: action.danger,
    disabled: isDisabled(action, record) || running.has(action.key),
    onClick: () => start(action),
  }));
}
