import {
  AlignCenterOutlined,
  AlignLeftOutlined,
  AlignRightOutlined,
  BoldOutlined,
  FontColorsOutlined,
  ItalicOutlined,
  LinkOutlined,
  UnderlineOutlined,
} from '@ant-design/icons';
import { Button, ColorPicker, Divider, Input, InputNumber, Popover, Select, Tooltip } from 'antd';
import { type ReactNode, type RefObject, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isRecord, type PlainRecord, recordOf } from '../../../../../kernel/records';
import { fontFamilies } from '../../../../records/fontFamilies';
import type { Board } from '../Board';
import { placeTextTools, usePlace } from '../toolbar/place';

interface TextToolbarProps {
  board: Board;
  frame: RefObject<HTMLElement | null>;
  id: string;
  /** Lays settings over those of the text. Those with one `key` that follow each other are one step. */
  onChange(patch: PlainRecord, key: string): void;
  /** Back to writing. */
  onFocus(): void;
}

const SIZES = [12, 14, 16, 18, 20, 24, 28, 32, 36, 48, 60, 72, 96];
const ALIGNMENTS = [
  ['left', 'flex-start', <AlignLeftOutlined key="left" />],
  ['center', 'center', <AlignCenterOutlined key="center" />],
  ['right', 'flex-end', <AlignRightOutlined key="right" />],
] as const;

/** The look of a text, which is the same for all of it. */
export function TextToolbar({ board, frame, id, onChange, onFocus }: TextToolbarProps) {
  const { t } = useTranslation('pages/adHocDashboard');
  const place = usePlace(board, frame, placeTextTools);
  const { textStyle, layout, content } = board.canvas.getControl(id)!.chart.chartConfig;
  const style = recordOf(textStyle);
  const weight = String(style.fontWeight ?? '');
  const isBold = weight === 'bold' || Number(weight) >= 600;
  const lines = String(style.textDecoration ?? '');
  const size = Number.parseFloat(String(style.fontSize)) || undefined;
  const restyle = (patch: PlainRecord, key: string) => {
    onChange({ textStyle: patch }, key);
    onFocus();
  };
  if (!place) return null;
  const { left, top, width: maxWidth } = place;
  return (
    <div className="yqt-adhoc-texttools" role="toolbar" aria-label={t('textTools')} style={{ left, top, maxWidth }}>
      <Select
        size="small"
        aria-label={t('font')}
        placeholder={t('font')}
        popupMatchSelectWidth={200}
        value={style.fontFamily as string | undefined}
        options={fontFamilies().map(({ name, value }) => ({
          value,
          label: <span style={{ fontFamily: value }}>{name}</span>,
        }))}
        onChange={(fontFamily) => restyle({ fontFamily }, 'font')}
      />
      <Select
        size="small"
        aria-label={t('fontSize')}
        placeholder={t('fontSize')}
        value={size}
        options={[...new Set([...SIZES, ...(size ? [size] : [])])].sort((a, b) => a - b).map((value) => ({ value }))}
        onChange={(fontSize) => restyle({ fontSize: `${fontSize}px` }, 'size')}
      />
      <Divider orientation="vertical" />
      <ToolButton
        title={t('bold')}
        active={isBold}
        onClick={() => restyle({ fontWeight: isBold ? 'normal' : 'bold' }, 'bold')}
      >
        <BoldOutlined />
      </ToolButton>
      <ToolButton
        title={t('italic')}
        active={style.fontStyle === 'italic'}
        onClick={() => restyle({ fontStyle: style.fontStyle === 'italic' ? 'normal' : 'italic' }, 'italic')}
      >
        <ItalicOutlined />
      </ToolButton>
      <ToolButton
        title={t('underline')}
        active={lines.includes('underline')}
        onClick={() => restyle({ textDecoration: lines.includes('underline') ? 'none' : 'underline' }, 'underline')}
      >
        <UnderlineOutlined />
      </ToolButton>
      <ColorTool
        title={t('colour')}
        icon={<FontColorsOutlined />}
        value={style.color}
        fallback="#1f2430"
        onChange={(color) => onChange({ textStyle: { color } }, 'colour')}
      />
      <Tooltip title={t('letterSpacing')}>
        <InputNumber
          size="small"
          min={-5}
          max={50}
          aria-label={t('letterSpacing')}
          value={Number.parseFloat(String(style.letterSpacing)) || 0}
          onChange={(spacing) => onChange({ textStyle: { letterSpacing: `${spacing ?? 0}px` } }, 'spacing')}
        />
      </Tooltip>
      <Divider orientation="vertical" />
      {ALIGNMENTS.map(([textAlign, justifyContent, icon]) => (
        <ToolButton
          key={textAlign}
          title={t(`align.${textAlign}`)}
          active={(recordOf(layout).justifyContent ?? 'center') === justifyContent}
          onClick={() => {
            onChange({ layout: { justifyContent }, textStyle: { textAlign } }, 'align');
            onFocus();
          }}
        >
          {icon}
        </ToolButton>
      ))}
      <Divider orientation="vertical" />
      <LinkTool
        link={String(recordOf(content).link ?? '')}
        onChange={(link) => onChange({ content: { link } }, 'link')}
      />
    </div>
  );
}

