/*
 * Makes the buttons with which readers fold branches and sort or filter columns, and brings fold
 * buttons up to date later. A new fold button passes through the same update as a reused one, so
 * both end up with the same label, sign and data. No click listeners are attached here: what a
 * button stands for is told by its data attributes.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import type { TextKey } from '../../../charts/core/definition/Block';
import { h } from '../../../widgets/base/h';
import { icon, lines } from '../../../widgets/base/icons';
import type { BranchAxis, HeaderBranch } from '../model/contracts';

const AXIS_NAMES: Record<BranchAxis, TextKey> = { row: 'hangjiedian', column: 'liejiedian', group: 'fenzu' };

/** A button that folds a branch and opens it again; without a key all branches of an axis. */
export function createBranchToggleButton(branch: HeaderBranch): HTMLButtonElement {
  const button = h('button', 'lm-table-v2__branch-toggle').attr('type', 'button').el;
  showBranch(button, branch);
  return button;
}

export function showBranch(button: HTMLButtonElement, { axis, key, isExpanded }: HeaderBranch): void {
  const isAll = key === undefined;
  const action = `${isExpanded ? 'shouqi' : 'zhankai'}${isAll ? 'quanbu' : ''}` as const;
  const label = chartshow.t(action, { name: chartshow.t(AXIS_NAMES[axis]) });
  // The label is built from the fold state, the axis and whether there is a key, so an equal label
  // and key mean that nothing below needs writing.
  if (button.title === label && button.dataset.lmTableBranchKey === key) return;
  button.textContent = isExpanded ? '-' : '+';
  // A button for all branches carries the opposite of the present state: while expanded, its `all`
  // value is false.
  h(button).attr({
    title: label,
    'aria-label': label,
    'aria-expanded': isExpanded,
    'data-lm-table-branch-axis': axis,
    'data-lm-table-branch-key': key,
    'data-lm-table-branch-all': isAll ? !isExpanded : undefined,
  });
}

export type HeaderAction = 'sort' | 'filter';

const SORT_SVG = lines('M4.4 6.2 8 2.6l3.6 3.6', 'M4.4 9.8 8 13.4l3.6-3.6');
const ASCENDING_SVG = lines('M8 13.2V2.8', 'M4.2 6.6 8 2.8l3.8 3.8');
const DESCENDING_SVG = lines('M8 2.8v10.4', 'M4.2 9.4 8 13.2l3.8-3.8');
const FILTER_SVG = lines('M2 3h12L9.6 8.4v4.8l-3.2-1.6V8.4Z');

/**
 * Keyed by sort direction, so that the header can look an icon up by it.
 */
export const HEADER_ICONS = { none: SORT_SVG, asc: ASCENDING_SVG, desc: DESCENDING_SVG, filter: FILTER_SVG };

export function createHeaderActionButton(action: HeaderAction, columnIndex: number, label: string): HTMLButtonElement {
  return h('button', 'lm-table-v2__header-action')
    .attr({
      type: 'button',
      title: label,
      'aria-label': label,
      'data-lm-table-header-action': action,
      'data-lm-table-header-column-index': columnIndex,
    })
    .child(icon(action === 'sort' ? HEADER_ICONS.none : HEADER_ICONS.filter)).el;
}
