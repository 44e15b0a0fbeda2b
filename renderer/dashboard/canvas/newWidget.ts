import { type NewWidget, newWidgetSettings } from '../records/newWidget';
import { widgetTypes } from '../runtime/types';

const CONTROL_GROUPS = ['filters', 'selectors', 'buttons', 'navigation'];
/** The height of a chart on a phone, in pixels. */
const PHONE_HEIGHT = 200;

const isControl = (type: string): boolean =>
  CONTROL_GROUPS.includes(widgetTypes.find((entry) => entry.type === type)?.group ?? '');

/** What a palette's entry becomes. On a phone's page charts are as wide as that. Nothing for a type that doesn't exist. */
export function newWidget(type: string, title: string, phoneWidth?: number): NewWidget | undefined {
  let made: NewWidget;
  try {
    made = newWidgetSettings(type, title);
  } catch (error) {
    console.error('[Canvas]', error);
    return undefined;
  }
  return phoneWidth && !isControl(type) ? { ...made, width: phoneWidth, height: PHONE_HEIGHT } : made;
}