interface ToolButtonProps {
  title: string;
  active?: boolean;
  disabled?: boolean;
  onClick(): void;
  children: ReactNode;
}

/** A press on it leaves the focus in the text. */
function ToolButton({ title, active = false, disabled = false, onClick, children }: ToolButtonProps) {
  return (
    <Tooltip title={title} placement="top">
      <Button
        type="text"
        size="small"
        aria-label={title}
        aria-pressed={active}
        disabled={disabled}
        className={active ? 'is-on' : undefined}
        onMouseDown={(event) => event.preventDefault()}
        onClick={onClick}
      >
        {children}
      </Button>
    </Tooltip>
  );
}

interface ColorToolProps {
  title: string;
  icon: ReactNode;
  value: unknown;
  /** For a text that follows the theme. */
  fallback: string;
  onChange(colour: string): void;
}

const colourOf = (value: unknown, fallback: string): string => {
  const own = isRecord(value) ? (value.color ?? value.light) : value;
  return typeof own === 'string' && CSS.supports('color', own) && !own.includes('var(') ? own : fallback;
};

const ColorTool = ({ title, icon, value, fallback, onChange }: ColorToolProps) => (
  <ColorPicker value={colourOf(value, fallback)} onChange={(colour) => onChange(colour.toHexString())}>
    <span>
      <ToolButton title={title} onClick={() => {}}>
        <span style={{ color: colourOf(value, fallback) }}>{icon}</span>
      </ToolButton>
    </span>
  </ColorPicker>
);

function LinkTool({ link, onChange }: { link: string; onChange(link: string): void }) {
  const { t } = useTranslation(['pages/adHocDashboard', 'common']);
  const [isOpen, setOpen] = useState(false);
  const [address, setAddress] = useState(link);
  const confirm = (next: string) => {
    onChange(next.trim());
    setOpen(false);
  };
  const form = (
    <div className="yqt-adhoc-texttools-link">
      <Input
        autoFocus
        aria-label={t('link')}
        placeholder="https://"
        value={address}
        onChange={({ target }) => setAddress(target.value)}
        onPressEnter={() => confirm(address)}
      />
      <div>
        <Button size="small" disabled={!link} onClick={() => confirm('')}>
          {t('removeLink')}
        </Button>
        <Button size="small" type="primary" onClick={() => confirm(address)}>
          {t('common:queding')}
        </Button>
      </div>
    </div>
  );
  return (
    <Popover
      open={isOpen}
      trigger="click"
      content={form}
      onOpenChange={(open) => {
        setOpen(open);
        setAddress(link);
      }}
    >
      <span>
        <ToolButton title={t('link')} active={link !== ''} onClick={() => {}}>
          <LinkOutlined />
        </ToolButton>
      </span>
    </Popover>
  );
}
