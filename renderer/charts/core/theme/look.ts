import type { ResolvedAppearance } from '../../contracts';
import type { ThemeTokens, TokenValue } from './tokens';

/** What a theme says to a widget, in the parts that change apart from each other. */
export interface Look {
  /** The ground of the page, which leaves the widget as it is. */
  ground: Readonly<Record<string, TokenValue>>;
  /** As text, like the drawing. */
  frame: string;
  drawing: string;
}

/** By the appearance, to which the tokens belong, or by the tokens alone. Many widgets have them in common. */
const known = new WeakMap<ResolvedAppearance | ThemeTokens, Look>();

export function lookOf(tokens: ThemeTokens, appearance?: ResolvedAppearance): Look {
  const key = appearance ?? tokens;
  const look = known.get(key) ?? readLook(tokens, appearance);
  known.set(key, look);
  return look;
}

function readLook(tokens: ThemeTokens, appearance: Partial<ResolvedAppearance> = {}): Look {
  const { component = null, chart, table, filter } = appearance;
  const all = Object.entries(tokens);
  const isGround = ([name]: [string, TokenValue]) => name.startsWith('dashboard');
  const own = all.filter((token) => !isGround(token));
  return {
    ground: Object.fromEntries(all.filter(isGround)),
    frame: JSON.stringify(component),
    drawing: JSON.stringify([own, chart, table, filter]),
  };
}
