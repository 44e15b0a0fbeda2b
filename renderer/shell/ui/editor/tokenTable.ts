import { StreamLanguage } from '@codemirror/language';

/** What is matched at this place, its token, and the state that follows: another one, or "pop" for the one before. */
export type TokenRule = [pattern: RegExp, token: string | null, next?: string];

/** Tokenizer rules by state, tried in order. It begins in "root"; text without a rule stays plain. */
export type TokenTable = Record<string, TokenRule[]> & { root: TokenRule[] };

/** Patterns need too much memory for a longer one, such as a file that stands in a single text. */
const LONGEST_LINE = 1_000_000;

interface TokenState {
  states: string[];
}

export function defineTokenLanguage(name: string, table: TokenTable, languageData: Record<string, unknown> = {}) {
  return StreamLanguage.define<TokenState>({
    name,
    startState: () => ({ states: ['root'] }),
    copyState: ({ states }) => ({ states: [...states] }),
    languageData,
    token(stream, state) {
      if (stream.string.length > LONGEST_LINE) {
        stream.skipToEnd();
        return null;
      }
      for (const [pattern, token, next] of table[state.states.at(-1) ?? 'root'] ?? table.root) {
        if (!stream.match(pattern)) continue;
        if (next === 'pop') state.states.pop();
        else if (next) state.states.push(next);
        return token;
      }
      stream.next();
      return null;
    },
  });
}
