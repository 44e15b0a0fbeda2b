import { holds } from './outside';

/** The elements that take the focus for a widget with a value. */
const valueFields = new WeakSet<Node>();

export function markValueField(field: Element): void {
  valueFields.add(field);
}

function isValueField(element: Element): boolean {
  for (let node: Node | null = element; node; node = node.parentNode) if (valueFields.has(node)) return true;
  return false;
}

/**
 * Gives the keyboard back to what had it before the mouse came: the cell that a toolbar belongs to. A field among
 * other fields gives nothing back, so that the Tab key goes on from where the user was last.
 */
export class FocusReturn {
  private before: { element: HTMLElement; selection: Range | null } | null = null;

  constructor(private readonly owner: Element) {}

  /** Notes what has the focus, unless the owner has it already. */
  remember(): void {
    const { activeElement } = document;
    if (holds(this.owner, activeElement)) return;
    this.before = null;
    if (!(activeElement instanceof HTMLElement) || activeElement === document.body || isValueField(activeElement))
      return;
    const selection = activeElement.isContentEditable ? document.getSelection() : null;
    this.before = {
      element: activeElement,
      selection: selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : null,
    };
  }

  /** Returns whether there was something to give the focus back to. */
  giveBack(): boolean {
    const { before } = this;
    const { activeElement } = document;
    this.before = null;
    const isOurs = activeElement === document.body || holds(this.owner, activeElement);
    if (!before?.element.isConnected || !isOurs) return false;
    const focus = () => {
      before.element.focus({ preventScroll: true });
      if (!before.selection) return;
      document.getSelection()?.removeAllRanges();
      document.getSelection()?.addRange(before.selection);
    };
    focus();
    // A press on the bare page, which closes a popup, then takes the focus away.
    setTimeout(() => document.activeElement === document.body && focus());
    return true;
  }

  forget(): void {
    this.before = null;
  }
}
