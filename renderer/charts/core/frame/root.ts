import type { ElementWrapper } from '../../../widgets/base/h';
import type { StyleRecord } from '../../../widgets/base/styles';
import type { ContainerSettings } from '../../contracts';
import { resolveContainerColor } from '../theme/resolveColor';
import type { ComponentModule } from '../theme/ThemeRuntime';

/** The frame of a widget as a dashboard's theme has it. */
export function getResolvedAppearanceStyles(
  { background, padding, border, radius }: ComponentModule,
  _container: ContainerSettings,
): StyleRecord {
  return {
    boxSizing: 'border-box',
    backgroundColor: background?.color ?? 'transparent',
    padding: padding ?? '0px',
    borderWidth: `${Number.parseFloat(String(border?.width)) || 0}px`,
    borderStyle: border?.style ?? 'solid',
    borderColor: border?.color ?? 'transparent',
    borderRadius: `${Number.parseFloat(String(radius)) || 0}px`,
  };
}

/** The frame of a widget as its own settings have it. */
export function updateRootStyle(
  root: ElementWrapper,
  { style }: ContainerSettings,
  _component?: ComponentModule,
  _content?: ElementWrapper,
): void {
  root.css({ boxSizing: 'border-box', backgroundColor: resolveContainerColor(style?.backgroundColor, 'rootBg') });
}
