/** The keys of the designer. They rest while the user types, in dialogs, and while a field is dragged. */
import { useEffect, useRef } from 'react';
import { type FieldPath, getFirstChildPath, getSiblingPosition, splitFieldPath } from './lookups';
import { getPaletteInsertPosition } from './palette/groups';
import { type DesignerState, useBuilderContext } from './store';

/** As the help lists them. */
export const SHORTCUTS = [
  {
    group: 'general',
    keys: [
      ['save', 'Ctrl', 'S'],
      ['preview', 'Alt', 'P'],
      ['undo', 'Ctrl', 'Z'],
      ['redo', 'Ctrl', 'Y'],
      ['copy_paste', 'Ctrl', 'C / V'],
      ['delete', 'Delete'],
    ],
  },
  {
    group: 'navigation',
    keys: [
      ['select_parent', 'Esc'],
      ['select_child', 'Enter'],
      ['select_prev_sibling', '← / ↑'],
      ['select_next_sibling', '→ / ↓'],
      ['move_up', 'Ctrl', '↑'],
      ['move_down', 'Ctrl', '↓'],
    ],
  },
] as const;

type Key = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

/** What a key does in the designer, if it means anything there. */
export function shortcutOf(event: Key, state: DesignerState, save: () => void): (() => void) | undefined {
  const { schema, selectedPath: path, isPreview, clipboard } = state;
  const key = event.key.length === 1 ? event.key.toLowerCase() : event.key;
  const isControl = event.ctrlKey || event.metaKey;
  if (isControl && key === 's') return save;
  if (event.altKey && key === 'p') return () => state.togglePreview(!isPreview);
  if (isPreview || event.altKey) return undefined;
  if (isControl && key === 'z') return event.shiftKey ? state.redo : state.undo;
  if (isControl && key === 'y') return state.redo;
  if (isControl && key === 'v' && clipboard) {
    const { parentPath, index } = getPaletteInsertPosition(schema, path);
    return () => state.paste(parentPath, index);
  }
  const select = (next: FieldPath | null) => (next ? () => state.setSelectedPath(next) : undefined);
  const place = path && getSiblingPosition(schema, path);
  if (!path || !place) return !isControl && key === 'Enter' ? select(getFirstChildPath(schema, [])) : undefined;

  const { parentPath } = splitFieldPath(path);
  const step = STEPS[key];
  if (step) {
    const sibling = place.keys[place.index + step];
    if (sibling === undefined) return () => {}; // the page doesn't scroll instead
    if (!isControl) return select([...parentPath, sibling]);
    return /Up|Down/.test(key) ? () => state.moveElement(path, parentPath, place.index + step) : undefined;
  }
  if (isControl) return key === 'c' ? () => state.keepForPaste(path) : undefined;
  if (key === 'Delete') return () => state.removeElement(path);
  if (key === 'Escape') return () => state.setSelectedPath(parentPath.length ? parentPath : null);
  return key === 'Enter' ? select(getFirstChildPath(schema, path)) : undefined;
}

const STEPS: Record<string, number> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 };

const TYPING = 'input, textarea, select, [contenteditable="true"], [role="combobox"], [role="slider"]';
/** What has keys of its own; only keys that are held with another one go past it. */
const OWN_KEYS = '[role="tab"], [role="tree"], [role="menu"], [role="listbox"], [role="separator"], .sb-setting-panel';
/** Whoever has clicked a widget in still has the focus on its button, and may want to delete the new field. */
const isPress = (target: Element, key: string) => ['Enter', ' '].includes(key) && target.closest('button, a');

export function useShortcuts(save: () => void): void {
  const store = useBuilderContext();
  const latest = useRef(save);
  useEffect(() => {
    latest.current = save;
  });
  useEffect(() => {
    function pressed(event: KeyboardEvent) {
      const target = event.target instanceof Element ? event.target : document.body;
      const isSave = (event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 's';
      if (event.defaultPrevented || event.isComposing || store.getState().isDragging) return;
      if (document.querySelector('.ant-modal-wrap:not([style*="display: none"])')) return;
      if (!isSave && target.closest(TYPING)) return;
      if (!event.ctrlKey && !event.metaKey && !event.altKey && (target.closest(OWN_KEYS) || isPress(target, event.key)))
        return;
      // Marked text is copied as text.
      if (event.ctrlKey && event.key === 'c' && String(getSelection())) return;
      const run = shortcutOf(event, store.getState(), latest.current);
      if (!run) return;
      event.preventDefault();
      run();
    }
    window.addEventListener('keydown', pressed);
    return () => window.removeEventListener('keydown', pressed);
  }, [store]);
}
