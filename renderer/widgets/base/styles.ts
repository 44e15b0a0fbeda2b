export type StyleRecord = { [property: string]: string | number | null | undefined };

/** Sets each entry on the inline style; names that begin with "--" are custom properties. */
export function applyElementStyles(element: HTMLElement | SVGElement, styles: StyleRecord | null | undefined): void {
  for (const [name, value] of Object.entries(styles ?? {})) {
    const text = value == null ? '' : String(value);
    if (name.startsWith('--') || name.includes('-')) element.style.setProperty(name, text);
    else (element.style as unknown as Record<string, string>)[name] = text;
  }
}
