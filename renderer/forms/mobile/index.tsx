import { type ComponentType, createContext, use, useMemo } from 'react';
import type { FormSchema } from '../../contracts/form';
import { createFormRender, type FormRenderProps } from '../render/createFormRender';
import { FieldItem } from '../render/field/FieldItem';
import { ListItem } from '../render/field/ListItem';
import type { AnyWidget, WidgetDefinition } from '../render/registry';
import { type FormPlatform, type PlatformSettings, useFormPlatform } from '../render/useFormPlatform';
import { PHONE_NAMES, phoneWidget } from './phoneWidgets';
import { PopupContainer } from './popups';
import '../render/widgets';
import '../render/forms.css';
import './mobile.css';

const Platform = createContext<FormPlatform>('pc');

const adaptive = new WeakMap<WidgetDefinition, ComponentType<never>>();

/**
 * Draws a widget as the platform wants it. Only the control itself is another one then: the field around it, its value
 * and its errors stay when somebody turns the phone or narrows the window.
 */
function adaptiveWidget(definition: WidgetDefinition): ComponentType<never> | undefined {
  const Desktop = definition.component as AnyWidget | undefined;
  const Phone = phoneWidget(definition);
  if (!Desktop || !Phone || Desktop === Phone) return (Desktop ?? Phone) as ComponentType<never>;
  let widget = adaptive.get(definition);
  if (!widget) {
    widget = (props: Record<string, unknown>) =>
      use(Platform) === 'mobile' ? <Phone {...props} /> : <Desktop {...props} />;
    adaptive.set(definition, widget as ComponentType<never>);
  }
  return widget;
}

const Form = createFormRender({ widgets: adaptiveWidget, FieldItem, ListItem });

export interface AdaptiveFormRenderProps extends FormRenderProps, PlatformSettings {
  /** Where a phone's pickers open, such as the frame of a preview; the window by default. */
  popupContainer?: HTMLElement | null;
}

/** A form that shows as on a desktop or as on a phone, by the width of the window, and can change while it is filled in. */
export function AdaptiveFormRender({
  platform: wanted,
  mobileBreakpoint,
  platformDetector,
  onPlatformResolved,
  popupContainer,
  schema,
  widgets,
  configProvider,
  className = '',
  ...form
}: AdaptiveFormRenderProps) {
  const platform = useFormPlatform({ platform: wanted, mobileBreakpoint, platformDetector, onPlatformResolved });
  const isPhone = platform === 'mobile';
  const shown = useMemo(() => (isPhone && schema ? forPhone(schema) : schema), [isPhone, schema]);
  const ownWidgets = useMemo(() => ({ ...PHONE_NAMES, ...widgets }), [widgets]);
  return (
    <Platform value={platform}>
      <PopupContainer value={popupContainer}>
        <Form
          {...form}
          schema={shown}
          widgets={ownWidgets}
          configProvider={isPhone ? { componentSize: 'large', ...configProvider } : configProvider}
          className={isPhone ? `fm-form ${className}` : className}
        />
      </PopupContainer>
    </Platform>
  );
}

/** The form on a phone, whatever the width. */
export const MobileFormRender = (props: Omit<AdaptiveFormRenderProps, keyof PlatformSettings>) => (
  <AdaptiveFormRender {...props} platform="mobile" />
);

/** One field in a row, with its label above it. */
const forPhone = (schema: FormSchema): FormSchema => ({ ...schema, displayType: 'column', column: 1 });
