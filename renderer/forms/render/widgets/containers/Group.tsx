/*
 * Draws a group of fields in one of three looks: beside a label, under a titled line or in a card.
 * The components hold no state and only frame the children they are given. The loops at the end
 * register several widget names for one component.
 */
import { Card, type ColProps, Form, type TooltipProps } from 'antd';
import { useRenderContext } from '../../context';
import { type ContainerProps, registerWidget } from '../../registry';

interface SubInlineProps extends ContainerProps {
  tooltip?: TooltipProps;
  hasBackground?: boolean;
  labelCol?: ColProps;
  fieldCol?: ColProps;
  labelWidth?: number;
}

/** A group beside its label, like one field. */
function SubInline(props: SubInlineProps) {
  const { title, description, tooltip, hasBackground = true, labelCol, fieldCol, labelWidth, style, children } = props;
  const { t } = useRenderContext();
  // Conditions that fail leave `false` in the list, which `filter(Boolean)` drops. Without a title
  // the label still has the 'notitle' text, and the class marks it as hidden.
  const classes = [
    'fr-obj-subinline',
    !title && 'fr-obj-subinline-label-hidden',
    hasBackground && 'fr-obj-subinline-background',
  ];
  // `labelCol` goes before `labelWidth`: a width of 120 gives '120px', and with neither the label
  // takes 3 of the grid's 24 columns. A `tooltip` likewise goes before the description.
  return (
    <Form.Item
      className={classes.filter(Boolean).join(' ')}
      style={style}
      label={title || t('notitle')}
      labelCol={labelCol ?? (labelWidth === undefined ? { span: 3 } : { flex: `${labelWidth}px` })}
      wrapperCol={fieldCol ?? { flex: 1 }}
      tooltip={tooltip ?? (description ? { title: description } : undefined)}
    >
      {children}
    </Form.Item>
  );
}

/** A group under a line with its title. */
function TitledGroup({ title, description, style, children }: ContainerProps) {
  // The description stands inside the header, so it shows only together with a title.
  return (
    <section className="fr-group" style={style}>
      {title && (
        <header className="fr-group-title">
          {title}
          {description && <span className="fr-header-desc">{description}</span>}
        </header>
      )}
      {children}
    </section>
  );
}

function CardGroup({ title, description, style, children }: ContainerProps) {
  return (
    <Card className="fr-card" size="small" style={style} title={title} extra={description}>
      {children}
    </Card>
  );
}

registerWidget({ widget: 'subInline', component: SubInline });
for (const widget of ['lineTitle', 'line', 'voidTitle', 'group']) registerWidget({ widget, component: TitledGroup });
for (const widget of ['card', 'panel', 'subItem']) registerWidget({ widget, component: CardGroup });
