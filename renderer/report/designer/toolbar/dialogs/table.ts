/*
 * Edits in one dialog what the selected cells do with their data, how they expand and how their
 * text wraps. The form starts from the single cell that the selection hands over, but the answer
 * is applied to the whole range. Only changed values reach the callback, so what wasn't touched
 * stays different from cell to cell. The role is written first, because the bindings are then
 * judged by the role they have by that time.
 */
import type { CellBinding } from '../../../../contracts/sheet';
import { dataCell } from '../../../grid/designer/cells';
import { type Choice, cellExpansons, orderDict } from '../../../grid/designer/choices';
import { checkCellIsGroup } from '../../../grid/groups/ranges';
import type { DesignHost, Row } from '../../contracts';
import { editSettings } from '../../editSettings';
import {
  aggregatesOf,
  defaultAggregate,
  type Expansion,
  expansionOf,
  type Role,
  roleOf,
  rolesIn,
  shownAggregate,
  withRole,
} from '../../engine/bindings';
import { rebind, setCells, setExpansion, setRole } from '../../engine/commands';
import { listsRecords } from '../../groups/listArea';

interface TableSettings {
  /**
   * Undefined where the selection holds no data, and then its row is hidden.
   */
  role?: Role;
  aggregate?: string;
  merge: boolean;
  sort: string;
  expansion: Expansion;
  wrapType: number;
}

const UNSORTED = '';
const SORTS = [{ name: '不排序', value: UNSORTED }, ...orderDict];
const WRAPS: readonly Choice[] = [
  { name: '按单元格样式', value: 1 },
  { name: '自动换行', value: 2 },
  { name: '缩小以适应列宽', value: 3 },
];

/** What the selected cells do with their fields, how they grow, and how their text finds room. */
export function openTableSettings(host: DesignHost): void {
  const selected = host.selected();
  if (!selected) return;
  const { cell, range, title } = selected;
  // A place without a cell or a binding is treated as one with an empty binding.
  const binding: CellBinding = cell?.binding ?? {};
  const isData = dataCell(host.spreadSheet);
  const { data } = host.spreadSheet.sheet;
  // Looked up by the first row and column of the range alone.
  const group = checkCellIsGroup(data.dataGroupConfig, range.sri, range.sci);
  // Joins a fact that is fixed while the dialog is open with a test of the present answers.
  const ofData = (shown: (value: TableSettings) => boolean) => (value: TableSettings) => isData && shown(value);
  const rows: Row<TableSettings>[] = [
    {
      key: 'role',
      label: '数据设置',
      control: { kind: 'radio', options: () => rolesIn(group?.group.type, roleOf(binding)) },
      shown: ofData(() => true),
    },
    {
      key: 'aggregate',
      label: '聚合',
      control: { kind: 'select', options: () => aggregatesOf(binding) },
      shown: ofData(
        ({ role, expansion }) => role === 'measure' && !listsRecords(data, range.sri, range.sci, expansion),
      ),
    },
    { key: 'merge', label: '合并', control: { kind: 'switch' }, shown: ofData(({ role }) => role !== 'measure') },
    // The rows of a group are put in order by the group.
    { key: 'sort', label: '排序', control: { kind: 'radio', options: () => SORTS }, shown: ofData(() => !group) },
    { key: 'expansion', label: '扩展方向', control: { kind: 'radio', options: () => cellExpansons } },
    { key: 'wrapType', label: '文本换行', control: { kind: 'radio', options: () => WRAPS } },
  ];
  // Missing values get defaults here: merge is off unless stored as true or 1, and a missing or
  // zero wrapType becomes 1, the wrapping of the cell's style.
  const value: TableSettings = {
    role: isData ? roleOf(binding) : undefined,
    aggregate: shownAggregate(binding) || defaultAggregate(binding),
    merge: Boolean(Number(binding.merge ?? 0)),
    sort: binding.sort ?? UNSORTED,
    expansion: expansionOf(cell),
    wrapType: Number(cell?.wrapType) || 1,
  };
  // Blocks the one combination that a list of records can't have, growth in both directions.
  const refuse = ({ role, expansion }: TableSettings) =>
    role === 'detail' && expansion === 'both' ? '列表只能向一个方向扩展' : undefined;
  const dialog = { title: `表格设置【${title}】`, width: 600, rows, refuse };
  void editSettings(host, dialog, value, (data, { role, aggregate, merge, sort, expansion, wrapType }) => {
    if (role) setRole(data, range, role);
    if (aggregate || merge !== undefined || sort !== undefined) {
      // The function gets the present binding and returns a changed copy, leaving the given one as
      // it was.
      rebind(data, range, (known) => {
        const next = { ...known };
        // Decided for each binding, so a mixed range works: measures take the aggregate and ignore
        // merge, the others do the reverse.
        const isMeasure = roleOf(known) === 'measure';
        if (merge !== undefined && !isMeasure) next.merge = merge;
        // An undefined sort means that it wasn't changed, and the known order stays.
        if (sort) next.sort = sort as CellBinding['sort'];
        else if (sort === UNSORTED) delete next.sort;
        // A text has no sum.
        return aggregate && isMeasure ? withRole({ ...next, aggregate }, 'measure') : next;
      });
    }
    if (expansion) setExpansion(data, range, expansion);
    if (wrapType) setCells(data, range, { wrapType });
  });
}
