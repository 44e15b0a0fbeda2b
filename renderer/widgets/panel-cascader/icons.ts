/*
 * Keeps the class names and drawing of each cascader icon in one table, from which an icon element
 * is built or later redrawn, as when a node's arrow turns into the loading sign and back.
 */
import '../base/icons.css';
import { type ElementWrapper, h } from '../base/h';
import {
  CHECK_OUTLINED_SVG,
  CLOSE_OUTLINED_SVG,
  CLOSE_SVG,
  DOWN_OUTLINED_SVG,
  LOADING_SVG,
  RIGHT_OUTLINED_SVG,
} from '../base/icons';

const icons = {
  /** Expands a node. */
  right: { name: 'el-icon-arrow-right', drawing: RIGHT_OUTLINED_SVG },
  loading: { name: 'el-icon-loading lm-icon-spin', drawing: LOADING_SVG },
  /** Marks what is chosen. */
  ok: { name: 'el-icon-check', drawing: CHECK_OUTLINED_SVG },
  down: { name: 'el-icon-arrow-down', drawing: DOWN_OUTLINED_SVG },
  /** Empties the field. */
  clear: { name: 'el-icon-circle-close', drawing: CLOSE_SVG },
  /** Removes a tag. */
  close: { name: 'el-icon-close', drawing: CLOSE_OUTLINED_SVG },
};

/**
 * Follows the keys of the table, so a new entry there is a valid name at once.
 */
export type IconName = keyof typeof icons;

/** Gives an icon element another drawing. */
export function setIcon($icon: ElementWrapper, name: IconName, className = ''): ElementWrapper {
  return $icon.className(`lm-icon el-icon ${icons[name].name} ${className}`).html(icons[name].drawing);
}

/**
 * An omitted `className` is passed on as undefined, so the empty default of `setIcon` applies.
 */
export const createIcon = (name: IconName, className?: string) => setIcon(h('i'), name, className);
