/*
 * Gathers the style of a sheet, its paging, its frozen rows and columns and some switches of the
 * whole report into one form, then spreads the answer over the records it came from. sheetSettings
 * flattens the records into values, rowsFor decides which rows show for the present style and
 * paging, and openSheetSettings runs the dialog. Values of the sheet go through writeSettings,
 * with pagingOf for the paging record, and switches of the report go through host.set. A change of
 * style is applied by setStyle, after the records have been written.
 */
import type { GroupRange, SheetPaging, SheetRecord } from '../../../../contracts/sheet';
import type { Id } from '../../../../contracts/widget';
import { h } from '../../../../widgets/base/h';
import { LmRadioGroup } from '../../../../widgets/choice/LmRadioGroup';
import { groupName } from '../../../engine/analyze/groups';
import { loadIcons } from '../../../grid/draw/icons';
import { groupLabel } from '../../../grid/groups/ranges';
import type { DataProxy } from '../../../grid/model/DataProxy';
import type { DesignHost, OwnControl, Row } from '../../contracts';
import { areaNodes, groupTitle } from '../../groups/ranges';
import { type RepeatedLines, repeatRows, soundRows } from '../../printing/repeatRows';
import { openSettings } from '../../settings';
import { Style, setStyle, styleOf } from './sheetStyle';

type ColumnsRecord = NonNullable<SheetRecord['columnsReportConfig']>;
type TreeRecord = NonNullable<SheetRecord['treeReportConfig']>;

/**
 * The record's two icons are asked for as one pair, and enabled follows from the style, so these
 * three fields are left out.
 */
interface SheetSettings extends RepeatedLines, Omit<TreeRecord, 'enabled' | 'foldIcon' | 'unfoldIcon'> {
  style: Style;
  paging: number;
  count: number;
  tailFill: number;
  targetGroup: string;
  /**
   * Undefined where nothing is frozen; it is written back as 0.
   */
  frozenRows?: number;
  frozenColumns?: number;
  columnsGroup: string;
  columnsType: number;
  columnsCount: number;
  /** Of a folded node, and of an open one. */
  icons: string;
  showSheetTabs: number;
  pageProtection: number;
  showRowCol: number;
}

/**
 * These numbers are stored as the type of the paging record, so they can't be renumbered.
 */
const Paging = { None: 0, Rows: 1, Paper: 2, Group: 3 } as const;

const STYLES = [
  { name: '普通报表', value: Style.Plain },
  { name: '分栏报表', value: Style.Columns },
  { name: '树形报表', value: Style.Tree },
];
const PAGINGS = [
  { name: '不分页', value: Paging.None },
  { name: '按行数分页', value: Paging.Rows },
  { name: '按纸张分页', value: Paging.Paper },
  { name: '按分组分页', value: Paging.Group },
];
const ARRANGEMENTS = [
  { name: '先纵向后横向', value: 1 },
  { name: '先横向后纵向', value: 2 },
];

/**
 * Joins a pair into one value: 'caret-right' and 'caret-down' give 'fa fa-caret-right|fa
 * fa-caret-down'. The icon of a folded node comes first, and sheetSettings and writeSettings rely
 * on that order.
 */
const classes = (...names: string[]) => names.map((name) => `fa fa-${name}`).join('|');
const ICONS = [
  classes('plus-square-o', 'minus-square-o'),
  classes('plus-square', 'minus-square'),
  classes('caret-right', 'caret-down'),
  classes('angle-right', 'angle-down'),
  classes('folder-o', 'folder-open-o'),
];

function iconPairs(stored: unknown, change: (icons: unknown) => void): OwnControl {
  // The control is built without waiting for the icons; if loading fails, this is only logged and
  // the choices still work.
  void loadIcons().catch(console.error);
  const el = h('div').el;
  // A stored pair that isn't in the list is added as the last choice, so that it is shown as
  // chosen and can be chosen again.
  const pairs = ICONS.includes(String(stored)) ? ICONS : [...ICONS, String(stored)];
  const group = new LmRadioGroup<string>(el, {
    options: pairs.map((pair) => ({
      value: pair,
      label: h('span', 'lm-report-icon-pair').children(...pair.split('|').map((name) => h('i', name))).el,
    })),
    onChange: change,
  });
  group.setValue(String(stored));
  // The radio group is released together with the control.
  return { el, destroy: () => group.destroy() };
}

