/*
 * Turns the stored print options of a sheet into flat values that a form can edit, and back again.
 * paperSettings works out size and margins from a record, paperRows describes the form and how one
 * answer alters others, and printOptions writes back those groups of settings in which a key
 * changed. refusePaper sends the values of the form through the same printOptions, so the check
 * measures the record that would be stored. openPaper joins these steps for the sheet in front.
 * Sizes are in the chosen unit, while margins are in centimetres throughout the form.
 */
import type { PrintLength, PrintOptions } from '../../../../contracts/sheet';
import type { Id } from '../../../../contracts/widget';
import { marginToPx, PAPER_SIZES, PrintUnit, switchPrintUnitToPx } from '../../../../kernel/paper';
import { displayText } from '../../../../widgets/base/texts';
import { present } from '../../../engine/read/styles';
import { defaultPrintOptions, getPaperWH } from '../../../output/pages/settings';
import type { DesignHost, Row } from '../../contracts';
import { editSettings } from '../../editSettings';
import { type RepeatedLines, repeatRows, soundRows } from '../../printing/repeatRows';

/** The paper of a sheet, in the form in which a dialog asks for it. */
export interface PaperSettings extends RepeatedLines, Record<Side, number> {
  /**
   * A key of PAPER_SIZES, where 6 stands for a size of one's own.
   */
  type: number;
  unit: Id;
  width: number;
  height: number;
  direction: number;
  /**
   * A key of MARGINS, or 7 for margins of one's own.
   */
  paddingType: number;
  autoFill: boolean;
  imgUrl?: string;
}

const SIDES = ['top', 'bottom', 'left', 'right'] as const;
type Side = (typeof SIDES)[number];
type Margins = Record<Side, number>;

const OWN_SIZE = 6;
/**
 * It must not be a key of MARGINS: the lookup then finds nothing, and the four lengths stay as
 * they are.
 */
const OWN_MARGINS = 7;
/**
 * CSS has 96 pixels to an inch, so this is about 37.8.
 */
const PIXELS_PER_CM = 96 / 2.54;

/**
 * Defaults chain from left to right: margins(1) is 1 on all sides, margins(1.9, 1.5) has 1.5 left
 * and right, and margins(1, 1, 2.5) widens the left side alone.
 */
const margins = (top: number, side = top, left = side): Margins => ({ top, bottom: top, left, right: side });
/** In centimetres. */
const MARGINS: Readonly<Record<number, { name: string; sides: Margins }>> = {
  1: { name: '标准', sides: margins(1) },
  2: { name: '窄', sides: margins(0.5) },
  3: { name: '适中', sides: margins(1.9, 1.5) },
  4: { name: '宽', sides: margins(2.54, 3.18) },
  5: { name: '无', sides: margins(0) },
  6: { name: '装订', sides: margins(1, 1, 2.5) },
};

/**
 * To two decimals, so 8.27 inches times 2.54 gives 21.01 rather than 21.0058.
 */
const rounded = (length: number) => Math.round(length * 100) / 100;
/** Of one inch, and so of lengths that are converted. */
const PER_INCH: Readonly<Record<string, number>> = { [PrintUnit.Inch]: 1, [PrintUnit.Centimetre]: 2.54 };
/**
 * A unit that is neither inch nor centimetre counts as pixels, 96 to the inch.
 */
const perInch = (unit: Id) => PER_INCH[String(unit)] ?? 96;

const UNITS = [
  { name: '英寸', value: PrintUnit.Inch },
  { name: '厘米', value: PrintUnit.Centimetre },
];
const PIXELS = { name: '像素', value: PrintUnit.Pixel };

const DIRECTIONS = [
  { name: '纵向', value: 2 },
  { name: '横向', value: 1 },
];

/**
 * The factor 25.4 treats the listed sizes as inches: 8.27 becomes 210 mm. An entry without a name
 * is labelled as one's own size.
 */
const papers = Object.entries(PAPER_SIZES).map(([type, { name, width, height }]) => {
  const [wide, high] = [width, height].map((length) => Math.round(length * 25.4));
  return { name: name ? `${name} (${wide} × ${high} mm)` : '自定义', value: Number(type) };
});

/**
 * Words and lengths are joined here, so the words are translated one by one first. The third
 * preset reads 1.9 for top and bottom and 1.5 for left and right.
 */
function marginChoices() {
  const [top, bottom, left, right] = ['上', '下', '左', '右'].map(displayText);
  const presets = Object.entries(MARGINS).map(([type, { name, sides }]) => {
    const sizes = `${top} ${sides.top} ${bottom} ${sides.bottom} ${left} ${sides.left} ${right} ${sides.right} cm`;
    return { name: `${displayText(name)} (${sizes})`, value: Number(type) };
  });
  return [...presets, { name: '自定义', value: OWN_MARGINS }];
}

/**
 * Compared as numbers, so that a type held as the text "6" counts too.
 */
