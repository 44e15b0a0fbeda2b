/** Signs of fonts that only the word processor has, as the like signs of every font. */
const SYMBOLS: Record<string, Record<number, string>> = {
  'Wingdings 2': { 79: '✗', 80: '✓', 81: '☒', 82: '☑', 83: '☒', 84: '☒', 151: '●', 163: '☐' },
  Wingdings: {
    108: '●',
    110: '■',
    111: '☐',
    113: '❑',
    117: '◆',
    118: '❖',
    161: '○',
    167: '▪',
    168: '☐',
    216: '➢',
    223: '←',
    224: '→',
    251: '✗',
    252: '✓',
    253: '☒',
    254: '☑',
  },
};

export function symbolOf(code: number, font = 'Wingdings'): string {
  return SYMBOLS[font]?.[code & 0xff] ?? '•';
}
