/** Copies text; fails with a reason when the system refuses it. */
export async function copyText(value: unknown): Promise<void> {
  const text = String(value ?? '');
  // Kept so that, when both ways fail, the caller gets the browser's own reason.
  let refusal: unknown;
  // Only an explicit false rules the interface out; where the flag is undefined, the check for
  // writeText decides.
  if (globalThis.isSecureContext !== false && typeof navigator.clipboard?.writeText === 'function') {
    try {
      return await navigator.clipboard.writeText(text);
    } catch (error) {
      refusal = error;
    }
  }
  if (!copyWithExecCommand(text)) throw refusal ?? new Error('Clipboard access is unavailable');
}

/** The way for pages without the clipboard interface. Focus and selection come back. */
export function copyWithExecCommand(text: string): boolean {
  if (typeof document === 'undefined' || !document.body || typeof document.execCommand !== 'function') return false;
  const focused = document.activeElement;
  const selection = document.getSelection();
  // Read before the textarea takes the focus, because selecting in it may replace what was
  // selected on the page.
  const ranges = Array.from({ length: selection?.rangeCount ?? 0 }, (_, index) => selection!.getRangeAt(index));
  const area = document.createElement('textarea');
  area.value = text;
  area.readOnly = true;
  area.setAttribute('aria-hidden', 'true');
  // It stands outside the view but is still rendered, since an element with display: none takes no
  // focus.
  Object.assign(area.style, {
    position: 'fixed',
    top: '0',
    left: '-9999px',
    width: '1px',
    height: '1px',
    border: '0',
    opacity: '0',
    pointerEvents: 'none',
  });
  document.body.append(area);
  try {
    area.focus();
    area.select();
    area.setSelectionRange(0, text.length);
    return document.execCommand('copy');
  } catch {
    return false;
  } finally {
    area.remove();
    // The focus goes back before the ranges, as focusing an element may itself change the
    // selection.
    if (focused instanceof HTMLElement || focused instanceof SVGElement) focused.focus({ preventScroll: true });
    if (selection && ranges.length) {
      selection.removeAllRanges();
      for (const range of ranges) selection.addRange(range);
    }
  }
}
