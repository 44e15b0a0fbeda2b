import type { Extensions, WidgetAppearance } from '../../contracts';

/** Whether the ad-hoc workspace made the widget. */
export const isAdHoc = ({ adHocRuntime, adHocSource }: Extensions): boolean => Boolean(adHocRuntime || adHocSource);

/** Whether the ad-hoc workspace shows the widget in panels, whose titles are drawn with the chart. @public */
export const isAdHocPartitionRuntime = ({ adHocRuntime }: Extensions): boolean => Boolean(adHocRuntime);

/** The padding of an ad-hoc component lies around its content, not around its title. */
export function normalizeAdHocAppearance(appearance: WidgetAppearance, extensions: Extensions): WidgetAppearance {
  const { component } = appearance;
  if (!isAdHoc(extensions) || !component?.padding || component.contentPadding) return appearance;
  const { padding, ...rest } = component;
  return { ...appearance, component: { ...rest, contentPadding: padding } };
}
