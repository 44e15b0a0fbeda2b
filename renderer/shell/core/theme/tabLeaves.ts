/**
 * Open lists of the component library take the Tab key for a choice. Where several can be chosen, that would add another
 * one, or take the last one out, each time that somebody wants to go on to the next field.
 */
export function letTabLeave(event: KeyboardEvent): void {
  const { key, target } = event;
  if (key === 'Tab' && target instanceof Element && target.closest('.ant-select-multiple')) event.stopPropagation();
}
