import { loadIconFont } from '../../../platform/iconFont';

interface Glyph {
  character: string;
  /** Weight and family, as they stand in a canvas font around the size. */
  weight: string;
  family: string;
}

/** The names by which stored records and page scripts know the icon font. */
const ICON_FAMILIES = new Set(['lmfa', 'lmicon', 'fontawesome']);
const ICON_FONT = 'FontAwesome';

/** What cells draw of their own accord. */
export const GLYPHS = {
  unchecked: '\\uf096',
  checked: '\\uf14a',
} as const;

/** By class names, such as "fa fa-minus-square-o": asked of the font's style sheet, which knows all of them. */
const glyphs = new Map<string, Glyph>();
let isLoaded = false;

export const hasIcons = (): boolean => isLoaded;

/** Resolves when icons can be drawn. */
export async function loadIcons(): Promise<void> {
  if (isLoaded) return;
  const characters = Object.values(GLYPHS).map(decodeIcon).join('');
  await loadIconFont(characters);
  isLoaded = true;
}

/** Icons may be written as the text of a code point: "\uf096". */
export const decodeIcon = (icon: string): string =>
  icon.replaceAll(/\\u([\da-f]{4})/gi, (_, code: string) => String.fromCharCode(Number.parseInt(code, 16)));

export const iconFamily = (family: string): string => (ICON_FAMILIES.has(family.toLowerCase()) ? ICON_FONT : family);

const isClass = (icon: string) => /^[\w\s-]{3,}$/.test(icon);

/** The glyph of an icon by its class names, or of a code point. A class that nobody knows has none. */
export function glyphOf(icon: string, family = ICON_FONT): Glyph | undefined {
  if (!isClass(icon)) return { character: decodeIcon(icon), weight: '', family: iconFamily(family) };
  const known = glyphs.get(icon);
  if (known || !isLoaded) return known;
  const probe = document.createElement('i');
  probe.className = icon;
  probe.hidden = true;
  document.body.append(probe);
  const { content, fontFamily, fontWeight } = getComputedStyle(probe, '::before');
  probe.remove();
  const character = /^"(.+?)"/.exec(content)?.[1];
  if (!character) return undefined;
  const glyph = { character, weight: `${fontWeight} `, family: fontFamily };
  glyphs.set(icon, glyph);
  return glyph;
}

/** Icons of header cells, in a square of 16. */
const SHAPES: Record<string, string> = {
  'caret-down': 'M3 5.5h10L8 11.5Z',
  filter: 'M1.8 2.5h12.4L9.6 8.3v5.4L6.4 12V8.3Z',
};
const paths = new Map<string, Path2D>();

export function shapeOf(name: string): Path2D | undefined {
  const shape = SHAPES[name];
  if (!shape) return undefined;
  let path = paths.get(name);
  if (!path) {
    path = new Path2D(shape);
    paths.set(name, path);
  }
  return path;
}
