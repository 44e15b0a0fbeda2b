import { StrFilterType } from '../../../kernel/conditions';
import type { ElementWrapper } from '../../../widgets/base/h';
import { cssPrefix } from './cssPrefix';

/** What the filter controls of dashboards share. */

const MATCH_MODES: Readonly<Record<string, number>> = {
  obscure: StrFilterType.Contain,
  accurate: StrFilterType.Match,
  start: StrFilterType.StartWith,
  end: StrFilterType.EndWith,
  noObscure: StrFilterType.NoContain,
  noAccurate: StrFilterType.NoMatch,
};

/** The condition code of the way in which a control matches texts. */
export const getSearchType = (mode = 'obscure'): number =>
  Object.hasOwn(MATCH_MODES, mode) ? MATCH_MODES[mode]! : StrFilterType.Contain;

export const firstAvailableValue = <Value>(...candidates: (Value | null | undefined)[]): Value | undefined =>
  candidates.find((candidate) => candidate !== undefined && candidate !== null) ?? undefined;

interface TreeOption {
  id: string | number;
  label: string;
  children?: TreeOption[];
}

interface KitTreeNode {
  key: string | number;
  title: string;
  children?: KitTreeNode[];
}

/** Options of a dashboard as the nodes that the widget kit takes. */
export const convertTreeData = (nodes: readonly TreeOption[] = []): KitTreeNode[] =>
  nodes.map(({ id, label, children }) => ({
    key: id,
    title: label,
    ...(children?.length && { children: convertTreeData(children) }),
  }));

export const isURL = (text: unknown): boolean =>
  typeof text === 'string' && /^(https?:)?\/\/[^\s/]+/i.test(text.trim());

/** Shakes a control that refuses its value. */
export function addAnimation(box: ElementWrapper): void {
  box.addClass(`${cssPrefix}-chart_active ${cssPrefix}-shake-animation`);
}
