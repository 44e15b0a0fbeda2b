import { contrastBetween } from '../../../kernel/colour/contrast';
import { flattenColor } from '../../../kernel/colour/flatten';
import { LmColor } from '../../../kernel/colour/LmColor';

const ENDS = ['#1F2430', '#FFFFFF'];
/** Below this a text can hardly be read. */
const LEAST_CONTRAST = 3;

/**
 * The colour of texts on a ground that the author chose, who may have seen it under another theme; nothing where the texts
 * of the table can be read there.
 */
export function colourOn(ground: string, text: string): string | undefined {
  // Names of colours and gradients can't be compared.
  if (!flattenColor(ground) || !flattenColor(text)) return undefined;
  const own = new LmColor(ground);
  const contrastOf = (colour: string) => contrastBetween(new LmColor(colour), own);
  // Through a thin ground that of the table shows.
  if (own.toRgb().a <= 0.5 || contrastOf(text) >= LEAST_CONTRAST) return undefined;
  return ENDS.toSorted((one, other) => contrastOf(other) - contrastOf(one))[0];
}

/** The same for the texts of one table. Many cells share few grounds. */
export function textColours(text: string | undefined): (ground: string) => string | undefined {
  const known = new Map<string, string | undefined>();
  return (ground) => {
    if (text && !known.has(ground)) known.set(ground, colourOn(ground, text));
    return known.get(ground);
  };
}