const isOwnSize = ({ type }: PaperSettings) => Number(type) === OWN_SIZE;
const isOwnMargin = ({ paddingType }: PaperSettings) => Number(paddingType) === OWN_MARGINS;
/**
 * Hidden for the presets, whose lengths are still kept in the settings by the row of paddingType.
 */
const side = (key: Side, label: string): Row<PaperSettings> => ({
  ...{ key, label, control: { kind: 'number', min: 0, unit: '厘米' }, shown: isOwnMargin },
});

export const paperRows: readonly Row<PaperSettings>[] = [
  {
    key: 'type',
    label: '纸张',
    control: { kind: 'select', options: () => papers },
    // Overwrites size and unit together, because the three rows are hidden for other kinds and
    // would otherwise keep the measures of the kind before.
    also: ({ type }) => ({ ...sizeOf(type), unit: PrintUnit.Inch }),
  },
  {
    key: 'unit',
    label: '单位',
    control: {
      kind: 'radio',
      // Pixels are offered only where the stored unit is neither of the usual two, so that such a
      // record still shows its choice.
      options: (stored) => (UNITS.some(({ value }) => String(value) === String(stored)) ? UNITS : [...UNITS, PIXELS]),
    },
    shown: isOwnSize,
    // Keeps the real size when the unit changes. From pixels to inches the factor is 1 / 96, so
    // 960 becomes 10; from inches to centimetres it is 2.54.
    also({ unit, width, height }, before) {
      const factor = perInch(unit) / perInch(before.unit);
      return { width: rounded(width * factor), height: rounded(height * factor) };
    },
  },
  { key: 'width', label: '宽度', control: { kind: 'number', min: 0 }, shown: isOwnSize },
  { key: 'height', label: '高度', control: { kind: 'number', min: 0 }, shown: isOwnSize },
  { key: 'direction', label: '方向', control: { kind: 'radio', options: () => DIRECTIONS } },
  {
    key: 'paddingType',
    label: '页边距',
    control: { kind: 'select', options: marginChoices },
    // One's own begin with those of before.
    also: ({ paddingType }) => MARGINS[Number(paddingType)]?.sides ?? {},
  },
  side('top', '上边距'),
  side('bottom', '下边距'),
  side('left', '左边距'),
  side('right', '右边距'),
  { key: 'autoFill', label: '缩放到一页宽', control: { kind: 'switch' } },
  ...(repeatRows as Row<PaperSettings>[]),
];

/**
 * A kind without an entry gets the size of kind 2. Declared after paperRows, which works because
 * the callback there runs only once the module is loaded.
 */
const sizeOf = (type: Id) => {
  const { width, height } = PAPER_SIZES[Number(type)] ?? PAPER_SIZES[2]!;
  return { width, height };
};

/** The size that print and paging take, which may not be that of the kind. */
function paperOf({ type = 2, params }: NonNullable<PrintOptions['paper']>) {
  const kind = PAPER_SIZES[Number(type)] ? Number(type) : 2;
  const usual = { type: kind, unit: PrintUnit.Inch as Id, ...sizeOf(kind) };
  const [width, height] = [Number(params?.width), Number(params?.height)];
  // Written as a negation so that NaN from a missing or unreadable length also ends here, like
  // zero and negative sizes.
  if (!(width > 0 && height > 0)) return usual;
  const unit = params?.unit ?? PrintUnit.Pixel;
  // Compared in pixels because the units may differ. Less than 3 pixels, about 0.8 mm, on both
  // sides is taken for rounding.
  const isUsual =
    Math.abs(switchPrintUnitToPx(width, unit) - switchPrintUnitToPx(usual.width, usual.unit)) < 3 &&
    Math.abs(switchPrintUnitToPx(height, unit) - switchPrintUnitToPx(usual.height, usual.unit)) < 3;
  // A size that differs from its kind becomes one's own, with the stored numbers and unit. Kind 6
  // keeps its measures even when they are close to the usual ones.
  return isUsual && kind !== OWN_SIZE ? usual : { type: OWN_SIZE, unit, width, height };
}

/** Records without a kind of margins have lengths of their own. */
function marginsOf({ padding, paddingType }: NonNullable<PrintOptions['params']>) {
  const known = Number(paddingType);
  // A known preset wins over stored lengths, which are not read at all then.
  if (MARGINS[known]) return { paddingType: known, ...MARGINS[known].sides };
  // Without lengths the first preset applies, even if the record says 7.
  if (!padding) return { paddingType: 1, ...MARGINS[1]!.sides };
  // Through pixels to centimetres, then to two decimals, which lets the exact comparison with the
  // presets below succeed.
  const sides = Object.fromEntries(
    SIDES.map((key) => [key, rounded(marginToPx(padding[key], paddingType) / PIXELS_PER_CM)]),
  ) as Margins;
  const isSame = ({ sides: preset }: { sides: Margins }) => SIDES.every((key) => preset[key] === sides[key]);
  // Only a record without a kind is matched to a preset: 1 cm on each side gives kind 1. With a
  // stored 7 the lengths stay one's own even if they equal a preset.
  const preset = Object.entries(MARGINS).find(([, entry]) => !known && isSame(entry));
  return { paddingType: Number(preset?.[0] ?? OWN_MARGINS), ...sides };
}

