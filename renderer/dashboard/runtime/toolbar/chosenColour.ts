import { resolveColor } from '../../../charts/core/theme/resolveColor';
import { isMaterializedBlackTextColor } from '../../../charts/core/theme/textDefaults';
import { lightTokens } from '../../../charts/core/theme/tokens';

/**
 * The colour that an author chose; nothing where the page decides. Designers store the usual colour of texts in the place
 * of "automatic", which would make every toolbar black and hide watermarks on a dark page.
 */
export function chosenColour(setting: unknown): string | undefined {
  const colour = resolveColor(setting) || undefined;
  const isAutomatic = colour === lightTokens.textColorPrimary || isMaterializedBlackTextColor(colour);
  return isAutomatic ? undefined : colour;
}
