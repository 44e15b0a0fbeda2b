let lastId = 0;

/** Tells who hears the page which entry of a list the keys point at, while the focus stays in the field above it. */
export function nameActiveEntry(entry: Element | null | undefined): void {
  const field = document.activeElement;
  if (!field || field === document.body) return;
  if (entry && !entry.id) {
    lastId += 1;
    entry.id = `lm-entry-${lastId}`;
  }
  if (entry) field.setAttribute('aria-activedescendant', entry.id);
  else field.removeAttribute('aria-activedescendant');
}
