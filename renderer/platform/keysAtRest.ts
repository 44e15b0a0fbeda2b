const PRESSED = ['checkbox', 'radio', 'button', 'submit', 'reset', 'file', 'color'];
const TEXT_FIELD = `input${PRESSED.map((type) => `:not([type="${type}"])`).join('')}, textarea, select`;
const TYPING = `${TEXT_FIELD}, [contenteditable]:not([contenteditable="false"]), [role="combobox"], [role="slider"]`;
/** What has keys of its own. Only keys that are held with another one go past it. */
const OWN_KEYS = 'input, [role="tab"], [role="tree"], [role="menu"], [role="listbox"], [role="separator"]';
/** Whoever has just pressed a button still has the focus on it: other keys are meant for the page. */
const PRESSING_KEYS = ['Enter', ' '];

/**
 * Whether the keys of a page have to rest: somebody types, answers a dialog, uses a control with keys of its own, or copies
 * marked text. Ctrl+S saves also while somebody types. `ownKeys` selects further parts of the page that have their own. An
 * editor that lies in a dialog names its element as `editor`: its keys wait for no dialog around it.
 */
export function areKeysAtRest(event: KeyboardEvent, ownKeys?: string, editor?: Element): boolean {
  const key = event.key.toLowerCase();
  const isControl = event.ctrlKey || event.metaKey;
  const isSave = isControl && key === 's';
  // The client keeps Ctrl+S from its browser before any page hears of it.
  if ((event.defaultPrevented && !isSave) || event.isComposing || isDialogOpen(editor)) return true;
  if (key === 'escape' && isPopupOpen()) return true;
  const target = event.target instanceof Element ? event.target : document.body;
  if (target.closest(TYPING) && !isSave) return true;
  if (isControl) return (key === 'c' || key === 'x') && String(getSelection()) !== '';
  if (event.altKey) return false;
  const hasOwnKeys = target.closest(ownKeys ? `${OWN_KEYS}, ${ownKeys}` : OWN_KEYS) !== null;
  return hasOwnKeys || (PRESSING_KEYS.includes(event.key) && target.closest('button, a') !== null);
}

/** Menus and pickers open beside the page. Whoever has pressed their button may still have the focus elsewhere. */
const POPUP = 'body > :not(#root) :is([role="menu"], [role="tooltip"] :is(input, button))';
const isPopupOpen = (): boolean => [...document.querySelectorAll(POPUP)].some((part) => part.checkVisibility());

const isDialogOpen = (editor: Element | undefined): boolean =>
  [...document.querySelectorAll('[role="dialog"][aria-modal="true"]')].some(
    (dialog) => dialog.checkVisibility() && !(editor && dialog.contains(editor)),
  );
