/*
 * Draws the toolbar for the look of the text being written. It keeps no state of its own: what the
 * tools show is read from the widget's settings at each render, and a change goes to the parent as
 * a small patch with a key that names the kind of change. Most tools then give the focus back to
 * the text, so that writing can go on where the caret was.
 */
import {
  AlignCenterOutlined,
  AlignLeftOutlined,
  AlignRightOutlined,
  BoldOutlined,
  FontColorsOutlined,
  ItalicOutlined,
  UnderlineOutlined,
} from '@ant-design/icons';
import { Divider, Select, Tooltip } from 'antd';
import type { RefObject } from 'react';
import { useTranslation } from 'react-i18next';
import { isRecord, type PlainRecord, recordOf } from '../../../../../kernel/records';
import { NumberInput } from '../../../../../shell/ui/form/NumberInput';
import { ColourTool, LinkTool, ToolButton } from '../../../../../shell/ui/richText/tools';
import { fontFamilies } from '../../../../records/fontFamilies';
import type { Board } from '../Board';
import { placeTextTools, usePlace } from '../toolbar/place';

/**
 * The id must belong to a control that is on the canvas now, since its settings are read without a
 * check.
 */
interface TextToolbarProps {
  board: Board;
  frame: RefObject<HTMLElement | null>;
  id: string;
  /** Lays settings over those of the text. Those with one `key` that follow each other are one step. */
  onChange(patch: PlainRecord, key: string): void;
  /** Back to writing. */
  onFocus(): void;
}

/**
 * A size that is not listed is added to the choices in its order, so a text of 22px shows 22
 * between 20 and 24.
 */
const SIZES = [12, 14, 16, 18, 20, 24, 28, 32, 36, 48, 60, 72, 96];
/**
 * Each entry pairs the alignment of lines within the text with the place of the text in its
 * widget, and both are set together.
 */
const ALIGNMENTS = [
  ['left', 'flex-start', <AlignLeftOutlined key="left" />],
  ['center', 'center', <AlignCenterOutlined key="center" />],
  ['right', 'flex-end', <AlignRightOutlined key="right" />],
] as const;

/** Nothing for a text that follows the theme. */
function colourOf(value: unknown): string {
  // A record gives its plain colour first, then the one for light themes; anything else is taken
  // as the colour itself.
  const own = isRecord(value) ? (value.color ?? value.light) : value;
  // CSS.supports accepts any value with var(), because it is resolved only later, so those are
  // ruled out apart. "#ff0000" comes back as it is, "var(--text)" gives nothing.
  return typeof own === 'string' && CSS.supports('color', own) && !own.includes('var(') ? own : '';
}

/** The look of a text, which is the same for all of it. */
export function TextToolbar({ board, frame, id, onChange, onFocus }: TextToolbarProps) {
  const { t } = useTranslation('pages/adHocDashboard');
  const place = usePlace(board, frame, placeTextTools);
  const { textStyle, layout, content } = board.canvas.getControl(id)!.chart.chartConfig;
  const style = recordOf(textStyle);
  const weight = String(style.fontWeight ?? '');
  // Weights come as words or numbers: "bold" and "700" count as bold, "500" doesn't, and "normal"
  // becomes NaN, which fails the comparison.
  const isBold = weight === 'bold' || Number(weight) >= 600;
  // The value may hold several words, so the tool looks for "underline" within it rather than for
  // an equal string.
  const lines = String(style.textDecoration ?? '');
  // "20px" gives 20. A missing size parses to NaN and becomes undefined, so the list shows its
  // placeholder.
  const size = Number.parseFloat(String(style.fontSize)) || undefined;
  const colour = colourOf(style.color);
  // For tools that are done with one choice. The letter spacing calls onChange directly instead,
  // since giving the focus away after each digit would break off the typing in its field.
  const restyle = (patch: PlainRecord, key: string) => {
    onChange({ textStyle: patch }, key);
    onFocus();
  };
  // Until there is a place to stand, nothing is drawn.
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
        label={t('bold')}
        icon={<BoldOutlined />}
        isOn={isBold}
        onClick={() => restyle({ fontWeight: isBold ? 'normal' : 'bold' }, 'bold')}
      />
      <ToolButton
        label={t('italic')}
        icon={<ItalicOutlined />}
        isOn={style.fontStyle === 'italic'}
        onClick={() => restyle({ fontStyle: style.fontStyle === 'italic' ? 'normal' : 'italic' }, 'italic')}
      />
      <ToolButton
        label={t('underline')}
        icon={<UnderlineOutlined />}
        isOn={lines.includes('underline')}
        onClick={() => restyle({ textDecoration: lines.includes('underline') ? 'none' : 'underline' }, 'underline')}
      />
      <ColourTool
        label={t('colour')}
        icon={<FontColorsOutlined style={{ borderBottom: `2px solid ${colour || 'currentColor'}` }} />}
        value={colour}
        onChange={(color) => restyle({ color }, 'colour')}
      />
      <Tooltip title={t('letterSpacing')}>
        <NumberInput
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
          label={t(`align.${textAlign}`)}
          icon={icon}
          isOn={(recordOf(layout).justifyContent ?? 'center') === justifyContent}
          onClick={() => {
            // One patch for both settings keeps them in a single step. The button's state is read
            // from justifyContent alone, where a missing value counts as centred.
            onChange({ layout: { justifyContent }, textStyle: { textAlign } }, 'align');
            onFocus();
          }}
        />
      ))}
      <Divider orientation="vertical" />
      <LinkTool
        address={String(recordOf(content).link ?? '')}
        onChange={(link) => {
          onChange({ content: { link } }, 'link');
          onFocus();
        }}
      />
    </div>
  );
}
