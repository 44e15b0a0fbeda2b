import type { ButtonProps } from 'antd';
import type { ReactNode } from 'react';
import type { DetailPopoverProps } from './DetailPopover';

type DetailContent = Omit<DetailPopoverProps, 'open' | 'onOpenChange' | 'children'>;

/** What a user can do with one row. */
export interface TableAction<Row extends object = Record<string, unknown>> {
  key: string;
  label?: ReactNode;
  icon?: ReactNode;
  /** The button is busy until what it returns has settled; whoever fails tells the user why. */
  onClick?(record: Row): unknown;
  disabled?: boolean | ((record: Row) => boolean);
  hidden?(record: Row): boolean;
  danger?: boolean;
  type?: ButtonProps['type'];
  /** Always a button in the row, never in the "more" menu. */
  forceDirect?: boolean;
  /** Opens a small panel with the record's details. */
  detailPopover?: DetailContent | ((record: Row) => DetailContent);
  render?(record: Row, index: number): ReactNode;
  /** A feature code: without it the user doesn't see the action. */
  permission?: string;
}

type Placed = Pick<TableAction<never>, 'forceDirect' | 'detailPopover' | 'render'>;

/** Which actions are buttons in the row, and which go into the "more" menu. */
export function partitionActions<Action extends Placed>(actions: readonly Action[], maxDirectActions = 2) {
  const directActions: Action[] = [];
  const overflowActions: Action[] = [];
  for (const action of actions) {
    const staysInRow = action.forceDirect === true || !!action.detailPopover || typeof action.render === 'function';
    const isDirect = staysInRow || directActions.length < maxDirectActions;
    (isDirect ? directActions : overflowActions).push(action);
  }
  return { directActions, overflowActions };
}
