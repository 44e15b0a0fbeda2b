/*
 * Asks for the picture that is kept on a single cell and writes the answer back as
 * `waterMaskImageConfig`. The stored picture is laid over `usual` to give the dialog a complete
 * starting value, and `rows` describes its fields. The offsets belong to a floating picture only:
 * the rows hide them for one inside the cell, and the write sets them to zero. An empty `url`
 * takes the picture off the cell.
 */
import type { PictureWatermark } from '../../../contracts/sheet';
import { h } from '../../../widgets/base/h';
import { LmSlider } from '../../../widgets/slider/LmSlider';
import { scaleTypeDict } from '../../grid/designer/choices';
import type { DesignHost, OwnControl, Row } from '../contracts';
import { editSettings } from '../editSettings';
import { setCells } from '../engine/commands';

type Picture = Required<PictureWatermark>;

const IN_CELL = 1;
const FLOATING = 2;
const LAYERS = [
  { name: '嵌入单元格', value: IN_CELL },
  { name: '浮于单元格上方', value: FLOATING },
];

/**
 * The output element repeats the slider's value as text, so both are updated in the same handler
 * before the change is passed on.
 */
function opacity(stored: unknown, change: (value: unknown) => void): OwnControl {
  const el = h('div', 'lm-report-opacity').el;
  const output = h('output').innerText(`${stored}%`);
  const slider = new LmSlider(el, {
    min: 1,
    max: 100,
    value: Number(stored),
    onChange: (value) => {
      output.innerText(`${value}%`);
      change(value);
    },
  });
  el.append(output.el);
  return { el, destroy: () => slider.destroy() };
}

/**
 * The conversion lets a layer that is stored as the text `2` count as floating too.
 */
const isFloating = ({ layer }: Picture) => Number(layer) === FLOATING;

const rows: readonly Row<Picture>[] = [
  { key: 'cell', label: '所在单元格', control: { kind: 'own', create: (cell) => h('output').innerText(String(cell)) } },
  { key: 'url', label: '图片', control: { kind: 'picture' } },
  { key: 'w', label: '宽度', control: { kind: 'number', min: 1, unit: 'px' } },
  { key: 'h', label: '高度', control: { kind: 'number', min: 1, unit: 'px' } },
  { key: 'display', label: '显示方式', control: { kind: 'select', options: () => scaleTypeDict } },
  {
    key: 'layer',
    label: '位置',
    control: { kind: 'radio', options: () => LAYERS },
    also: (picture) => (isFloating(picture) ? {} : { x: 0, y: 0 }),
  },
  { key: 'x', label: '水平偏移', control: { kind: 'number', unit: 'px' }, shown: isFloating },
  { key: 'y', label: '垂直偏移', control: { kind: 'number', unit: 'px' }, shown: isFloating },
  { key: 'angle', label: '顺时针旋转', control: { kind: 'number', min: -360, max: 360, unit: '°' } },
  { key: 'opacity', label: '不透明度', control: { kind: 'own', create: opacity } },
];

const usual = { url: '', w: 100, h: 100, x: 0, y: 0, angle: 0, display: 1, layer: IN_CELL };

/** Asks for the picture over the first selected cell. */
export function openPicture(host: DesignHost): void {
  const selected = host.selected();
  if (!selected) return;
  const { cell, name, range } = selected;
  const { sri, sci } = range;
  const known = cell?.waterMaskImageConfig;
  // A missing opacity gives NaN and falls back to 100; so does a stored 0, which lies below the
  // slider's range of 1 to 100.
  const value: Picture = { ...usual, ...known, opacity: Number(known?.opacity) || 100, cell: name };
  void editSettings(host, { title: `插入图片【${name}】`, rows }, value, (data, _, picture) => {
    // Without one there is nothing to insert.
    if (!picture.url && !known) return;
    const placed = {
      ...picture,
      w: picture.w || usual.w,
      h: picture.h || usual.h,
      ...(!isFloating(picture) && { x: 0, y: 0 }),
    };
    // The range ends where it begins: with B2:D5 selected, only B2 is written.
    setCells(data, { sri, sci, eri: sri, eci: sci }, { waterMaskImageConfig: picture.url ? placed : undefined });
  });
}