/**
 * What a change of style puts back. The undefined entries are needed to clear repeated rows when
 * this is laid over the present values; count is also the default for a sheet without one.
 */
const NO_PAGING = { count: 20, tailFill: 0, repeatRowHead: undefined, repeatRowFoot: undefined };

const isInColumns = ({ style }: SheetSettings) => style === Style.Columns;
const isTree = ({ style }: SheetSettings) => style === Style.Tree;
/**
 * Makes the test for a row: isPaged(None, Rows) holds for either of the two. The conversion lets
 * "1" count as 1.
 */
const isPaged =
  (...kinds: number[]) =>
  ({ paging }: SheetSettings) =>
    kinds.includes(Number(paging));

/**
 * Builds the rows anew for each dialog, as the groups on offer are those of the sheet. Choosing a
 * style also resets the paging, to paper for columns and to none for the others. The repeated rows
 * are shared with the paper dialog but shown here only where there are pages.
 */
function rowsFor(groups: readonly { name: string; value: string }[]): Row<SheetSettings>[] {
  const group = () => groups;
  const { None, Rows, Paper, Group } = Paging;
  // The icons of a tree matter only where the sheet isn't paged.
  const showsIcons = (value: SheetSettings) => isTree(value) && isPaged(None)(value);
  return [
    {
      key: 'style',
      label: '报表样式',
      control: { kind: 'radio', options: () => STYLES },
      // Pages of one style rarely suit another.
      also: ({ style }) => ({ ...NO_PAGING, paging: style === Style.Columns ? Paper : None }),
    },
    { key: 'columnsGroup', label: '分栏分组', control: { kind: 'select', options: group }, shown: isInColumns },
    {
      key: 'columnsType',
      label: '排列方式',
      control: { kind: 'radio', options: () => ARRANGEMENTS },
      shown: isInColumns,
    },
    { key: 'columnsCount', label: '栏数', control: { kind: 'number', min: 1, max: 100 }, shown: isInColumns },
    { key: 'group', label: '树形分组', control: { kind: 'select', options: group }, shown: isTree },
    { key: 'isHierarchyEmpty', label: '保留空层级', control: { kind: 'switch' }, shown: isTree },
    { key: 'icon', label: '展开图标', control: { kind: 'switch' }, shown: showsIcons },
    {
      key: 'icons',
      label: '图标样式',
      control: { kind: 'own', create: iconPairs },
      // Also hidden while the icons themselves are switched off.
      shown: (value) => showsIcons(value) && value.icon,
    },
    {
      key: 'isUnfold',
      label: '默认展开',
      control: { kind: 'switch' },
      shown: (value) => showsIcons(value) && value.icon,
    },
    {
      key: 'paging',
      label: '分页方式',
      control: { kind: 'select', options: () => PAGINGS },
      // Columns always end with the paper.
      shown: (value) => !isInColumns(value),
    },
    { key: 'count', label: '每页行数', control: { kind: 'number', min: 1 }, shown: isPaged(Rows) },
    { key: 'tailFill', label: '末页补足空行', control: { kind: 'switch' }, shown: isPaged(Rows, Paper) },
    { key: 'targetGroup', label: '分页分组', control: { kind: 'select', options: group }, shown: isPaged(Group) },
    ...(repeatRows as Row<SheetSettings>[]).map((row) => ({ ...row, shown: isPaged(Rows, Paper, Group) })),
    {
      key: 'frozenRows',
      label: '冻结行数',
      control: { kind: 'number', min: 1 },
      first: 1,
      shown: isPaged(None, Rows),
    },
    {
      key: 'frozenColumns',
      label: '冻结列数',
      control: { kind: 'number', min: 1 },
      first: 1,
      shown: isPaged(None, Rows),
    },
    { key: 'showSheetTabs', label: '显示页签', control: { kind: 'switch' } },
    { key: 'showRowCol', label: '显示行号列标', control: { kind: 'switch' }, shown: isPaged(None, Rows) },
    { key: 'pageProtection', label: '页面保护', control: { kind: 'switch' }, shown: isPaged(None, Rows) },
  ];
}

