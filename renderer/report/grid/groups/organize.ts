import type { CellArea, DataGroup, GroupRange } from '../../../contracts/sheet';
import { displayText } from '../../../widgets/base/texts';
import { LmMessage } from '../../../widgets/message/LmMessage';
import '../texts';
import { colourOf } from './borders';
import { groupLabel, Relation, relation } from './ranges';

const BRIEFLY = 0.5;

/** The ranges with a new one at its place in their nesting, or as they were when it has none. */
export function addGroup(ranges: readonly GroupRange[], newRange: GroupRange): GroupRange[] {
  const [first, ...others] = ranges;
  const place = first && relation(newRange, first);
  if (place === Relation.Apart) LmMessage.error(displayText('与当前分组内的分组区域同级，请添加新的分组'));
  if (place === Relation.Crosses) LmMessage.error(displayText('与现有分组单元格冲突，请重新选择区域后再添加分组'));
  if (place === Relation.Apart || place === Relation.Crosses) return [...ranges];
  if (first && place === Relation.Inside)
    return [{ ...first, children: addGroup(first.children ?? [], newRange) }, ...others];
  LmMessage.success(displayText('添加分组成功'), BRIEFLY);
  return first ? [{ ...newRange, children: [first] }, ...others] : [newRange];
}

/** The groups of the designer, and the one that is being edited. */
export interface GroupDesigner {
  dataGroupList: readonly DataGroup[];
  currentGroup?: DataGroup | null;
}

/** Makes a range of the selection and adds it, unless another group of the sheet has cells of it. */
export function organization(
  selection: CellArea & Partial<GroupRange>,
  ranges: readonly GroupRange[],
  designer: GroupDesigner,
): GroupRange[] {
  const refusal = refusalOf(selection, designer);
  if (refusal) {
    LmMessage.error(refusal, BRIEFLY);
    return [...ranges];
  }
  const { w: _, h: __, ...area } = selection as typeof selection & { w?: number; h?: number };
  const label = groupLabel(area);
  return addGroup(ranges, { ...colourOf(label), ...area, label });
}

function refusalOf(area: CellArea, { dataGroupList, currentGroup }: GroupDesigner): string | undefined {
  for (const { id, name, group } of dataGroupList) {
    if (id === currentGroup?.id) continue;
    const relations = group.manger.map((range) => relation(area, range));
    if (relations.includes(Relation.Crosses))
      return displayText('选中分组区域与{name}内分组出现交叉，请重新选择分组区域').replaceAll('{name}', name);
    if (relations.some((each) => each !== Relation.Apart)) {
      return displayText('该区域已存在于{name}，可直接编辑{name}，无需重复添加。').replaceAll('{name}', name);
    }
  }
  return undefined;
}
