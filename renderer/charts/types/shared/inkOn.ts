import { isBright, LmColor } from '../../../kernel/colour/LmColor';

/** From yellow on, dark letters are read more easily than white ones. */
const BRIGHT = 160;

/** The colour of a text that can be read on this ground. */
export const inkOn = (ground: unknown): string =>
  typeof ground === 'string' && isBright(new LmColor(ground), BRIGHT) ? '#1F2430' : '#FFFFFF';
