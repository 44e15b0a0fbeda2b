/** The keys of the designer, beside those of every editor. They rest while a field is dragged, and wherever those of a page do. */
import { useShortcuts } from '../../shell/ui/hooks/useShortcuts';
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

/** What a key does in the designer, if it means anything there. Steps and saving have theirs from `EditorShell`. */
export function shortcutOf(event: Key, state: DesignerState): (() => void) | undefined {
  const { schema, selectedPath: path, isPreview, clipboard } = state;
  const key = event.key.length === 1 ? event.key.toLowerCase() : event.key;
  const isControl = event.ctrlKey || event.metaKey;
  if (event.altKey && key === 'p') return () => state.togglePreview(!isPreview);
  if (isPreview || event.altKey) return undefined;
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

/** The settings have keys of their own. */
const OWN_KEYS = '.sb-setting-panel';

export function useDesignerShortcuts(): void {
  const store = useBuilderContext();
  useShortcuts((event) => {
    const state = store.getState();
    return state.isDragging ? undefined : shortcutOf(event, state);
  }, OWN_KEYS);
}