export function paperSettings(options: PrintOptions = defaultPrintOptions): PaperSettings {
  const { paper, repeat = {}, params = {} } = options;
  // Rows count as repeated unless they are switched off or have neither start nor end; a missing
  // enable means on.
  const counted = (rows: RepeatedLines['repeatRowHead']) =>
    rows && rows.enable !== false && (rows.start || rows.end) ? soundRows(rows) : undefined;
  return {
    ...paperOf(paper ?? { type: 2 }),
    ...marginsOf(params),
    direction: Number(params.direction) === 1 ? 1 : 2,
    autoFill: Boolean(params.autoFill),
    imgUrl: params.imgUrl,
    repeatRowHead: counted(repeat.repeatRowHead),
    repeatRowFoot: counted(repeat.repeatRowFoot),
  };
}

/** The stored settings with what was changed. Others, such as those of newer clients, stay. */
export function printOptions(
  known: PrintOptions = defaultPrintOptions,
  changed: Partial<PaperSettings>,
  whole: PaperSettings,
): PrintOptions {
  // Tests for the key, not its value: repeated rows that were cleared are present as undefined and
  // still have to be written.
  const has = (...keys: (keyof PaperSettings)[]) => keys.some((key) => key in changed);
  const { type, unit, width, height, direction, paddingType, autoFill, imgUrl, repeatRowHead, repeatRowFoot } = whole;
  // Options and params are copied first, so the assignments below leave the stored record
  // untouched. Paper and repeat are replaced as a whole.
  const next: PrintOptions = { ...known, params: { ...known.params } };
  const params = next.params!;
  // Any one of the four rewrites all of them, since a width means nothing without its unit.
  // Numbers are stored as text here.
  if (has('type', 'unit', 'width', 'height')) {
    const size = { unit: String(unit), width: String(width), height: String(height) };
    next.paper = { type: String(type), params: size };
  }
  if (has('repeatRowHead', 'repeatRowFoot')) {
    const rows = { repeatRowHead: repeatRowHead && soundRows(repeatRowHead) };
    next.repeat = present({ ...rows, repeatRowFoot: repeatRowFoot && soundRows(repeatRowFoot) });
  }
  if (has('direction')) params.direction = String(direction);
  // Kind and lengths go together, so a preset also stores its four sides, in centimetres. A
  // missing length becomes 0.
  if (has('paddingType', ...SIDES)) {
    const length = (key: Side): PrintLength => ({ value: whole[key] || 0, unitVal: PrintUnit.Centimetre });
    params.paddingType = Number(paddingType);
    params.padding = Object.fromEntries(SIDES.map((key) => [key, length(key)]));
  }
  if (has('autoFill')) params.autoFill = autoFill;
  if (has('imgUrl')) params.imgUrl = imgUrl;
  return next;
}

/** Five metres: PDF readers show no longer pages. */
const LONGEST_SIDE = 500 * PIXELS_PER_CM;

/** What keeps a page from being printed, or from having anything on it. */
export function refusePaper(paper: PaperSettings): string | undefined {
  // The negation also refuses NaN, which an emptied field may give.
  if (!(Number(paper.width) > 0 && Number(paper.height) > 0)) return '请输入纸张的宽度和高度';
  // Passing the paper as both the change and the whole makes every group be written, on top of the
  // default options.
  const { iwidth, iheight, owidth, oheight } = getPaperWH(printOptions(undefined, paper, paper));
  // The spare pixel keeps a side of exactly 500 cm from failing through rounding.
  if (Math.max(owidth, oheight) > LONGEST_SIDE + 1) return '纸张的宽度和高度不能超过 5 米';
  // What the margins leave over must be positive: 21 cm of width with 10.5 cm on either side
  // leaves nothing and is refused.
  return iwidth > 0 && iheight > 0 ? undefined : '页边距之间没有内容的位置';
}

/**
 * Kept out of the exported paperRows, so a form built from those alone doesn't ask for a picture.
 */
const background: Row<PaperSettings> = { key: 'imgUrl', label: '打印背景图', control: { kind: 'picture' } };

/** Asks on which paper the sheet in front is printed. */
export function openPaper(host: DesignHost): void {
  const { name, printOptions: known } = host.spreadSheet.sheet.data;
  const dialog = { title: `打印设置【${name}】`, width: 560, rows: [...paperRows, background], refuse: refusePaper };
  // The changes are laid over the options read when the dialog opened; a sheet without any starts
  // from the defaults.
  void editSettings(host, dialog, paperSettings(known), (data, changed, whole) => {
    data.printOptions = printOptions(known, changed, whole);
  });
}
