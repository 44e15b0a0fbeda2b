import { defineTokenLanguage } from '../tokenTable';

/** HTML and XML; what stands inside scripts and styles stays plain. */
export const markupGrammar = defineTokenLanguage(
  'markup',
  {
    root: [
      [/^<!--/, 'comment', 'comment'],
      [/^<!\[CDATA\[.*?(?:\]\]>|$)/, 'string'],
      [/^<[!?][^>]*>?/, 'meta'],
      [/^<\/?[\w:.-]+/, 'tagName', 'tag'],
      [/^&[#\w]+;/, 'escape'],
      [/^[^<&]+/, null],
    ],
    tag: [
      [/^\/?>/, 'tagName', 'pop'],
      [/^[\w:@.-]+/, 'attributeName'],
      [/^=/, 'operator'],
      [/^"/, 'string', 'double'],
      [/^'/, 'string', 'single'],
      [/^\s+/, null],
    ],
    double: [
      [/^[^"]+/, 'string'],
      [/^"/, 'string', 'pop'],
    ],
    single: [
      [/^[^']+/, 'string'],
      [/^'/, 'string', 'pop'],
    ],
    comment: [
      [/^.*?-->/, 'comment', 'pop'],
      [/^.+/, 'comment'],
    ],
  },
  { commentTokens: { block: { open: '<!--', close: '-->' } } },
);
