/*
 * Shows the table tools as a row of buttons and tells which of them can be used. The two halves
 * meet in a string: tableToolsFor tries each command on the state without a dispatch, which
 * changes nothing, and joins the names of those that would work with spaces. TableBar splits that
 * string again to disable the others. Being a string, the result compares by value, so an
 * unchanged set of tools is equal to the last one.
 */
import {
  DeleteColumnOutlined,
  DeleteOutlined,
  DeleteRowOutlined,
  InsertRowAboveOutlined,
  InsertRowBelowOutlined,
  InsertRowLeftOutlined,
  InsertRowRightOutlined,
  MergeCellsOutlined,
  SplitCellsOutlined,
} from '@ant-design/icons';
import type { Command, EditorState } from 'prosemirror-state';
import * as tables from 'prosemirror-tables';
import type { ComponentType } from 'react';
import { useTranslation } from 'react-i18next';
import { entriesOf } from '../../../../kernel/records';
import type { TextKey } from '../../../../locales/texts';
import { ToolButton } from '../../../../shell/ui/richText/tools';

type Tool = TextKey<'components/richText'>;

/**
 * The order here is the order of the buttons. Each key is the button's text key and also its name
 * in the joined string, so it must not contain a space.
 */
const TOOLS = {
  addRowBefore: [tables.addRowBefore, InsertRowAboveOutlined],
  addRowAfter: [tables.addRowAfter, InsertRowBelowOutlined],
  addColumnBefore: [tables.addColumnBefore, InsertRowLeftOutlined],
  addColumnAfter: [tables.addColumnAfter, InsertRowRightOutlined],
  mergeCells: [tables.mergeCells, MergeCellsOutlined],
  splitCell: [tables.splitCell, SplitCellsOutlined],
  deleteRow: [tables.deleteRow, DeleteRowOutlined],
  deleteColumn: [tables.deleteColumn, DeleteColumnOutlined],
  deleteTable: [tables.deleteTable, DeleteOutlined],
} satisfies Partial<Record<Tool, [command: Command, icon: ComponentType]>>;

/** What can be done with the cells now, by the names of the tools. */
export const tableToolsFor = (state: EditorState): string =>
  tables.isInTable(state)
    ? entriesOf(TOOLS)
        .filter(([, [command]]) => command(state))
        .map(([name]) => name)
        .join(' ')
    : '';

interface TableBarProps {
  /** Those that can be used. */
  tools: string;
  run(command: Command): void;
}

/** Stays in view below the text, wherever the table stands. */
export function TableBar({ tools, run }: TableBarProps) {
  const { t } = useTranslation('components/richText');
  // Outside a table the string is empty and splits into one empty name, which matches no tool, so
  // all buttons are disabled.
  const usable = tools.split(' ');
  return (
    <div className="yqt-document-table-tools">
      <div className="yqt-document-floating" role="toolbar" aria-label={t('table')}>
        {entriesOf(TOOLS).map(([name, [command, Icon]]) => (
          <ToolButton
            key={name}
            label={t(name)}
            icon={<Icon />}
            disabled={!usable.includes(name)}
            onClick={() => run(command)}
          />
        ))}
      </div>
    </div>
  );
}
