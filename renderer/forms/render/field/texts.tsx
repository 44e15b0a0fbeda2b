/*
 * Builds the texts in a field's frame: its label, the tooltip and the line below. The schema can
 * name one of the form's own widgets for the label, the description or that line; otherwise they
 * are made from its texts. Label and tooltip share one test for whether a plain description sits
 * behind an icon, so that it isn't shown in both.
 */
import type { TooltipProps } from 'antd';
import type { ReactNode } from 'react';
import type { FormField } from '../../../contracts/form';
import { isRecord } from '../../../kernel/records';
import type { FieldAddons, WidgetMap } from '../registry';
import { Markup } from './Markup';

/** One of the form's own widgets, drawn as a piece of a field's frame. */
function drawNamed(name: unknown, widgets: WidgetMap, props: Record<string, unknown>): ReactNode {
  // An unknown name gives undefined, which lets the callers fall back to text. `hasOwn` keeps a
  // name such as "toString" from finding what every plain object inherits.
  if (typeof name !== 'string' || !Object.hasOwn(widgets, name)) return undefined;
  const Widget = widgets[name]!;
  return <Widget {...props} />;
}

/**
 * Objects and lists become an empty text, because React throws on a plain object as a child. The
 * number 0 stays "0".
 */
const asText = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

/** Behind an icon, where there is one. */
const isInTooltip = ({ tooltip, descType }: FormField, displayType: string): boolean =>
  displayType === 'column' && descType === 'icon' && !tooltip;

export function buildFieldLabel(
  schema: FormField,
  widgets: WidgetMap,
  displayType: string,
  addons?: FieldAddons,
): ReactNode {
  const { title, description, descWidget, labelWidget } = schema;
  const given = { schema, ...(addons && { addons }) };
  const own = drawNamed(labelWidget, widgets, given);
  if (own) return own;
  // A known `descWidget` is drawn even where a plain description would go behind the icon.
  const hint =
    drawNamed(descWidget, widgets, given) ??
    (asText(description) && !isInTooltip(schema, displayType) && (
      <span className="fr-desc">({asText(description)})</span>
    ));
  if (!hint) return asText(title);
  return (
    <>
      {asText(title)}
      {hint}
    </>
  );
}

/** Of a list, whose label in an inline form is its title alone. */
export const buildListLabel = (schema: FormField, displayType: string, widgets: WidgetMap): ReactNode =>
  displayType === 'inline' ? asText(schema.title) : buildFieldLabel(schema, widgets, displayType);

export function buildFieldTooltip(schema: FormField, displayType: string): TooltipProps | undefined {
  const { tooltip, description } = schema;
  if (typeof tooltip === 'string' && tooltip) return { title: <Markup html={tooltip} /> };
  // The record's other keys go on to the tooltip; `title` comes after the spread, so that the
  // markup replaces the raw text.
  if (isRecord(tooltip)) return { ...tooltip, title: <Markup html={asText(tooltip.title)} /> };
  if (description && isInTooltip(schema, displayType)) return { title: asText(description) };
  return undefined;
}

/** The line under a field. */
export function renderFieldExtra(schema: FormField, widgets: WidgetMap, addons: FieldAddons): ReactNode {
  const { extra } = schema;
  const named = isRecord(extra) ? extra.widget : extra;
  const own = drawNamed(named, widgets, { schema, addons });
  // A record that names a widget ends here even if there is no such widget, and its `text` isn't
  // used. A plain string that names none goes on as text.
  if (own || (isRecord(extra) && extra.widget)) return own;
  const text = asText(isRecord(extra) ? extra.text : extra);
  return text ? <Markup className="fr-form-item-extra" html={text} /> : undefined;
}