/**
 * Reads switches stored as booleans, numbers or text. What isn't set takes the usual value;
 * otherwise only true and 1 count as on, so flag("0", 1) is 0 and flag("1", 0) is 1.
 */
const flag = (value: unknown, usual: 0 | 1): number =>
  value === undefined || value === null || value === '' ? usual : Number(value === true || Number(value) === 1);

function sheetSettings(data: DataProxy, { report }: DesignHost, firstGroup: string): SheetSettings {
  const { _sheetPaging: paging, columnsReportConfig: columns, treeReportConfig: tree, freeze } = data;
  // Rows need an explicit enable here, which pagingOf writes in each case.
  const repeated = (rows: RepeatedLines['repeatRowHead']) => (rows?.enable ? soundRows(rows) : undefined);
  // Brings a stored group into the form of the choices by turning its first colon into a dash, so
  // A2:C4 becomes A2-C4. Without a name the first group of the sheet is taken.
  const named = (name: unknown) => (name ? groupName(name).replace(':', '-') : firstGroup);
  const [usualUnfold, usualFold] = ICONS[0]!.split('|');
  // Paging by group may be stored as 'perGroup' or as 3; any other type that isn't a number means
  // no paging. For columns, everything but 2 is read as arrangement 1.
  return {
    style: styleOf(data, report.viewReportType),
    paging: paging?.type === 'perGroup' ? Paging.Group : Number(paging?.type) || Paging.None,
    count: Number(paging?.count) || NO_PAGING.count,
    tailFill: flag(paging?.tailFill, 0),
    targetGroup: named(paging?.targetGroup || paging?.groupRange),
    repeatRowHead: repeated(paging?.repeatRowHead),
    repeatRowFoot: repeated(paging?.repeatRowFoot),
    frozenRows: freeze[0] || undefined,
    frozenColumns: freeze[1] || undefined,
    columnsGroup: named(columns?.range),
    columnsType: Number(columns?.type) === 2 ? 2 : 1,
    columnsCount: Number(columns?.count) || 1,
    group: named(tree?.group),
    icon: tree?.icon ?? true,
    icons: `${tree?.unfoldIcon || usualUnfold}|${tree?.foldIcon || usualFold}`,
    isUnfold: tree?.isUnfold ?? true,
    isHierarchyEmpty: Boolean(tree?.isHierarchyEmpty),
    showSheetTabs: flag(report.showSheetTabs, 1),
    pageProtection: flag(report.pageProtection, 0),
    showRowCol: flag(report.showRowCol, 1),
  };
}

/**
 * Stored fields survive unless the form has a value for them, because known is spread before the
 * settings. The default for fill comes before known and so gives way to it.
 */
function pagingOf(known: SheetPaging | undefined, settings: SheetSettings): SheetPaging {
  const { paging, count, tailFill, targetGroup, repeatRowHead, repeatRowFoot } = settings;
  // Rows that aren't repeated are still written, with enable false, so that reading them back
  // gives undefined again.
  const rows = (given: RepeatedLines['repeatRowHead'], type: number) => ({
    ...soundRows(given ?? {}),
    type,
    enable: given !== undefined,
  });
  // The same group goes into both fields, as sheetSettings reads groupRange where targetGroup is
  // missing. Other kinds of paging leave these fields as they were.
  const byGroup = { targetGroup, groupRange: targetGroup, forceNewPage: true };
  // The count becomes a whole number of at least 1: 7.9 gives 7, and 0, -3 or NaN give 1.
  return {
    fill: false,
    ...known,
    type: Number(paging) as 0 | 1 | 2 | 3,
    count: Math.max(1, Math.trunc(count) || 1),
    tailFill,
    ...(Number(paging) === Paging.Group && byGroup),
    repeatRowHead: rows(repeatRowHead, 1),
    repeatRowFoot: rows(repeatRowFoot, 2),
  };
}

/**
 * Keys that are written together: a change to one of them rewrites its record from the whole
 * answer. A new setting must join one of these lists, or its change alone is not saved.
 */
