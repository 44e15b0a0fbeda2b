import type { WidgetAppearance } from '../../contracts';
import type { ThemeRuntime } from '../../core/theme/ThemeRuntime';
import { resolveThemeTextColor } from '../../core/theme/textDefaults';
import { themeText } from '../shared/elementStyles';

/** What a new text value has. */
export const textValueSettings = () => ({
  textStyle: {
    background: { colorStops: { show: false, value: 'linear-gradient(0.0deg,#000000 0.0,#000000 100.0%)' } },
    deg: 'right',
    /** On which side of the value the title stands. */
    fontPosition: 'left',
    textMargin: 30 as number | string,
    titleTextStyle: themeText(),
    /** Over that of the title. */
    valueTextStyle: {},
  },
});

/** The colour that the author chose, else the one of the widget's theme. */
export function resolveTextValueColor(
  setting: unknown,
  { themeRuntime, appearance }: { themeRuntime?: ThemeRuntime; appearance?: WidgetAppearance },
): string {
  const tokens = themeRuntime?.resolveWidgetTokens(appearance);
  const { chartTextColor, textColorSecondary, textColorPrimary } = tokens ?? {};
  return resolveThemeTextColor(setting, chartTextColor || textColorSecondary || textColorPrimary || themeText().color);
}
