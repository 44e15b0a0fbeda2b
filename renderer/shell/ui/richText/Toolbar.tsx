/*
 * Draws the row of tools above the rich text and ties each to a ProseMirror command. What the
 * tools show, such as being on, being disabled or a chosen value, is worked out from the given
 * state on each draw. A change leaves through run and comes back as a new state, so the toolbar
 * keeps none of its own. Inside a table the table button opens a menu of row, column and cell
 * commands; elsewhere it inserts a table of 3 by 3.
 */
import {
  AlignCenterOutlined,
  AlignLeftOutlined,
  AlignRightOutlined,
  BgColorsOutlined,
  BoldOutlined,
  ClearOutlined,
  FontColorsOutlined,
  ItalicOutlined,
  OrderedListOutlined,
  PictureOutlined,
  StrikethroughOutlined,
  TableOutlined,
  UnderlineOutlined,
  UnorderedListOutlined,
} from '@ant-design/icons';
import { Button, Select } from 'antd';
import { redo, undo } from 'prosemirror-history';
import type { Command, EditorState } from 'prosemirror-state';
import * as tables from 'prosemirror-tables';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { entriesOf } from '../../../kernel/records';
import type { TextKey } from '../../../locales/texts';
import { RedoSign, UndoSign } from '../icons/signs';
import { ChoiceMenu } from '../menu/ChoiceMenu';
import {
  around,
  blockStyleOf,
  clearFormat,
  hasMark,
  headingOf,
  insertTable,
  linkAt,
  setBlockStyle,
  setHeading,
  setLink,
  setStyle,
  styleOf,
  toggle,
  toggleList,
  toggleQuote,
} from './commands';
import { ColourTool, FileTool, LinkTool, ToolButton } from './tools';

/**
 * Limits tools to names that have a text, so a missing label shows up in the type check.
 */
type Text = TextKey<'components/richText'>;

interface ToolbarProps {
  /**
   * Has to be the view's current state: with an older one, tools would look on or disabled for a
   * cursor that has since moved.
   */
  state: EditorState;
  run(command: Command): void;
  onPictures(files: File[]): void;
}

/**
 * These go into the style as they stand, so each needs its unit. A size in the text that isn't
 * listed still shows, since Select displays a value without an option as it is.
 */
const SIZES = ['12px', '14px', '16px', '18px', '20px', '24px', '32px'];
/**
 * Each key is both the text-align value and the name of the label.
 */
const ALIGNMENTS = { left: AlignLeftOutlined, center: AlignCenterOutlined, right: AlignRightOutlined };
/**
 * Each key names the mark to toggle as well as the label, so it can't be renamed on one side only.
 */
const MARKS = {
  strong: BoldOutlined,
  em: ItalicOutlined,
  underline: UnderlineOutlined,
  strike: StrikethroughOutlined,
};
/**
 * The keys serve as menu keys and as label names, and their order is the order in the menu.
 */
const TABLE_COMMANDS = {
  addRowBefore: tables.addRowBefore,
  addRowAfter: tables.addRowAfter,
  addColumnBefore: tables.addColumnBefore,
  addColumnAfter: tables.addColumnAfter,
  mergeCells: tables.mergeCells,
  splitCell: tables.splitCell,
  deleteRow: tables.deleteRow,
  deleteColumn: tables.deleteColumn,
  deleteTable: tables.deleteTable,
};

export function Toolbar({ state, run, onPictures }: ToolbarProps) {
  const { t } = useTranslation('components/richText');
  // Calling the command without dispatch is a trial that changes nothing; false means it doesn't
  // apply here. With an empty history undo(state) gives false, and its button is greyed out. Any
  // command passed in must therefore leave the document alone when it gets no dispatch.
  const tool = (name: Text, icon: ReactNode, command: Command, isOn = false) => (
    <ToolButton
      key={name}
      label={t(name)}
      icon={icon}
      isOn={isOn}
      disabled={!command(state)}
      onClick={() => run(command)}
    />
  );
  // The property is a CSS name, used both to read the present colour and to set the new one, so
  // the two can't drift apart.
  const colour = (name: Text, property: string, icon: ReactNode) => (
    <ColourTool
      label={t(name)}
      icon={icon}
      value={styleOf(state, property)}
      onChange={(value) => run(setStyle(property, value))}
    />
  );
  // Looks for an enclosing node of that name, so a paragraph within a list item still lights the
  // list's button.
  const isIn = (name: string) => around(state, name) !== undefined;
  return (
    <div className="yqt-rich-text-tools" role="toolbar" aria-label={t('toolbar')}>
      {tool('undo', <UndoSign />, undo)}
      {tool('redo', <RedoSign />, redo)}
      <Select
        size="small"
        variant="borderless"
        popupMatchSelectWidth={false}
        style={{ width: 'auto' }}
        aria-label={t('block')}
        value={headingOf(state)}
        options={[0, 1, 2, 3, 4].map((level) => ({ value: level, label: t(level ? 'heading' : 'text', { level }) }))}
        onChange={(level) => run(setHeading(level))}
      />
      <Select
        size="small"
        variant="borderless"
        popupMatchSelectWidth={false}
        style={{ width: 'auto' }}
        aria-label={t('size')}
        placeholder={t('size')}
        allowClear
        value={styleOf(state, 'font-size') || undefined}
        options={SIZES.map((value) => ({ value, label: value }))}
        onChange={(size?: string) => run(setStyle('font-size', size ?? ''))}
      />
      {entriesOf(MARKS).map(([name, Icon]) => tool(name, <Icon />, toggle(name), hasMark(state, name)))}
      {colour('colour', 'color', <FontColorsOutlined />)}
      {colour('background', 'background-color', <BgColorsOutlined />)}
      {entriesOf(ALIGNMENTS).map(([side, Icon]) =>
        tool(side, <Icon />, setBlockStyle('text-align', side), blockStyleOf(state, 'text-align') === side),
      )}
      {tool('bullets', <UnorderedListOutlined />, toggleList('bullet_list'), isIn('bullet_list'))}
      {tool('numbers', <OrderedListOutlined />, toggleList('ordered_list'), isIn('ordered_list'))}
      {tool('quote', <b>”</b>, toggleQuote, isIn('blockquote'))}
      <LinkTool address={String(linkAt(state)?.href ?? '')} onChange={(address) => run(setLink(address))} />
      <FileTool label={t('picture')} icon={<PictureOutlined />} accept="image/*" onFiles={onPictures} />
      {isIn('table') ? (
        <ChoiceMenu
          menu={{
            items: entriesOf(TABLE_COMMANDS).map(([key, command]) => ({
              key,
              label: t(key),
              disabled: !command(state),
            })),
            // The menu returns the key as a plain string. The cast holds because the items are
            // made from the same object.
            onClick: ({ key }) => run(TABLE_COMMANDS[key as keyof typeof TABLE_COMMANDS]),
          }}
        >
          <Button type="text" size="small" icon={<TableOutlined />} title={t('table')} aria-label={t('table')} />
        </ChoiceMenu>
      ) : (
        tool('insertTable', <TableOutlined />, insertTable(3, 3))
      )}
      {tool('clear', <ClearOutlined />, clearFormat)}
    </div>
  );
}
