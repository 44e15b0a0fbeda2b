/**
 * Leads to a field, such as one with a mistake, as soon as `HeldFields` has let go of those of its editor: held ones take no
 * focus.
 */
export function whenReleased(lead: () => void): void {
  requestAnimationFrame(() => {
    if (document.querySelector('.yqt-held-fields[inert]')) whenReleased(lead);
    else lead();
  });
}
