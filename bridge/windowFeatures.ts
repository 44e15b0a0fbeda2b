export interface WindowFeatures {
  /** The page wants a small window of its own that knows its opener, as for a login at another site. */
  popup: boolean;
  width?: number;
  height?: number;
}

/**
 * Reads the features text of `window.open` ("popup,width=600,height=700"). A text that gives a size asks for a popup too,
 * unless it says otherwise. It also runs inside pages as text, so it must stand alone.
 */
export function readWindowFeatures(text: string): WindowFeatures {
  const features = new Map<string, string>();
  for (const part of text.toLowerCase().split(/[\s,]+/)) {
    const [name = '', value = ''] = part.split('=');
    if (name) features.set(name, value);
  }
  const size = (...names: string[]) => {
    const value = Number.parseInt(names.map((name) => features.get(name)).find(Boolean) ?? '', 10);
    return value > 0 ? value : undefined;
  };
  const width = size('width', 'innerwidth');
  const height = size('height', 'innerheight');
  const asked = features.get('popup');
  const popup = asked === undefined ? (width ?? height) !== undefined : !['0', 'no', 'false'].includes(asked);
  return { popup, width, height };
}
