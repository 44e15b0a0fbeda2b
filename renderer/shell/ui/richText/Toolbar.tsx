import {
  AlignCenterOutlined,
  AlignLeftOutlined,
  AlignRightOutlined,
  BgColorsOutlined,
  BoldOutlined,
  ClearOutlined,
  FontColorsOutlined,
  ItalicOutlined,
  LinkOutlined,
  OrderedListOutlined,
  PictureOutlined,
  RedoOutlined,
  StrikethroughOutlined,
  TableOutlined,
  UnderlineOutlined,
  UndoOutlined,
  UnorderedListOutlined,
} from '@ant-design/icons';
import { Button, ColorPicker, Dropdown, Input, Popover, Select, Space } from 'antd';
import { redo, undo } from 'prosemirror-history';
import type { Command, EditorState } from 'prosemirror-state';
import * as tables from 'prosemirror-tables';
import { type ReactNode, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  blockStyleOf,
  clearFormat,
  hasMark,
  headingOf,
  insertTable,
  isInside,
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
import { schema } from './schema';

interface ToolbarProps {
  state: EditorState;
  run(command: Command): void;
  onPictures(files: File[]): void;
}

const SIZES = ['12px', '14px', '16px', '18px', '20px', '24px', '32px'];
const ALIGNMENTS = { left: AlignLeftOutlined, center: AlignCenterOutlined, right: AlignRightOutlined };
const MARKS = {
  strong: BoldOutlined,
  em: ItalicOutlined,
  underline: UnderlineOutlined,
  strike: StrikethroughOutlined,
};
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
  const picker = useRef<HTMLInputElement>(null);
  const { bullet_list, ordered_list, blockquote, table } = schema.nodes;

  const tool = (name: string, icon: ReactNode, command: Command, isOn = false) => (
    <Button
      key={name}
      type="text"
      size="small"
      icon={icon}
      title={t(name)}
      aria-label={t(name)}
      aria-pressed={isOn}
      className={isOn ? 'yqt-rich-text-on' : undefined}
      disabled={!command(state)}
      // The selection stays in the text.
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => run(command)}
    />
  );
  const colour = (name: string, property: string, icon: ReactNode) => (
    <ColorPicker
      value={styleOf(state, property) || null}
      allowClear
      onChangeComplete={(value) => run(setStyle(property, value.cleared ? '' : value.toHexString()))}
      onClear={() => run(setStyle(property, ''))}
    >
      <Button type="text" size="small" icon={icon} title={t(name)} aria-label={t(name)} />
    </ColorPicker>
  );
  return (
    <div className="yqt-rich-text-tools" role="toolbar" aria-label={t('toolbar')}>
      {tool('undo', <UndoOutlined />, undo)}
      {tool('redo', <RedoOutlined />, redo)}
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
      {Object.entries(MARKS).map(([name, Icon]) =>
        tool(name, <Icon />, toggle(name as keyof typeof MARKS), hasMark(state, schema.marks[name]!)),
      )}
      {colour('colour', 'color', <FontColorsOutlined />)}
      {colour('background', 'background-color', <BgColorsOutlined />)}
      {Object.entries(ALIGNMENTS).map(([side, Icon]) =>
        tool(side, <Icon />, setBlockStyle('text-align', side), blockStyleOf(state, 'text-align') === side),
      )}
      {tool('bullets', <UnorderedListOutlined />, toggleList(bullet_list!), isInside(state, bullet_list!))}
      {tool('numbers', <OrderedListOutlined />, toggleList(ordered_list!), isInside(state, ordered_list!))}
      {tool('quote', <b>”</b>, toggleQuote, isInside(state, blockquote!))}
      <LinkTool key={String(linkAt(state)?.href)} state={state} run={run} />
      <Button
        type="text"
        size="small"
        icon={<PictureOutlined />}
        title={t('picture')}
        aria-label={t('picture')}
        onClick={() => picker.current?.click()}
      />
      <input
        ref={picker}
        type="file"
        accept="image/*"
        multiple
        style={{ display: 'none' }}
        onChange={({ target }) => {
          onPictures([...(target.files ?? [])]);
          target.value = '';
        }}
      />
      {isInside(state, table!) ? (
        <Dropdown
          trigger={['click']}
          menu={{
            items: Object.entries(TABLE_COMMANDS).map(([key, command]) => ({
              key,
              label: t(key),
              disabled: !command(state),
            })),
            onClick: ({ key }) => run(TABLE_COMMANDS[key as keyof typeof TABLE_COMMANDS]),
          }}
        >
          <Button type="text" size="small" icon={<TableOutlined />} title={t('table')} aria-label={t('table')} />
        </Dropdown>
      ) : (
        tool('insertTable', <TableOutlined />, insertTable(3, 3))
      )}
      {tool('clear', <ClearOutlined />, clearFormat)}
    </div>
  );
}

function LinkTool({ state, run }: Pick<ToolbarProps, 'state' | 'run'>) {
  const { t } = useTranslation('components/richText');
  const current = String(linkAt(state)?.href ?? '');
  const [address, setAddress] = useState(current);
  const [isOpen, setOpen] = useState(false);
  const set = (href: string) => {
    setOpen(false);
    run(setLink(href && !/^([a-z]+:|\/)/i.test(href) ? `https://${href}` : href));
  };
  return (
    <Popover
      trigger="click"
      open={isOpen}
      onOpenChange={setOpen}
      destroyOnHidden
      content={
        <Space.Compact>
          <Input
            autoFocus
            value={address}
            placeholder="https://"
            aria-label={t('address')}
            onChange={({ target }) => setAddress(target.value)}
            onPressEnter={(event) => {
              event.preventDefault(); // the form around the editor isn't sent
              set(address.trim());
            }}
          />
          <Button type="primary" onClick={() => set(address.trim())}>
            {t('apply')}
          </Button>
          {current && <Button onClick={() => set('')}>{t('unlink')}</Button>}
        </Space.Compact>
      }
    >
      <Button
        type="text"
        size="small"
        icon={<LinkOutlined />}
        title={t('link')}
        aria-label={t('link')}
        className={current ? 'yqt-rich-text-on' : undefined}
      />
    </Popover>
  );
}
