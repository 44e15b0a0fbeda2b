const takesFiles = ({ target }: DragEvent): boolean => target instanceof HTMLInputElement && target.type === 'file';
const isEditor = ({ target }: DragEvent): boolean => target instanceof HTMLElement && target.isContentEditable;

/** A file that is dropped beside its place would open in a window of its own. */
export function refuseStrayFiles(): void {
  const isStray = (event: DragEvent) =>
    !event.defaultPrevented && !takesFiles(event) && Boolean(event.dataTransfer?.types.includes('Files'));
  window.addEventListener('dragover', (event) => {
    if (!isStray(event) || isEditor(event)) return;
    event.preventDefault();
    event.dataTransfer!.dropEffect = 'none';
  });
  window.addEventListener('drop', (event) => {
    if (isStray(event)) event.preventDefault();
  });
}