const OF_PAGING = ['paging', 'count', 'tailFill', 'targetGroup', 'repeatRowHead', 'repeatRowFoot'] as const;
const OF_COLUMNS = ['columnsGroup', 'columnsType', 'columnsCount'] as const;
const OF_TREE = ['group', 'icon', 'icons', 'isUnfold', 'isHierarchyEmpty'] as const;
/**
 * Stored with the report rather than the sheet, so writeSettings leaves them out.
 */
const OF_REPORT = ['showSheetTabs', 'pageProtection', 'showRowCol'] as const;

/** Writes what was changed; each record keeps what the dialog doesn't show. */
function writeSettings(data: DataProxy, changed: Partial<SheetSettings>, whole: SheetSettings): void {
  const has = (keys: readonly (keyof SheetSettings)[]) => keys.some((key) => key in changed);
  const { style, columnsGroup, columnsType, columnsCount, group, icon, icons, isUnfold, isHierarchyEmpty } = whole;
  // With a new style the old paging record is dropped, including fields that the form doesn't
  // show. Otherwise it is the base for the new one.
  if (has(OF_PAGING)) data._sheetPaging = pagingOf('style' in changed ? undefined : data._sheetPaging, whole);
  // The style counts as well, so a sheet that has just been put in columns gets its record even if
  // nothing else was changed.
  if (style === Style.Columns && has(['style', ...OF_COLUMNS])) {
    const columns: ColumnsRecord = { range: columnsGroup || null, type: columnsType, count: columnsCount || 1 };
    // The arrangement is stored twice, as a number and as a word, and the two have to agree.
    const direction = Number(columnsType) === 2 ? 'right' : 'down';
    data.columnsReportConfig = Object.assign({ ...data.columnsReportConfig, direction }, columns, { enabled: true });
  }
  if (style === Style.Tree && has(['style', ...OF_TREE])) {
    // Split in the order in which sheetSettings joined them.
    const [unfoldIcon = '', foldIcon = ''] = icons.split('|');
    const tree: TreeRecord = { group, icon, foldIcon, unfoldIcon, isUnfold, isHierarchyEmpty };
    data.treeReportConfig = { ...data.treeReportConfig, ...tree, enabled: true };
  }
  // Both numbers are handed over even if one changed, since the call sets them together.
  if (has(['frozenRows', 'frozenColumns'])) data.setFreeze(whole.frozenRows ?? 0, whole.frozenColumns ?? 0);
}

/**
 * Nested groups are indented by one wide space for each level, and only the outermost carries the
 * title. The value has no indent, so it can be compared with a stored name.
 */
const choiceOf = (title: string, area: GroupRange, depth: number) => {
  const value = groupLabel(area);
  return { name: `${'　'.repeat(depth)}${depth === 0 ? `${title} ` : ''}${value}`, value };
};

/** Asks how the sheet in front is laid out and paged. */
export async function openSheetSettings(host: DesignHost): Promise<void> {
  const { data } = host.spreadSheet.sheet;
  // Flattens the nested areas of each group into one list and keeps the depth for the indent.
  const groups = data.dataGroupConfig.flatMap(({ name, group }) =>
    areaNodes(group.manger).map(({ area, depth }) => choiceOf(groupTitle(name), area, depth)),
  );
  const value = sheetSettings(data, host, groups[0]?.value ?? '');
  const answer = await openSettings({ title: `表样设置【${data.name}】`, width: 600, rows: rowsFor(groups) }, value);
  // Without an answer nothing is written.
  if (!answer) return;
  const { changed, value: whole } = answer;
  const flags = OF_REPORT.flatMap((key): [string, Id][] => (key in changed ? [[key, whole[key]]] : []));
  // Every entry of flags is also a key of changed, so a surplus means that something of the sheet
  // changed. With showRowCol and count changed, 2 > 1 holds; with showRowCol alone, the sheet is
  // not edited.
  const ofSheet = Object.keys(changed).length > flags.length;
  // One run holds all the writes, and their order matters: setStyle only switches records that
  // exist, so a new record for columns or a tree must be written before it.
  host.spreadSheet.history.run(() => {
    if (ofSheet) host.edit(() => writeSettings(data, changed, whole));
    // Compared with undefined because the plain style is 0, which a test for truth would skip.
    if (changed.style !== undefined) setStyle(host, changed.style, (settings) => host.set(settings));
    if (flags.length > 0) host.set(Object.fromEntries(flags));
  });
}
