/** Something that the host page edits or uses, such as a data source or a form. */
export interface PanelResource {
  type: string;
  id: string | number;
  name?: string;
  meta?: Record<string, unknown>;
}

type Resources = readonly PanelResource[];

/** What the host names now; the fallback when it names nothing or fails. */
export function resolveActiveResources(
  getResources: (() => Resources) | undefined,
  resources: Resources | undefined,
  fallback: Resources = [],
): Resources {
  try {
    const current = typeof getResources === 'function' ? getResources() : resources;
    return Array.isArray(current) && current.length ? current : fallback;
  } catch {
    return fallback;
  }
}
